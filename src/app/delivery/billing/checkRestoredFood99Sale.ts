/*
 * Decides whether a restored sale of a 99Food order may stay on the screen. The local database is
 * searched for a document under the attempt id of the sale; if it is registered, the Portal is
 * informed and the sale discarded. Otherwise the Portal is asked for the claim, and a lost claim
 * discards the sale too. The sale can change during these waits, so the state is read again before
 * an answer touches it.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { claimDocument, logSilentPortal } from '@/delivery/food99/documentClaim'
import { createFood99Instance, type Food99Integration } from '@/delivery/food99/Food99Integration'
import { informFood99Document } from '@/delivery/food99/informFood99Document'
import { describeLostFood99Claim } from '@/delivery/food99/registerFood99DocumentAttempt'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { getErrorMessage } from '@/helper/Function/errors'
import { discardSaleOfLostClaim } from '@/payment/finalize/marketplaceOrder'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { Food99SaleLink } from '@/type/SceneSale'

/** A restored sale of a 99Food order is discarded when its coupon exists already, here or elsewhere. */
export function checkRestoredFood99Sale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { food99Order: link, idDocument } = getState().SceneSale
    // A sale without a 99Food order, or one that has its document already, needs no check.
    if (!link?.idfood99order || idDocument) return
    const { idfood99order: orderId, documentAttempt: attempt } = link
    const food99 = dispatch(createFood99Instance())
    /** A finalization that began meanwhile makes the same checks itself. */
    const isLate = (answer: string) => {
      const { food99Order: shown, idDocument: finished } = getState().SceneSale
      // The order id alone is not enough: the same order may have been opened again under another
      // attempt, and an old answer must not discard that sale.
      const isSame = shown?.idfood99order === orderId && shown.documentAttempt === attempt
      if (isSame && !finished && !isFinalizingSale()) return false
      food99.log(
        `Venda recuperada do pedido ${orderId}: resposta atrasada (${answer}) ignorada, a venda na tela já é outra.`,
      )
      return true
    }

    // Asked before the Portal, so a coupon written on this terminal is found even while the Portal
    // is silent.
    if (attempt && (await isAttemptRegistered(food99, link))) {
      if (isLate('cupom já gravado')) return
      await informFood99Document(food99, orderId, attempt)
      // The coupon is reported whatever happens to the screen meanwhile; if the sale changed
      // during the report, only the discarding is left out.
      if (!isLate('cupom informado ao Portal')) await dispatch(discardEmittedSale(attempt))
      return
    }
    // Asked without force, so this check does not try to take the order from another terminal. A
    // failed request leaves no claim, and the sale then stays open with a warning.
    const claim = await claimDocument(food99, orderId).catch(error =>
      logSilentPortal(food99, 'conferir a posse da emissão', orderId, error),
    )
    if (!claim) {
      const warning =
        'Sem comunicação com o Portal: a venda recuperada do pedido da 99Food só poderá emitir o cupom quando o Portal responder.'
      if (!isLate('Portal sem resposta')) showFastMessage(warning, 'warning', 8000)
      return
    }
    if (isLate(claim.claimed ? 'posse confirmada' : `posse perdida: ${claim.reason ?? 'sem motivo'}`)) return
    if (claim.claimed) return food99.log(`Venda recuperada do pedido ${orderId}: a emissão continua deste caixa.`)
    const lost = await describeLostFood99Claim(food99, orderId, claim)
    if (isLate(lost.code)) return
    await dispatch(runSaleCommand(discardSaleOfLostClaim(lost), { locks: true }))
  }
}

async function isAttemptRegistered(food99: Food99Integration, { idfood99order, documentAttempt = '' }: Food99SaleLink) {
  try {
    return isDocumentRegistered(await db.document.get(documentAttempt))
  } catch (error) {
    food99.log(
      `Venda recuperada do pedido ${idfood99order}: não consegui conferir no banco local a tentativa ${documentAttempt}: ${getErrorMessage(error)}`,
    )
    // A failed read counts as not registered, so the caller goes on to ask the Portal for the
    // claim.
    return false
  }
}

/**
 * Takes the attempt id as the document id, since the document is stored under that key.
 */
function discardEmittedSale(idDocument: string): AppThunk<Promise<void>> {
  return async dispatch => {
    // With a document on the sale, the reset leaves the claim alone.
    dispatch(updateSaleReducer({ idDocument }))
    const text =
      'O cupom desta venda do pedido da 99Food já tinha sido gravado neste caixa antes da queda. A venda recuperada foi descartada e o cupom informado ao Portal.'
    dispatch(dialogShow({ title: 'Cupom já emitido', text }))
    await dispatch(resetSaleState())
  }
}
