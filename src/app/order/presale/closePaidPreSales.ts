/*
 * Ends the presales of a sale that has been registered. Each is first marked as consumed in the
 * local database, which is awaited; the work on the Portal then runs in the background, in turn
 * per presale. There the kitchen is told what the sale added, the paid lines are taken out, and
 * the local copy is forgotten. Lines that others entered during the payment stay on the presale
 * and are shown to the cashier.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { endInTurn } from '@/order/portal/endInTurn'
import { forgetCachedPreSale, markPreSaleConsumedOffline } from '@/order/portal/preSaleCache'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { takeOutOfPreSale } from '@/order/portal/takeOutOfPreSale'
import { tellKitchenOfPreSale } from '@/order/production/tellKitchenOfPreSale'
import { withoutLines } from '@/order/rules/comandaRows'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getShareOfBill } from '@/order/rules/preSaleBill'
import { createLiberationFile } from '@/order/ticketGate/ticketGateFiles'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'

type Share = ReturnType<typeof getShareOfBill>

/**
 * No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. One
 * that can't be ended now is ended by the reconciliation.
 */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of preSales) {
      await markPreSaleConsumedOffline(preSale, iddocument)
      // Taken from the state read before the loop, so that a reset of the sale during the awaits
      // cannot empty the share.
      const paid = getShareOfBill(sale, preSale)
      // Not awaited: the next guest need not wait for the Portal.
      void endInTurn(preSale.idpresale, () => dispatch(closeOnPortal(preSale, paid)))
      void dispatch(createLiberationFile(preSale))
    }
  }
}

function closeOnPortal(preSale: PreSale, paid: Share): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      // Only lines beyond those read from the Portal are passed on.
      await dispatch(tellKitchenOfPreSale(preSale, withoutLines(paid.lines, preSale.asRead?.lines ?? [])))
      const late = await takeOutOfPreSale(preSale, paid)
      await forgetCachedPreSale(preSale.idpresale)
      if (late.length > 0) dispatch(tellLateLines(preSale, late))
    } catch (error) {
      // An error skips `forgetCachedPreSale`, so the mark of consumption remains for the
      // reconciliation.
      reportPreSaleFailure('Erro ao remover pré-venda', error)
    }
  }
}

function tellLateLines({ presaletype, identificator }: PreSale, lines: readonly SaleProduct[]): AppThunk {
  return (dispatch, getState) => {
    const { theTerm } = getPreSaleWords(getPreSaleTerm(presaletype, getState().SceneSale.preSaleTerm))
    const items = lines.map(line => `${line.quantity.toLocaleString('pt-BR')} x ${line.product_name}`).join(', ')
    const text = `Lançado durante o pagamento, ficou n${theTerm} ${identificator}, para cobrar: ${items}.`
    dispatch(dialogShow({ text: escapeHtml(text) }))
  }
}
