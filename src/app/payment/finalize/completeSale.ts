/*
 * Settles what follows once a sale has its document: order links, pre-sales, card charges,
 * production, the reset of the printed receipt, slips, drawer, customer clubs and upload.
 * completeSale waits for the steps that later ones or the operator depend on, then records the
 * document ids in the sale state and starts the rest without waiting. Sale and document travel as
 * arguments, so the late steps still work on this sale after the screen has moved on to the next.
 * Failures are mostly caught by attempt, which logs them and lets the sequence go on.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { printReturnableRemainder } from '@/device/printout/returnableSlips'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { closePaidPreSales } from '@/order/presale/closePaidPreSales'
import { dispatchSaleToProduction } from '@/order/production/dispatchSaleToProduction'
import { sendCresceVendasFinalDocument } from '@/payment/club/cresceVendas/cresceVendasDocuments'
import { releaseServiceReceipt } from '@/payment/records/serviceReceipt'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import { synchronizeSuspiciousAction } from '@/sync/upload/synchronizeSuspiciousAction'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE } from '@/type/sale'
import { linkLabelWeightReleases, queueSaleEndEvent } from './attemptTrail'
import { linkMarketplaceOrder } from './marketplaceOrder'
import type { SaleToStore } from './saveSaleDocument'

/**
 * The sale is registered, and nothing that follows can change that: every step minds its own failure. Only what must not
 * be lost is waited for; the rest runs beside the next sale.
 */
export function completeSale({ sale, operation }: SaleToStore, document: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    queueSaleEndEvent(sale, operation, document)
    // A receipt that stays held is released by the next upload.
    const idDocumentService = await releaseServiceReceipt(document).catch(() => null)
    // The link is awaited inside attempt, so a failure here still lets the pre-sales be closed and
    // the cards be confirmed.
    await attempt('Falha ao vincular o pedido', () => dispatch(linkMarketplaceOrder(sale, document.iddocument)))
    // This step runs outside attempt and has to settle its own errors: a rejection here would end
    // the thunk before the card charges are confirmed.
    await dispatch(closePaidPreSales(sale.preSaleListForPayment, document.iddocument))
    await dispatch(confirmCardCharges(sale))
    // The kitchen's number is printed on the coupon.
    await attempt('Falha ao enviar a venda ao preparo', () => dispatch(dispatchSaleToProduction(sale, document)))
    // A receipt by e-mail is this sale's, not that of a document printed before it.
    const printed = { printerScreenContent: null, printerScreenDocument: null }
    // The screens after payment find the document through idDocument. idDocumentService is null
    // both when there is no service receipt and when its release failed.
    dispatch(updateSaleReducer({ idDocument: document.iddocument, idDocumentService, ...printed }))
    void linkLabelWeightReleases(sale, document)
    void dispatch(printReturnableRemainders(sale))
    void dispatch(runBackgroundAfterSale(sale, operation, document))
  }
}

/**
 * Awaiting the step inside the try catches a synchronous throw as well as a rejected promise. The
 * caller gets no sign of the failure beyond the log entry.
 */
async function attempt(failure: string, step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    writeLocalLog('finalizeSalePortal', null, `${failure}:\n${getErrorMessage(error)}`)
  }
}

function confirmCardCharges({ paymentList }: SceneSaleState): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Without a payment that has a tefmodel there is nothing to confirm, so a cash sale never
    // reaches the terminal code.
    if (!paymentList.some(payment => payment.tefmodel)) return
    try {
      await finalizeTefTransaction(getState(), dispatch, true)
    } catch (error) {
      // The failure is logged, reported and also shown to the operator, because the customer's
      // card may be in doubt although the sale itself stands.
      const message = getErrorMessage(error)
      writeLocalLog('finalizeSalePortal', null, `Falha ao finalizar o TEF:\n${message}`)
      reportError('high', 'tef', `Falha ao finalizar o TEF: ${message}`)
      const text =
        'A venda foi finalizada, mas houve uma falha na confirmação do TEF.<br>Por favor, peça ajuda para verificar a situação.'
      dispatch(dialogShow({ title: 'Atenção', text }))
    }
  }
}

/** A voucher for returnable packaging that the sale used only in part: the customer leaves with a receipt for the rest. */
function printReturnableRemainders({ returnableProductList }: SceneSaleState): AppThunk<Promise<void>> {
  return async dispatch => {
    // Of 3 bottles with 1 used, 2 remain and go on a slip. With 1 used and 2 returned the rest is
    // 0, and the product is dropped.
    const remaining = returnableProductList
      .map(product => ({
        ...product,
        remaining: product.quantity - Number(product.used ?? 0) - Number(product.returned ?? 0),
      }))
      .filter(product => product.remaining > 0)
    // Products of one voucher share a sequential, so the set yields one slip per voucher, in
    // numeric order. Number makes '122' and 122 count as the same voucher.
    const sequentials = [...new Set(remaining.map(({ sequential }) => Number(sequential)))].sort((a, b) => a - b)
    for (const sequential of sequentials) {
      const products = remaining.filter(product => Number(product.sequential) === sequential)
      await attempt('Falha ao imprimir o saldo de retornáveis', () =>
        dispatch(printReturnableRemainder(sequential, products)),
      )
    }
  }
}

function runBackgroundAfterSale(
  sale: SceneSaleState,
  operation: SaleToStore['operation'],
  document: DocumentRecord,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const club = getState().HelperMercafacil.mercafacil
    // A budget or a return is no purchase: the reset cancels its transaction.
    // The clubs don't wait for the drawer, whose pulse may stand behind a coupon.
    if (operation === OPERATION_SALE) {
      // Without a club the optional call gives undefined and the attempt simply ends.
      void attempt('Falha no Mercafácil', () => club?.confirmTransaction())
      void dispatch(tellCresceVendas(document.iddocument))
    }
    // Drawer and uploads run one after another, each in its own attempt, so a drawer that fails to
    // open does not keep the document from being uploaded.
    await attempt('Falha ao abrir a gaveta', () => dispatch(openDrawerForSale(sale)))
    await attempt('Falha ao sincronizar o documento', () => dispatch(synchronizeDocument()))
    await attempt('Falha ao enviar as ações suspeitas', () => dispatch(synchronizeSuspiciousAction()))
  }
}

function tellCresceVendas(iddocument: string): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (!getState().HelperSettings.crescevendas?.active) return
    try {
      await sendCresceVendasFinalDocument(getState(), iddocument)
    } catch (error) {
      const text = `Falha ao enviar venda para o CresceVendas:\n${getErrorMessage(error)}`
      writeLocalLog('finalizeSalePortal', null, text)
      reportError('high', 'crescevendas', text)
    }
  }
}

function openDrawerForSale({ paymentList }: SceneSaleState): AppThunk<Promise<void>> {
  return async dispatch => {
    // bulkGet answers in the order of the keys, with undefined for a key it does not find. That
    // keeps methods[index] in step with paymentList, and a payment whose method is gone is judged
    // by its own fields.
    const methods = await db.paymentmethod.bulkGet(paymentList.map(payment => payment.idpaymentmethod))
    const opens = paymentList.some(
      (payment, index) => !payment.drawer_opened && paymentMethodOpensDrawer(methods[index] ?? payment),
    )
    if (opens) await dispatch(openCashDrawer())
  }
}
