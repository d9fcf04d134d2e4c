/** The cards that paid a cancelled document, on their way back to their customers. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { restoreDocumentPayment } from '@/sale/engine/document/restoreDocumentPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { notePaymentReturned } from './notePaymentReturned'
import { reverseTefPayment } from './reverseTefPayment'

type CancelledDocument = Pick<DocumentRecord, 'iddocument'>

/**
 * Cards marked 'owed' are the ones that count here, so a card whose mark has changed drops out of
 * later runs.
 */
async function readOwedCards(documents: readonly CancelledDocument[]): Promise<SalePayment[]> {
  const cards = await getDocumentGroupTefPayments(documents)
  return cards.filter(({ tef_reversal }) => tef_reversal === 'owed').map(restoreDocumentPayment)
}

export function giveCardsBack(documents: readonly CancelledDocument[]): AppThunk<Promise<void>> {
  return async dispatch => {
    // One card after the other: each reversal has ended, and a failed one has been told, before
    // the next begins.
    for (const card of await readOwedCards(documents)) await dispatch(giveCardBack(card))
  }
}

/** A power cut, or a refusal of the TEF client, has left customers paying for cancelled sales. */
export function tellOwedCards(): AppThunk<Promise<void>> {
  return async dispatch => {
    // The keys are enough, since the payments are looked up by iddocument alone; no cancelled
    // document is loaded for this.
    const cancelled = await db.document.where('status').equals('cancelled').primaryKeys()
    const cards = await readOwedCards(cancelled.map(iddocument => ({ iddocument })))
    for (const card of cards) await dispatch(tellOwedCard(card))
  }
}

/** Answers whether it went back. */
function giveCardBack(card: SalePayment): AppThunk<Promise<boolean | undefined>> {
  // A failure leads to tellOwedCard, whose "Estornar agora" comes back here, so the operator can
  // repeat this until the card is reversed or he chooses another button. The lock keeps the sale
  // from being worked on while the reversal runs.
  return runSaleCommand(
    async (dispatch, getState) => {
      const reversal = await reverseTefPayment(dispatch, getState(), card)
      // An unknown outcome is handled like a refusal: anything but 'reversed' is reported and
      // told.
      if (reversal.outcome === 'reversed') return true
      reportError('high', 'tef', `Venda cancelada sem o estorno do cartão: ${describeCard(card)}`)
      await dispatch(tellOwedCard(card, reversal.message))
      return false
    },
    { locks: true },
  )
}

/**
 * Shared by the error report and the notice, so both name a card in the same way. It is plain
 * text, and the notice has to escape it.
 */
const describeCard = ({ value, card_nsu }: SalePayment) => `${formatMoney(value)}, NSU ${card_nsu}`

/** Only the TEF client's own records tell whether it went back unheard. `reason` is markup. */
function tellOwedCard(card: SalePayment, reason = ''): AppThunk<Promise<void>> {
  return async dispatch => {
    const document = await db.document.get(card.iddocument ?? '')
    const giveBackNow = async () => {
      // A failure needs no message here, because giveCardBack has already shown a new notice.
      if (await dispatch(giveCardBack(card))) showFastMessage('Cartão estornado com sucesso!')
    }
    // An empty reason is filtered out before the join, or it would leave a blank line in the
    // notice.
    const text = [
      `A venda nº ${escapeHtml(document?.document_number)} foi cancelada, mas o estorno do cartão (${escapeHtml(describeCard(card))}) não foi concluído.`,
      reason,
      'Confira no menu administrativo do TEF se o estorno já foi feito.',
    ]
    // "Depois" has no onClick and changes nothing: a card still marked 'owed' is told again the
    // next time tellOwedCards runs.
    dispatch(
      dialogShow({
        title: 'Estorno do cartão não concluído',
        text: text.filter(Boolean).join('<br>'),
        buttons: [
          { text: 'Depois', color: 'danger', icon: 'undo', hotkey: 'escape' },
          {
            text: 'Cartão já estornado',
            color: 'warning',
            icon: 'credit-card',
            // For a card that the operator found reversed in the TEF menu: asking for the reversal
            // again would be the wrong way to settle it.
            onClick: () => notePaymentReturned(card),
          },
          { text: 'Estornar agora', color: 'success', icon: 'sync', hotkey: 'enter', onClick: giveBackNow },
        ],
      }),
    )
  }
}
