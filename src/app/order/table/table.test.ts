/*
 * Plays a tablet fixed to table 40 against a test Portal and checks what keepTable and
 * requestTableService leave in the sale and in the Portal's records. Nothing here runs on a timer:
 * a look is an explicit keepTable call, so the test decides when the tablet learns of a change
 * made elsewhere. Product 101 costs 4.5, which the expected totals build on.
 */
import { expect, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { makeLine } from '@/sale/engine/openTestSale'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { SALEMODEL_CATALOG, STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_COMPLEMENTS } from '@/type/sale'
import { requestTableService } from './callWaiter'
import { keepTable } from './keepTable'

async function openTablet() {
  const tablet = await openCounter({
    settings: {
      general: { saleModel: SALEMODEL_CATALOG, accumulateProductQuantity: true },
      presale: { active: true, fixedPresaleIdentificator: '40' },
    },
  })
  const { portal, dispatch } = tablet
  const findTable = async () => (await portal.records('presale')).find(row => row.identificator === '40') ?? {}
  return {
    ...tablet,
    findTable,
    look: () => dispatch(keepTable()),
    async sitDownAndOrder() {
      await dispatch(keepTable())
      await dispatch(searchProductByCode('101'))
    },
    /** What a waiter or the cashier does elsewhere. */
    async changeTable(fields: object) {
      // The spread keeps the row's other fields, and the new update value marks it as written
      // since the tablet last read it.
      await portal.records('presale', [{ ...(await findTable()), ...fields, update: crypto.randomUUID() }])
    },
  }
}

test('a call sends the order first, and that for the bill closes the table', async () => {
  const { sitDownAndOrder, dispatch, portal, findTable } = await openTablet()
  await sitDownAndOrder()
  await dispatch(requestTableService('service', 1))
  expect(await findTable()).toMatchObject({ totalpresale: 4.5, status: 'open' })
  await dispatch(requestTableService('payment', 2))
  expect(await findTable()).toMatchObject({ totalpresale: 4.5, status: 'closed' })

  // The table is closed by now, so the third request must add a call but no write.
  const writes = (await portal.calls('/presale/update')).length
  await dispatch(requestTableService('payment', 3))
  expect(await portal.calls('/presale/update')).toHaveLength(writes)
  expect(await portal.calls('/presale/service-request')).toMatchObject([
    { fields: { type: 'service', peoplecount: '1' } },
    { fields: { type: 'payment', peoplecount: '2', total: '4.5' } },
    { fields: { type: 'payment', peoplecount: '3' } },
  ])
})

test('where a waiter has written meanwhile nobody is called, and the guests may read the table again', async () => {
  const { sitDownAndOrder, changeTable, dispatch, getState, portal, findTable } = await openTablet()
  await sitDownAndOrder()
  // Replaces the products at the Portal while the order for 101 is still unsent, so the save meets
  // a conflict.
  await changeTable({ products: [makeLine({ idproduct: 'coffee', price: 5 })] })
  await dispatch(requestTableService('payment', 2))
  expect(getState().HelperDialog.dialogs).toMatchObject([{ buttons: [{}, { text: 'Recarregar comanda' }] }])
  // The close and the call both hang on the save, so the table stays open and no request goes out.
  expect(await findTable()).toMatchObject({ status: 'open' })
  expect(await portal.calls('/presale/service-request')).toEqual([])
})

test('a paid table is left to the next guests, also with half an item on the screen; a silent Portal changes nothing', async () => {
  const { sitDownAndOrder, look, changeTable, fill, sale, portal } = await openTablet()
  await sitDownAndOrder()
  const idpresale = sale().selectedPreSale?.idpresale
  // One answer without a list: the first look throws and leaves the line in place, the second
  // reads the table normally.
  await portal.script({ path: '/presale/list', body: { data: {} } })
  await expect(look()).rejects.toThrow()
  await look()
  expect(sale().productList).toHaveLength(1)

  // keepTable does not ask for the sale status, so a half-entered item does not hold back the new
  // sale.
  await fill({ saleStatus: STATUS_WAITING_PRODUCT_COMPLEMENTS })
  await changeTable({ presaletype: 'billed' })
  await look()
  expect(sale()).toMatchObject({ productList: [], selectedPreSale: null, saleStatus: STATUS_WAITING_PRODUCT })
  // The look before only emptied the sale; this one opens a presale, which must have another id.
  await look()
  expect(sale().selectedPreSale?.idpresale).not.toBe(idpresale)
})

test('a table that does not open is tried again once its dialog is read', async () => {
  const { look, portal, dispatch, sale } = await openTablet()
  await portal.script({ path: '/presale/insert', status: 503 })
  await look()
  // The dialog of the first failure is still open, so this look returns before it asks the Portal
  // again.
  await look()
  expect(await portal.calls('/presale/insert')).toHaveLength(1)
  dispatch(dialogHide())
  await look()
  expect(sale().selectedPreSale?.identificator).toBe('40')
})

test('a new number leaves the order with the old table', async () => {
  const { sitDownAndOrder, look, dispatch, sale, findTable } = await openTablet()
  await sitDownAndOrder()
  await dispatch(saveSettings({ presale: { fixedPresaleIdentificator: '41' } }))
  // The first look saves the order to table 40 and resets the sale; the second opens table 41.
  await look()
  await look()
  expect(sale()).toMatchObject({ totalFinal: 0, selectedPreSale: { identificator: '41' } })
  expect(await findTable()).toMatchObject({ totalpresale: 4.5 })
})

test('guests name no price', async () => {
  const { dispatch, sale } = await openTablet()
  // No table is opened first, so the refusal does not depend on one.
  await dispatch(searchProductByCode('104'))
  expect(sale()).toMatchObject({ interactiveError: 'Produto indisponível para venda', product: null, productList: [] })
})
