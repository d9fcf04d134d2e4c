import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { findUnbilledLines } from '@/order/rules/findUnbilledLines'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getShareOfBill, getUpdateStamp, withoutPayments } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { awaitPortal } from './awaitPortal'
import { getCachedPreSale, updateCachedPreSale } from './preSaleCache'
import { fetchPreSale, fetchPreSaleItems, postPreSaleChange } from './preSaleCalls'
import { describePreSaleFailure, isPreSaleConflict, reportPreSaleFailure } from './preSaleFailures'

/**
 * The open sale is given up. What it saved in its presales on the way to the payment is taken out of them, and so are the
 * payments that went back to the guest.
 */
export function takeBackPreSaleChanges(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of sale.preSaleListForPayment) {
      const { lines, payments } = getShareOfBill(sale, preSale)
      const undone = payments.filter(payment => !payment.from_presale)
      const copy = await getCachedPreSale(preSale.idpresale)
      const before = copy?.beforeSale?.saleKey === sale.saleKey ? copy.beforeSale : null
      if (undone.length === 0 && !before) continue
      const saved = (copy?.productList ?? []) as SaleProduct[]
      try {
        await dispatch(awaitPortal(() => takeBack(getState(), preSale, { undone, lines, saved, before })))
      } catch (error) {
        reportPreSaleFailure('Erro ao desfazer alterações da pré-venda', error)
        const { theTerm } = getPreSaleWords(getPreSaleTerm(preSale.presaletype, sale.preSaleTerm))
        const name = escapeHtml(`${theTerm} ${preSale.identificator}`)
        const text = `O que foi cancelado pode continuar lançado no Portal. Confira ${name} antes de cobrar.`
        dispatch(dialogShow({ title: 'Atenção', text: `${text}<br>${describePreSaleFailure(error)}` }))
      }
    }
  }
}

interface Changes {
  undone: SalePayment[]
  /** The lines of the sale that is given up. */
  lines: SaleProduct[]
  /** The lines as the sale last saved them, and the presale before that. */
  saved: SaleProduct[]
  before: PreSaleRecord['beforeSale']
}

async function takeBack(state: AppState, preSale: PreSale, changes: Changes, isSecondTry = false): Promise<void> {
  const { undone, before } = changes
  const { idpresale, presaletype } = preSale
  // The stamp first: what is written after it refuses this write.
  const listed = await fetchPreSale(preSale)
  if (!listed) return
  const { productList, paymentList } = await fetchPreSaleItems(preSale)
  const payments = withoutPayments(paymentList, undone)
  if (!before && payments.length === paymentList.length) return

  const saved = findSavedLines(changes, productList)
  const products =
    before &&
    addLines(
      withoutRemoved(before.products as SaleProduct[], saved, productList),
      findUnbilledLines(productList, saved),
    )
  const data = {
    payments,
    ...(products && {
      products: products.map(withSerializedPizzaSnapshot),
      note: before.note,
      priority: before.priority,
    }),
  }
  try {
    const stamp = await postPreSaleChange('/presale/update', {
      idpresale,
      presaletype,
      lastUpdate: getUpdateStamp(listed),
      data,
    })
    const known = { ...stamp, paymentList: payments, ...(products && { productList: products, beforeSale: null }) }
    await updateCachedPreSale(idpresale, known)
  } catch (error) {
    if (isSecondTry || !isPreSaleConflict(error)) throw error
    await takeBack(state, preSale, changes, true)
  }
}

/** More of a line goes into that line: as a second one of its identity, the kitchen would take it for made. */
function addLines(lines: readonly SaleProduct[], added: readonly SaleProduct[]): SaleProduct[] {
  const findIn = (list: readonly SaleProduct[], { internal_uuid }: SaleProduct) =>
    list.find(line => !line.cancelled && line.internal_uuid === internal_uuid)
  return [
    ...lines.map(line => {
      const more = line.cancelled ? undefined : findIn(added, line)
      return more ? { ...line, quantity: roundDecimals(line.quantity + more.quantity, 3) } : line
    }),
    ...added.filter(line => !findIn(lines, line)),
  ]
}

/** The earlier lines, but for what the Portal no longer holds of those that the sale had saved: a waiter took it out. */
function withoutRemoved(
  earlier: SaleProduct[],
  saved: readonly SaleProduct[],
  onPortal: readonly SaleProduct[],
): SaleProduct[] {
  const kept = new Set(saved.filter(line => !line.cancelled).map(line => line.internal_uuid))
  const removed = findUnbilledLines(
    earlier.filter(line => kept.has(line.internal_uuid)),
    onPortal,
  )
  return removed.length > 0 ? findUnbilledLines(earlier, removed) : earlier
}

/** With those of a save whose answer was lost. */
function findSavedLines({ lines, saved }: Changes, onPortal: readonly SaleProduct[]): SaleProduct[] {
  const arrived = lines.filter(line =>
    onPortal.some(({ internal_uuid, quantity }) => internal_uuid === line.internal_uuid && quantity === line.quantity),
  )
  const ids = new Set(arrived.map(line => line.internal_uuid))
  return [...saved.filter(line => !ids.has(line.internal_uuid)), ...arrived]
}
