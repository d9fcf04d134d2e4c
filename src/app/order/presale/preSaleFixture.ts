/*
 * Sets up a test sale with presales switched on and adds helpers that open a presale, read the
 * Portal's records and list what was told or audited. The helpers query the test Portal and the
 * database on each call, so a test sees the state after its latest step.
 */
import { db } from '@/helper/Database/database'
import { openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import { insertPreSale } from './insertPreSale'

/** A counter of the demo store, whose comandas 7, 12, 15 and 21 are open. For tests. */
export async function openRestaurant({ settings, ...options }: TestSaleOptions = {}) {
  // The given settings come last, so a test can still switch presales off.
  const presale = { active: true, ...settings?.presale }
  const counter = await openTestSale({ ...options, settings: { ...settings, presale } })
  const { portal, dispatch } = counter
  const onPortal = async (number: string) => (await portal.records('presale')).find(row => row.identificator === number)
  return {
    ...counter,
    onPortal,
    /** As the cashier does by typing its number. */
    async open(preSaleIdentificator: string) {
      await dispatch(updateSaleReducer({ preSaleIdentificator }))
      await dispatch(insertPreSale())
    },
    async productsOnPortal(number: string) {
      const lines = ((await onPortal(number))?.products ?? []) as SaleProduct[]
      // A line of 2 units of product 5 reads "2 5". An unknown number gives an empty list.
      return lines.map(line => `${line.quantity} ${line.idproduct}`)
    },
    dialog: () => counter.listTold().at(-1),
    audits: async () => (await db.suspiciousaction.toArray()).map(({ details }) => JSON.parse(details)),
  }
}
