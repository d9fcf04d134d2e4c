import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { forgetCachedPreSale, getCachedPreSale, markPreSaleConsumedOffline } from '@/order/portal/preSaleCache'
import { fetchPreSale, fetchPreSaleItems, ONE_SHORT_ATTEMPT, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { isPortalOutOfReach, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { findUnbilledLines } from '@/order/rules/findUnbilledLines'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getPreSaleType, getShareOfBill, getUpdateStamp } from '@/order/rules/preSaleBill'
import { createLiberationFile } from '@/order/ticketGate/ticketGateFiles'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT } from '@/type/sale'

/** What was ordered while the guest was paying, and the stamp under which it was read. */
type LateOrder = { lines: SaleProduct[]; lastUpdate: ReturnType<typeof getUpdateStamp> }

/** No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of preSales) await markPreSaleConsumedOffline(preSale, iddocument)
    for (const preSale of preSales) {
      void dispatch(closeOnPortal(preSale, getShareOfBill(sale, preSale).lines))
      void dispatch(createLiberationFile(preSale))
    }
  }
}

/** Deletes the presale, or leaves in it only what was not charged. What fails is settled by the next reconciliation. */
function closeOnPortal(preSale: PreSale, billed: readonly SaleProduct[]): AppThunk<Promise<void>> {
  return async dispatch => {
    const { idpresale, presaletype } = preSale
    const late = await findLateOrder(preSale, billed)
    if (late === 'unknown') return
    let isDone = false
    try {
      if (late) {
        const data = { products: late.lines.map(withSerializedPizzaSnapshot), payments: [] }
        await postPreSaleChange('/presale/update', { idpresale, presaletype, lastUpdate: late.lastUpdate, data })
      } else {
        await postPreSaleChange('/presale/delete', { idpresale, presaletype })
      }
      await forgetCachedPreSale(idpresale)
      isDone = true
    } catch (error) {
      reportPreSaleFailure('Erro ao remover pré-venda', error)
    }
    if (late) dispatch(warnOfLateOrder(preSale, late.lines, isDone))
  }
}

/**
 * Unknown while the line is down. Deleted unseen when it is back, the comanda would take along what was ordered meanwhile;
 * the reconciliation tells the Portal under which stamp it was paid. Null too when the Portal refuses to tell.
 */
async function findLateOrder(preSale: PreSale, billed: readonly SaleProduct[]): Promise<LateOrder | 'unknown' | null> {
  // Waiters, tables and micro terminals add to comandas only.
  if (getPreSaleType(preSale) !== PRESALETYPE_DEFAULT) return null
  try {
    const lastRead = (await getCachedPreSale(preSale.idpresale))?.productList as SaleProduct[] | null | undefined
    const listed = lastRead && (await fetchPreSale(preSale, ONE_SHORT_ATTEMPT))
    if (!listed || getUpdateStamp(listed) === getUpdateStamp(preSale)) return null
    const { productList } = await fetchPreSaleItems(preSale, ONE_SHORT_ATTEMPT)
    const lines = findUnbilledLines(productList, lastRead, billed)
    return lines.length > 0 ? { lines, lastUpdate: getUpdateStamp(listed) } : null
  } catch (error) {
    reportPreSaleFailure('Erro ao conferir pré-venda paga', error)
    return isPortalOutOfReach(error) ? 'unknown' : null
  }
}

function warnOfLateOrder(preSale: PreSale, lines: readonly SaleProduct[], isKept: boolean): AppThunk {
  return (dispatch, getState) => {
    const { theTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, getState().SceneSale.preSaleTerm))
    const name = `${theTerm} ${preSale.identificator}`
    const text = [
      `Estes itens foram lançados n${name} durante o pagamento e não entraram na venda:`,
      ...lines.map(line => `${line.quantity.toLocaleString('pt-BR')} x ${line.product_name}`),
      '',
      isKept ? `Só eles ficaram n${name}, para cobrar.` : 'Cobre-os em uma nova venda.',
    ]
    dispatch(dialogShow({ title: 'Itens não cobrados', text: text.map(escapeHtml).join('<br>') }))
  }
}
