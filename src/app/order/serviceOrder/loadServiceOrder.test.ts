/*
 * Checks the loading of a service order into a sale against a scripted Portal and a test sale. The
 * tests follow the order from its reservation to either a filled sale or its release, and count
 * the release calls to prove that a refused or abandoned order is given back exactly once. A
 * shared helper sets up one order with one item, which each case alters.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { openTestSale } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { DocumentRecord } from '@/type/database'
import { loadServiceOrder } from './loadServiceOrder'

/**
 * The given fields overwrite those of the only item, so a case names just what it breaks.
 */
async function openWorkshop(fields: object = {}) {
  const counter = await openTestSale({
    settings: { serviceOrder: { active: true, posSale: true } },
    records: {
      product: [
        { idproduct: 'screw', name: 'PARAFUSO', active: 1, price: 3.4, unit: 'UN' },
        { idproduct: 'old', name: 'PREGO', active: 0 },
        { idproduct: 'pizza', name: 'GRANDE', active: 1 },
      ],
      pizzasize: [{ idproduct: 'pizza', maxflavors: 2 }],
    },
  })
  // Three times 3.333 is 9.999, which the order rounds to 10, while the checkout's price of 3.33
  // gives 9.99. This is the one-cent gap that the tests play with.
  const item = {
    idserviceorderitem: 'i',
    idproduct: 'screw',
    quantity: '3',
    unitprice: 3.333,
    totalitem: 10,
    ...fields,
  }
  // The order's total is taken from the item, so an altered totalitem still passes the comparison
  // of sums and reaches the check of the line itself.
  const order = { idserviceorder: 'os', code: '42', totalserviceorder: item.totalitem, items: [item] }
  await counter.portal.records('serviceorder', [{ ...order, iduserseller: 'zeca', usersellername: 'Zeca' }])
  const countReleases = async () => (await counter.portal.calls('/serviceorder/release')).length
  return { ...counter, countReleases, dialog: () => counter.getState().HelperDialog.dialogs[0]?.text }
}

// The checkout computes 3 × 333 = 999 cents. Against 1000 one cent is missing and becomes a
// surcharge; against 998 there is one too many and it becomes a discount.
test.each([
  { totalitem: 10, total_surcharge: 0.01, total_discount: 0 },
  { totalitem: 9.98, total_surcharge: 0, total_discount: 0.01 },
])('3 × 3,333 is billed at $totalitem', async ({ totalitem, ...cent }) => {
  const { dispatch, sale } = await openWorkshop({ totalitem })
  expect(await dispatch(loadServiceOrder(' 42 '))).toBe(true)
  expect(sale()).toMatchObject({
    totalFinal: totalitem,
    productList: [{ price: 3.33, userseller_name: 'Zeca', ...cent }],
  })
})

// In the first case 1001 − 999 leaves 2 cents, more than the one that a line may absorb. The
// others break the product, its kind, the price or the item's id.
test.each([
  { item: { totalitem: 10.01 }, says: 'não fecha com o cálculo do caixa' },
  { item: { idproduct: 'gone' }, says: 'não existe no cadastro' },
  { item: { idproduct: 'old' }, says: 'está inativo' },
  { item: { idproduct: 'pizza' }, says: 'é uma pizza' },
  { item: { itemkind: 'service' }, says: 'é um serviço, mas' },
  { item: { unitprice: 'x' }, says: 'preço inválido' },
  { item: { idserviceorderitem: null }, says: 'sem identificação' },
])('an order that can not be billed is released: $says', async ({ item, says }) => {
  const { dispatch, sale, dialog, countReleases } = await openWorkshop(item)
  expect(await dispatch(loadServiceOrder('42'))).toBe(false)
  // The reason is shown, the sale stays empty and the order is released once.
  expect([dialog(), sale().productList, await countReleases()]).toEqual([expect.stringContaining(says), [], 1])
})

test('the next customer does not wait until an order that can not be billed is given back', async () => {
  const { dispatch, dialog, portal } = await openWorkshop({ idproduct: 'gone' })
  // The release answers only after a minute, so "served" can win the race only if the load has
  // left the sale command before it waits for that answer.
  await portal.script({ path: '/serviceorder/release', delayMs: 60_000 })
  const loading = dispatch(loadServiceOrder('42'))
  await expect.poll(dialog).toContain('não existe no cadastro')
  expect(await Promise.race([loading, dispatch(runSaleCommand(async () => 'served'))])).toBe('served')
})

test('a held service document of the order refuses it, also under another number', async () => {
  const { dispatch, dialog, countReleases } = await openWorkshop()
  // The document has the order's id but no number, so the check by number finds nothing. The check
  // after the fetch does, when the order is already reserved, hence the one release.
  await db.document.add({ iddocument: 'd', synchronization: 0, id_service_order: 'os' } as DocumentRecord)
  await dispatch(loadServiceOrder('42'))
  expect([dialog(), await countReleases()]).toEqual([expect.stringContaining('já foi cobrada'), 1])
})

test('a cancelled sale gives its order back', async () => {
  const { dispatch, countReleases } = await openWorkshop()
  await dispatch(loadServiceOrder('42'))
  await dispatch(cancelOpenSale(null))
  // Polled, so the test does not depend on the cancellation waiting for the release.
  await expect.poll(countReleases).toBe(1)
})

test('an order that arrives after its sale ended enters no other, and is given back', async () => {
  const { dispatch, sale, portal, countReleases } = await openWorkshop()
  // The delay keeps the order on its way while the sale is reset.
  await portal.script({ path: '/serviceorder/load', delayMs: 200 })
  const loading = dispatch(loadServiceOrder('42'))
  await dispatch(resetSaleState())
  expect([await loading, sale().serviceOrder, await countReleases()]).toEqual([false, null, 1])
})
