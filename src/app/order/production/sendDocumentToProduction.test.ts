// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import type { DocumentRecord } from '@/type/database'
import { OPERATION_BUDGET } from '@/type/sale'
import { dispatchSaleToProduction } from './dispatchSaleToProduction'
import { resendDocumentToProduction } from './resendDocumentToProduction'
import { type ProductionOptions, sendDocumentToProduction } from './sendDocumentToProduction'
import { watchProductionRequests } from './watchProductionRequests'

const SETTINGS = { settings: { general: { terminalNumber: 3 } } }
const time = '2026-03-10 14:05:09'

/**
 * Stores an active sale with one line per product, numbered from 0 in the order given. `fields` is
 * spread last, so it can override the operation, status or creation time; an empty product list
 * stores a sale without lines.
 */
async function storeSale(products: string[], fields: Partial<DocumentRecord> = {}): Promise<DocumentRecord> {
  const iddocument = crypto.randomUUID()
  const document = { iddocument, created: new Date(), operation: 'sale', status: 'active', ...fields } as DocumentRecord
  await db.document.add(document)
  const lines = products.map((idproduct, sequential) => ({
    iddocumentproduct: iddocument + sequential,
    iddocument,
    idproduct,
    sequential,
  }))
  await db.table('documentproduct').bulkAdd(lines)
  return document
}

test('the order number goes on from the highest of today', async () => {
  const { dispatch } = await openRestaurant(SETTINGS)
  // This number is two days old and must not count: if it did, the next one would go on from 350.
  await storeSale([], { presale_identificator: '350', created: new Date(Date.now() - 48 * 3_600_000) })
  for (const presale_identificator of ['39', '38', '7']) await storeSale([], { presale_identificator })
  const document = await storeSale(['hamburguer'])
  expect(await dispatch(sendDocumentToProduction(document))).toEqual({ sent: true })
  // The terminal number, 3, stands in front of the counter: '39' is 3 followed by 9, so the next
  // is 3 followed by 10, '310', and not 40.
  expect((await db.document.get(document.iddocument))?.presale_identificator).toBe('310')
})

/**
 * Each row holds the products sold, the options and the title of the expected dialog. The Portal
 * of the fixture prints the hamburguer and skips the suco. Without a pizza list each skipped item
 * is told. With an empty list nothing is, and with a list only a skipped product that is on it:
 * the third and fourth rows leave out the same suco and stay silent.
 */
const OUTCOMES: [string[], ProductionOptions, string | undefined][] = [
  [['suco'], {}, 'Nada foi enviado ao preparo.'],
  [['hamburguer', 'suco'], {}, 'Pedido enviado só em parte.'],
  [['hamburguer', 'suco'], { pizzaProductIds: [] }, undefined],
  [['hamburguer', 'suco'], { pizzaProductIds: ['hamburguer'] }, undefined],
  [['suco'], { pizzaProductIds: ['suco'] }, 'Pizza sem pedido na cozinha.'],
]
test.each(OUTCOMES)('sending %j with %j says %s', async (products, options, title) => {
  const { dispatch, dialog } = await openRestaurant(SETTINGS)
  await dispatch(sendDocumentToProduction(await storeSale(products), options))
  expect(dialog()?.title).toBe(title)
})

test('of an order that the Portal refuses the operator reads why, and where to send it again', async () => {
  const { dispatch, dialog, portal } = await openRestaurant(SETTINGS)
  await portal.script({ path: '/presale/document/print', status: 422, message: 'Produto sem setor.' })
  await dispatch(sendDocumentToProduction(await storeSale(['hamburguer'])))
  // The pattern wants the Portal's own message first and the resend hint after it in the same
  // text, so it fails if either is dropped.
  expect(dialog()?.text).toMatch(/Produto sem setor.*use "Enviar ao preparo"/)
})

test('a Portal that hangs gives the sale back after eight seconds', async () => {
  const { dispatch, dialog, portal } = await openRestaurant(SETTINGS)
  // Twelve seconds is longer than the eight that the request may take, so the request times out
  // and the sender turns that into a dialog and `sent: false` and does not throw.
  await portal.script({ path: '/presale/document/print', delayMs: 12_000 })
  expect(await dispatch(sendDocumentToProduction(await storeSale(['hamburguer'])))).toEqual({ sent: false })
  expect(dialog()?.title).toBe('Falha ao enviar pedido para preparo.')
})

/**
 * Ten hours is past the six after which an order counts as made, so an order this old is left
 * alone unless its delivery time is later.
 */
const LAST_NIGHT = new Date(Date.now() - 10 * 3_600_000)
/**
 * The age of an iFood order counts from the later of its creation and the end of its delivery
 * window. With this schedule an order created ten hours ago has an age of about zero.
 */
const WANTED_NOW = { deliveryDateTimeEnd: new Date().toISOString() }
// `fields` is laid over a finished sale, and `orders` is how many print requests the Portal must
// get. The ids of marketplace orders refer to the rows stored in the test body.
test.each([
  { what: 'makes what was sold', fields: {}, orders: 1 },
  { what: 'makes nothing for a budget, even a paid one', fields: { operation: OPERATION_BUDGET }, orders: 0 },
  { what: 'got an iFood order when it was accepted', fields: { ifoodOrder: { idifoodorder: 'sent' } }, orders: 0 },
  { what: 'makes an iFood order accepted elsewhere', fields: { ifoodOrder: { idifoodorder: 'unsent' } }, orders: 1 },
  { what: 'makes one ordered days ahead', fields: { ifoodOrder: { idifoodorder: 'ahead' } }, orders: 1 },
  { what: "leaves last night's order alone", fields: { ifoodOrder: { idifoodorder: 'old' } }, orders: 0 },
  { what: 'has done with an order that is out', fields: { food99Order: { idfood99order: 'ready' } }, orders: 0 },
  { what: 'hears nothing of orders billed at the closing', fields: { ignoreDocumentPrint: true }, orders: 0 },
] as const)('the kitchen $what', async ({ fields, orders }) => {
  const settings = {
    ...SETTINGS.settings,
    presale: { generatePreSaleOnFinalizeSale: true },
    budget: { enablePayment: true },
  }
  const { dispatch, sale, portal } = await openRestaurant({ settings })
  const order = { created: new Date(), status: 'CONFIRMED' }
  // The rows start from a confirmed order created just now, which is still to be made, so what
  // each one adds decides its case. 'ahead' differs from 'old' only in its schedule, which is
  // stored as a JSON string.
  await db.ifoodorder.bulkPut([
    { ...order, idifoodorder: 'sent', senttoproduction: true },
    { ...order, idifoodorder: 'unsent' },
    { ...order, idifoodorder: 'old', created: LAST_NIGHT },
    { ...order, idifoodorder: 'ahead', created: LAST_NIGHT, detail: JSON.stringify({ schedule: WANTED_NOW }) },
  ])
  await db.table('food99order').put({ ...order, idfood99order: 'ready', status: 'READY' })
  const finished = { ...sale(), ...fields }
  // The stored record takes its operation from the sale, so that the two agree in the budget case
  // too.
  const document = await storeSale(['hamburguer'], { operation: finished.operation })
  await dispatch(dispatchSaleToProduction(finished, document))
  expect(await portal.calls('/presale/document/print')).toHaveLength(orders)
})

test('a resend keeps its number, and a cancelled sale is not sent', async () => {
  const { dispatch, dialog, portal } = await openRestaurant(SETTINGS)
  // The Portal offers another number, 99, to show that a manual resend does not take it over: the
  // coupon already bears 31.
  await portal.script({ path: '/presale/document/print', body: { time, identificator: '99' } })
  const document = await storeSale(['hamburguer'], { presale_identificator: '31' })
  await dispatch(resendDocumentToProduction(document))
  expect((await db.document.get(document.iddocument))?.presale_identificator).toBe('31')
  // The stored status stops this one before the audit entry and the request.
  await dispatch(resendDocumentToProduction(await storeSale([], { status: 'cancelled' })))
  expect(dialog()?.title).toBe('Não é possível enviar ao preparo.')
})

/**
 * Each entry is the answer to one poll, and null is a poll that fails with status 500. A failed
 * print is told at once and an expired request ends the watch silently. A failed poll does not end
 * it: in the third row the next answer, still 'processing', brings the warning. When the last poll
 * itself fails, as in the fourth row, nothing is claimed.
 */
const WATCHES: [(string | null)[], string | undefined][] = [
  [['failed'], 'A cozinha não imprimiu o pedido.'],
  [['pending', 'expired'], undefined],
  [['pending', null, 'processing'], 'A cozinha ainda não imprimiu o pedido.'],
  [['pending', 'pending', null], undefined],
]
test.each(WATCHES)('a print request that is %j ends with %s', async (statuses, title) => {
  const { dispatch, dialog, portal } = await openRestaurant()
  const path = '/request/status'
  for (const status of statuses)
    await portal.script(status ? { path, body: { time, requests: [{ status }] } } : { path, status: 500 })
  await dispatch(watchProductionRequests(['1'], '31', async () => {}))
  // The number of calls is compared along with the title, so a watch that stops too early or polls
  // once more fails even when the dialog is right.
  expect([dialog()?.title, (await portal.calls(path)).length]).toEqual([title, statuses.length])
})
