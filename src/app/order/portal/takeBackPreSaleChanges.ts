/*
 * Undoes, on the Portal, what an abandoned sale saved there. For each presale of the bill it
 * compares three states: the copy last kept here, the sale's own share, and what the Portal holds
 * now. The difference is the work of others, and it is replayed on the lines from before the sale.
 * Payments that the sale itself took are removed in the same request. A presale that fails is
 * reported and shown to the cashier, and the loop goes on with the next.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import {
  type Changes,
  type Comanda,
  compareComanda,
  getBase,
  withoutLines,
  withoutPayments,
} from '@/order/rules/compareComanda'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getShareOfBill } from '@/order/rules/preSaleBill'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { PreSaleRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { awaitPortal } from './awaitPortal'
import { cachePreSaleItems, getCachedPreSale } from './preSaleCache'
import { fetchComanda, postPreSaleChange } from './preSaleCalls'
import { describePreSaleFailure, isPreSaleConflict, reportPreSaleFailure } from './preSaleFailures'

/**
 * The open sale is given up. What it saved in its presales on the way to the payment is taken out of them, and so are the
 * payments that went back to the guest.
 */
export function takeBackPreSaleChanges(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of sale.preSaleListForPayment) {
      const here = getShareOfBill(sale, preSale)
      const copy = await getCachedPreSale(preSale.idpresale)
      // A copy can still carry the `beforeSale` of an earlier sale. Its lines may only be restored
      // by the sale whose key it bears, or work that was put away on purpose would vanish.
      const before = copy?.beforeSale?.saleKey === sale.saleKey ? copy.beforeSale : null
      // Nothing was saved by this sale and no payment is its own, so no request is needed.
      if (!before && here.payments.every(payment => payment.from_presale)) continue
      try {
        await dispatch(awaitPortal(() => takeBack(preSale, { base: getBase(copy), here, before })))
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

interface GivenUp {
  base: Comanda
  here: Comanda
  /** The presale before the sale first saved it. */
  before: PreSaleRecord['beforeSale']
}

async function takeBack(preSale: PreSale, sale: GivenUp, isSecondTry = false): Promise<void> {
  const { base, here, before } = sale
  const { idpresale, presaletype } = preSale
  const there = await fetchComanda(preSale)
  if (!there) return
  const undone = here.payments.filter(payment => !payment.from_presale)
  const payments = withoutPayments(there.payments, undone)
  // Without earlier lines to restore, only payments could change, and the Portal holds none of
  // those undone.
  if (!before && payments.length === there.payments.length) return

  const { added, removed } = compareComanda(base, here, there).lines
  // Where a waiter has taken out what the sale had entered, that is one change, not two.
  const takenOut = withoutLines(removed, withoutLines(here.lines, before?.products ?? []))
  const products = before ? applyChanges(before.products, { added, removed: takenOut }) : there.lines
  const data = {
    payments,
    ...(before && {
      products: products.map(withSerializedPizzaSnapshot),
      note: before.note,
      priority: before.priority,
    }),
  }
  try {
    const request = { idpresale, presaletype, lastUpdate: there.lastUpdate, data }
    const stamp = await postPreSaleChange('/presale/update', request)
    await cachePreSaleItems({ ...there.listed, ...stamp }, products, payments)
  } catch (error) {
    // On a conflict everything is read and compared afresh, with the new stamp. A second conflict
    // goes to the caller.
    if (isSecondTry || !isPreSaleConflict(error)) throw error
    await takeBack(preSale, sale, true)
  }
}

/** More of a line goes into that line: as a second one of its identity, the kitchen would take it for made. */
function applyChanges(lines: readonly SaleProduct[], { added, removed }: Changes<SaleProduct>): SaleProduct[] {
  const isOf = (line: SaleProduct) => (other: SaleProduct) =>
    !other.cancelled && other.internal_uuid === line.internal_uuid
  const count = (list: readonly SaleProduct[], line: SaleProduct) =>
    sumBy(list.filter(isOf(line)), ({ quantity }) => quantity)
  const changed = lines.map(line => {
    // Two cans before and one added by a waiter give 2 + 1 - 0 = 3 in the same line. A cancelled
    // line keeps its quantity.
    const difference = line.cancelled ? 0 : count(added, line) - count(removed, line)
    return difference ? { ...line, quantity: roundDecimals(line.quantity + difference, 3) } : line
  })
  // Lines that fell to zero or below go; added lines without a live counterpart are appended.
  return [...changed.filter(({ quantity }) => quantity > 0), ...added.filter(line => !lines.some(isOf(line)))]
}
