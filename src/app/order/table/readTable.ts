import type { AppState, AppThunk } from '@/core/store'
import { fetchAllPreSales, fetchPreSaleItems, ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import type { PreSaleItems } from '@/order/portal/readPreSaleAnswers'
import { describePreSale } from '@/order/presale/loadPreSale'
import { getPreSaleType, getUpdateStamp } from '@/order/rules/preSaleBill'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { getUnsentLines } from './tableState'

/** The table at the Portal; its items only when they may have changed. */
export type TableReading = { preSale: PreSale; items: PreSaleItems | null } | 'gone'

/** Changes nothing, and throws when the Portal does not answer. */
export async function readTable(known: PreSale): Promise<TableReading> {
  const list = await fetchAllPreSales(getPreSaleType(known), ONE_SHORT_ATTEMPT)
  const listed = list.find(({ idpresale }) => idpresale === known.idpresale)
  if (!listed) return 'gone'
  const preSale = { ...known, ...listed }
  const isChanged = getUpdateStamp(preSale) !== getUpdateStamp(known)
  return { preSale, items: isChanged ? await fetchPreSaleItems(preSale) : null }
}

/** Brings the sale in line with the Portal. A table that was billed leaves a new sale for the next guests. */
export function takeTableReading(reading: TableReading): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    if (reading === 'gone') return dispatch(resetSaleState())
    const { preSale, items } = reading
    return dispatch(
      updateSaleReducer({
        ...(items && describeBill(getState, preSale, items)),
        selectedPreSale: preSale,
        preSaleListForPayment: [preSale],
        preSaleType: getPreSaleType(preSale),
      }),
    )
  }
}

/** Lines that no closed table takes any more: they wait here, off the bill, in case the table is opened again. */
const getHeldLines = defineSaleMemory(() => ({ lines: [] as SaleProduct[] }))

function describeBill(getState: () => AppState, preSale: PreSale, items: PreSaleItems) {
  const state = getState()
  const { idpresale } = preSale
  const held = getHeldLines(getState)
  const notSent = [...held.lines, ...getUnsentLines(state.SceneSale.productList)]
  const isClosed = preSale.status === 'closed'
  held.lines = isClosed ? notSent : []
  const unsent = isClosed ? [] : notSent
  // A save whose answer was lost has left them at the Portal too.
  const unsentIds = new Set(unsent.map(line => line.internal_uuid))
  const sent = items.productList
    .filter(line => !unsentIds.has(line.internal_uuid))
    .map(line => ({ ...line, idpresale }))
  const paymentList = items.paymentList.map(payment => ({ ...payment, idpresale, from_presale: true }))
  return {
    ...describePreSale(state, preSale, { seller: null }),
    productList: [...sent, ...unsent],
    paymentList,
  }
}
