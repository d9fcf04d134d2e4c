/*
 * Does what follows once a sale is stored: informs production, settles card charges and comandas,
 * and runs the work that may go on beside the next sale. Lines and payments come from the sale
 * passed in, not from the state, so a sale begun meanwhile does not change them. A failed TEF
 * confirmation is shown to the operator, while failures caught in the background steps go to the
 * local log.
 */
import { type AppThunk, dialogShow } from '@/core'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device'
import { db } from '@/helper/Database'
import { reportError, writeLocalLog } from '@/helper/Function'
import { deletePreSale, markPreSaleConsumedOffline, sendDocumentToProduction } from '@/order'
import { hasProductionPlaceItems } from '@/sale'
import { synchronizeDocument, synchronizeSuspiciousAction } from '@/sync'
import { finalizeTefTransaction } from '@/tef'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))
const log = (text: string) => writeLocalLog('finalizeSalePortal', null, text)

/** The kitchen hears of what it has to make, unless the comanda already told it. */
export function dispatchSaleToProduction(sale: SceneSaleState, document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { presale } = getState().HelperSettings
    if (document.presale_identificator || !presale.generatePreSaleOnFinalizeSale) return
    // Cancelled lines go first, so a sale whose only production item was cancelled sends nothing
    // under the setting below.
    const lines = sale.productList.filter(line => !line.cancelled)
    if (presale.generatePreSaleOnlyWithProductionItem && !hasProductionPlaceItems(lines)) return
    await dispatch(sendDocumentToProduction(document))
  }
}

/** What was paid is settled: the card charge stays, and no comanda of this sale can be charged again. */
export function confirmPaymentsAndPresales(
  sale: SceneSaleState,
  { iddocument }: DocumentRecord,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Marked here first: the Portal may be out of reach, or the power gone, before it hears of the payment.
    for (const preSale of sale.preSaleListForPayment) await markPreSaleConsumedOffline(preSale, iddocument)
    // Starts only when every comanda is marked, and is not awaited, so a slow Portal does not hold
    // up the card confirmation.
    for (const preSale of sale.preSaleListForPayment) void deletePreSale(preSale)

    // One confirmation serves the whole sale, however many cards it has; a sale without a TEF
    // payment needs none.
    if (!sale.paymentList.some(payment => payment.tefmodel)) return
    try {
      await finalizeTefTransaction(getState(), dispatch, true)
    } catch (error) {
      // The error ends here: the sale is already stored, so the caller goes on as after a success.
      log(`Falha ao finalizar o TEF:\n${messageOf(error)}`)
      reportError('high', 'tef', `Falha ao finalizar o TEF: ${messageOf(error)}`)
      dispatch(
        dialogShow({
          title: 'Atenção',
          text: 'A venda foi finalizada, mas houve uma falha na confirmação do TEF.<br>Por favor, peça ajuda para verificar a situação.',
        }),
      )
    }
  }
}

/** Runs beside the next sale; each step minds its own failure. */
export function runBackgroundAfterSale(sale: SceneSaleState): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Awaiting inside the try catches a thrown error as well as a rejected promise, so a drawer
    // that fails to open does not keep the document from being synchronized.
    const attempt = async (failure: string, step: () => unknown) => {
      try {
        await step()
      } catch (error) {
        log(`${failure}:\n${messageOf(error)}`)
      }
    }
    // The club may be null or lack confirmTransaction; its step then does nothing.
    const club = getState().HelperMercafacil.mercafacil as { confirmTransaction?: () => Promise<unknown> } | null
    await attempt('Falha ao abrir a gaveta', () => dispatch(openDrawerForSale(sale)))
    await attempt('Falha no Mercafácil', () => club?.confirmTransaction?.())
    await attempt('Falha ao sincronizar o documento', () => dispatch(synchronizeDocument()))
    await attempt('Falha ao enviar as ações suspeitas', () => {
      void dispatch(synchronizeSuspiciousAction(false, undefined, { fast: true }))
    })
  }
}

function openDrawerForSale({ paymentList }: SceneSaleState): AppThunk<Promise<void>> {
  return async dispatch => {
    // bulkGet answers in the order of its keys, with undefined for a missing record, so
    // methods[index] belongs to the payment at that index. Where the method is gone, the payment
    // itself is judged.
    const methods = await db.paymentmethod.bulkGet(paymentList.map(payment => payment.idpaymentmethod))
    // One payment that calls for the drawer is enough, and it opens once. Payments that opened it
    // already do not count.
    const opens = paymentList.some(
      (payment, index) => !payment.drawer_opened && paymentMethodOpensDrawer(methods[index] ?? payment),
    )
    if (opens) await dispatch(openCashDrawer())
  }
}
