/*
 * Runs the reload of a sale end to end on a test terminal: a cancelled or stored sale is put on
 * view, its lines are rebuilt into a new sale, and the totals show which prices and discounts came
 * along. Cancelled sales are made by cancelOpenSale, while stored ones are seeded as document
 * lines with a matching catalogue. The order is the same throughout: view first, then reload,
 * because the reload takes its lines from the view.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { leaveReloadView, recoverCancelledSale, reloadItemsIntoSale, viewDocumentForReload } from './reloadSale'

/**
 * Three or more cost 8 each and fewer cost 10, which the wholesale tests below rely on.
 */
const RICE = { idproduct: 'rice', active: 1, name: 'Arroz', price: 10, wholesale_price: 8, wholesale_quantity: 3 }

test('a recovered wholesale price follows the quantity: one left of three costs what one costs', async () => {
  const { dispatch, sale, fill } = await openTestSale({ records: { product: [RICE as never] } })
  const wholesale = { price: 8, is_wholesale: true, price_before_wholesale: 10 }
  await fill({ productList: [makeLine({ quantity: 3, ...wholesale }), makeLine({ item_kind: 'service' })] })
  await dispatch(cancelOpenSale(null))
  await dispatch(recoverCancelledSale())
  // 3 × 8 = 24: the service line of the same sale is left out of the view and of its total.
  expect(sale().reloadDocument?.total_document).toBe(24)
  await dispatch(reloadItemsIntoSale())
  // price_before_wholesale has to survive the recovery, as it is the price to go back to when the
  // quantity drops below three.
  expect(sale()).toMatchObject({ totalFinal: 24, productList: [{ price: 8, price_before_wholesale: 10 }] })
})

test('a sale of services only cannot be recovered', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  await fill({ productList: [makeLine({ item_kind: 'service' })] })
  await dispatch(cancelOpenSale(null))
  await dispatch(recoverCancelledSale())
  // A cancelled sale without a recoverable line is passed over, so nothing is put on view and the
  // counter keeps waiting for a product.
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})

test('what its comanda, order or return still holds is not sold a second time', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  await fill({ productList: [makeLine({ idproduct: 'cancelled' })] })
  await dispatch(cancelOpenSale(null))
  // Each of these sales is newer than the first but has only a line that something else still
  // holds. The search must go past them all to the plain line cancelled before.
  for (const holder of [{ idpresale: '12' }, { from_service_order: true }, { sequential_origin: 1 }]) {
    await fill({ productList: [makeLine(holder)] })
    await dispatch(cancelOpenSale(null))
  }
  // An imported line is held only together with a marketplace order, hence the order beside it.
  await fill({ productList: [makeLine({ entry_method: 'imported' })], ifoodOrder: { idifoodorder: '1001' } })
  await dispatch(cancelOpenSale(null))
  await dispatch(recoverCancelledSale())
  expect(sale().reloadDocumentProducts).toMatchObject([{ idproduct: 'cancelled' }])
})

const SOLD = { iddocument: 'sold', customer_cpf_cnpj: '111.444.777-35', customer_name: 'Ana' } as DocumentRecord
/**
 * The fields given come last and replace the defaults, so a line can have its own id, sequence and
 * quantity.
 */
const line = (idproduct: string, fields: object) => ({
  ...{ iddocumentproduct: idproduct, iddocument: 'sold', idproduct, product_name: `Produto ${idproduct}` },
  ...{ sequential: 1, price: 10, quantity: 1, unit: 'UN', ...fields },
})

// Rice makes 2 × 10 − 1 = 19. The burger's discount of 3 is 2 from its combo and 1 prorated, so it
// makes 7, and the total is 26. The lines are seeded out of order and must return by their
// sequence.
test('a stored sale comes back with its discounts and its customer, without what is sold no more', async () => {
  const { dispatch, sale, getState } = await openTestSale({
    records: {
      product: [RICE, { ...RICE, idproduct: 'burger' }] as never,
      documentproduct: [
        line('burger', { sequential: 3, idproductcombo: 'combo', total_discount: 3, prorated_discount: 1 }),
        line('gone', { sequential: 2 }),
        line('rice', { quantity: 2, unit_discount: 0.5, total_discount: 1 }),
      ] as never,
    },
  })
  await dispatch(viewDocumentForReload(SOLD))
  await dispatch(reloadItemsIntoSale())
  expect(sale()).toMatchObject({
    ...{
      customerName: 'Ana',
      customerCpfCnpj: '111.444.777-35',
      totalFinal: 26,
      saleStatus: is.STATUS_WAITING_PRODUCT,
    },
    productList: [
      { idproduct: 'rice', quantity: 2, total_discount: 1, entry_method: 'imported' },
      { idproduct: 'burger', comboDiscount: 2 },
    ],
  })
  // What the catalogue lacks is named to the operator, while the other lines are still loaded.
  expect(getState().HelperDialog.dialogs[0]?.text).toContain('foram ignorados: Produto gone.')
})

// One rice at the wholesale price of 8 goes back to 10, while 9 and 7.5 stay although the
// catalogue says 10. Surcharges are 1.5 + (2.5 − 0.5) = 3.5, since the payment method's 0.5 is
// left behind, and 26.5 + 3.5 = 30. The old promotion of 1 is not repeated.
test('a stored sale keeps its prices, save one that its quantity no longer earns, and not what its payment added', async () => {
  const lines = [
    line('rice', { price: 8, note: 'one of three' }),
    line('burger', { sequential: 2, price: 9, total_surcharge: 1.5, prorated_surcharge: 1 }),
    line('burger', {
      ...{ iddocumentproduct: 'wrapped', sequential: 3, price: 7.5 },
      ...{ total_surcharge: 2.5, prorated_paymentmethod_surcharge: 0.5, total_promotion: 1 },
    }),
  ]
  const { dispatch, sale } = await openTestSale({
    records: { product: [RICE, { ...RICE, idproduct: 'burger' }] as never, documentproduct: lines as never },
  })
  await dispatch(viewDocumentForReload(SOLD))
  await dispatch(reloadItemsIntoSale())
  expect(sale().productList.map(({ price }) => price)).toEqual([10, 9, 7.5])
  expect(sale()).toMatchObject({ totalFinal: 30, totalSurcharge: 3.5, totalDiscount: 0, totalPromotion: 0 })
})

// The stored VIP discount is dropped and then given anew once the customer is identified: 10 − 3 =
// 7. Were both kept, the line would cost 4.
test('a member who buys the same again pays his VIP price at once', async () => {
  const { dispatch, sale, portal } = await openTestSale({
    settings: { vip: { active: true } },
    records: {
      product: [{ ...RICE, vip_promotions: '[{"id":"vip","mode":"price","value":7}]' }] as never,
      documentproduct: [line('rice', { total_promotion: 3, total_vip_discount: 3, vip_quantity: 1 })] as never,
    },
  })
  await portal.records('customer', [{ cpfcnpj: '11144477735', name: 'Ana', vip: true }])
  await dispatch(viewDocumentForReload(SOLD))
  await dispatch(reloadItemsIntoSale())
  expect(sale()).toMatchObject({ totalFinal: 7, productList: [{ price: 10, total_vip_discount: 3 }] })
})

// The catalogue is empty here, so no line can be rebuilt and the reload stops before it resets the
// sale.
test('with nothing of it left in the catalogue the sale on view stays, and back leads to the search', async () => {
  const { dispatch, sale, getState } = await openTestSale({ records: { documentproduct: [line('gone', {})] as never } })
  await dispatch(viewDocumentForReload(SOLD))
  await dispatch(reloadItemsIntoSale())
  expect(getState().HelperDialog.dialogs[0]?.title).toBe('Não foi possível recarregar')
  expect(sale().saleStatus).toBe(is.STATUS_VIEWING_DOCUMENT_RELOAD)
  await dispatch(leaveReloadView())
  expect(sale().saleStatus).toBe(is.STATUS_SEARCHING_DOCUMENT_RELOAD)
})

test('a cancelled sale comes back once, without what the operator had given', async () => {
  const { dispatch, sale, fill } = await openTestSale({
    records: { product: [{ idproduct: 'rice', active: 1, name: 'Arroz', price: 10 }] },
  })
  // The operator's discount of 4 is not repeated and the cancelled line stays out, so the sale is
  // worth 9 and not 5. The line keeps its price of 9 although the catalogue says 10.
  await fill({ productList: [makeLine({ price: 9, total_discount: 4 }), makeLine({ cancelled: true })] })
  await dispatch(cancelOpenSale(null))
  await dispatch(recoverCancelledSale())
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_VIEWING_DOCUMENT_RELOAD,
    reloadDocument: { total_document: 9 },
  })
  await dispatch(reloadItemsIntoSale())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 9, productList: [{}] })

  // The list is emptied because recovery refuses to start over an open sale. What stops it now is
  // the stored id of the sale already recovered.
  await fill({ productList: [] })
  await dispatch(recoverCancelledSale())
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  // Still the one cancellation from above: neither the reload nor the second attempt has recorded
  // another.
  expect(await db.suspiciousaction.count()).toBe(1)
})
