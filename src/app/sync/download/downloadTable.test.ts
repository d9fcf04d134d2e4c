// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { reopenDatabase } from '@/helper/Database/openDatabase'
import { hurry, openTestTerminal } from '@/sync/openTestTerminal'
import { encodeData } from '../../../../standins/portal/payload'
import { synchronizePaymentMethod } from './synchronizePaymentMethod'
import { synchronizeProduct } from './synchronizeProduct'
import { synchronizeUser } from './synchronizeUser'

/**
 * Opened anew for each test, so that records, markers and scripted answers of one test do not
 * reach the next.
 */
let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

/**
 * A function, because the markers have to be read from the current state after each download.
 */
const markers = () => terminal.getState().HelperSettings.synchronization

// Pages hold 2,000 products here: two arrive, which makes 4,000, and the third request is dropped.
test('a catalogue cut off by a broken line goes on where it stopped, and keeps the time of its start', async () => {
  const { portal, db, dispatch } = terminal
  await portal.reset({ products: 5_000 })
  // Five drops use up the five attempts that PortalClient makes for one call, so the line works
  // again for the second download.
  await portal.script({ path: '/synchronize/product', skip: 2, times: 5, drop: true })
  const stopHurrying = hurry()
  await dispatch(synchronizeProduct())
  stopHurrying()

  expect(await db.product.count()).toBe(4_000)
  expect(markers().productSynchronizedAt).toBeNull()
  const interrupted = await portal.calls('/synchronize/product')
  // The first two calls brought pages; the five after them are the same question repeated, from
  // the last product that was stored.
  expect(interrupted.slice(2).map(call => call.fields.lastid)).toEqual(Array(5).fill('p04000'))
  const { value: progress } = (await db.meta.get('syncProgress:product')) ?? {}
  // The place and the start time are kept in the database, so the next download can go on from
  // them.
  expect(progress).toEqual({ since: null, startedAt: expect.any(String), lastid: 'p04000', count: 4_000 })

  // Moves the Portal's clock on, so that the start of the first run can be told from the time of
  // the second.
  await portal.clock(60)
  await dispatch(synchronizeProduct())
  expect(await db.product.count()).toBe(5_000)
  // The marker takes the start of the interrupted run. With the later time, changes made to the
  // first 4,000 products in between would be missed.
  expect(markers().productSynchronizedAt).toBe((progress as { startedAt: string }).startedAt)
  expect(await db.meta.get('syncProgress:product')).toBeUndefined()
  const resumed = (await portal.calls('/synchronize/product')).slice(interrupted.length)
  // The offset starts again at 0, and lastid carries the position. The first request brings the
  // remaining 1,000 products, the second asks for what follows p05000.
  expect(resumed.map(({ fields }) => [fields.offset, fields.lastid])).toEqual([
    ['0', 'p04000'],
    ['2000', 'p05000'],
  ])
})

test('a complete download replaces the old catalogue, also where thousands of products have no code', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizeProduct())
  expect(await db.product.get('refrigerante-lata')).toMatchObject({ name: 'REFRIGERANTE LATA' })

  await portal.reset({ products: 5_200 })
  const codes = await portal.records('productcode')
  // The ids are padded with zeros, so comparing them as texts follows their numbers. Codes remain
  // for p05001 to p05200, which are the 200 expected below.
  const silent = codes.filter(({ idproduct }) => String(idproduct) <= 'p05000')
  await portal.records(
    'productcode',
    silent.map(({ reference }) => ({ reference, deleted: true })),
  )
  await dispatch(synchronizeProduct(true))
  expect(await db.product.count()).toBe(5_200)
  expect(await db.productcode.count()).toBe(200)
  expect(await db.product.get('refrigerante-lata')).toBeUndefined()
})

test('a complete download replaces numbered records too, and asks for the codes of numbered products', async () => {
  const { portal, db, dispatch } = terminal
  // The untyped table accepts a number as id. IndexedDB sorts numbers before texts, so a scan for
  // missing rows that began at the first text would pass over this user.
  await db.table('user').add({ iduser: 7, name: 'Quem saiu', active: 1 })
  await dispatch(synchronizeUser(true))
  expect(await db.user.toCollection().primaryKeys()).not.toContain(7)

  await portal.records('product', [{ reference: 5, name: 'GELO', active: 1 }])
  await dispatch(synchronizeProduct(true))
  const [{ fields }] = await portal.calls('/synchronize/productcode')
  // The Portal gave the id as the number 5; in the form it travels as text.
  expect(fields.idproduct).toContain('5')
})

test('a complete download deletes the products that it did not bring', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizeProduct())
  await portal.records('product', [{ reference: 'arroz-5kg', deleted: true }])
  await dispatch(synchronizeProduct(true))
  // After a complete download the row itself is gone, whereas a deletion learned from an ordinary
  // download leaves it with active 0.
  expect(await db.product.get('arroz-5kg')).toBeUndefined()
  expect(await db.product.get('refrigerante-lata')).toBeDefined()
})

test('a complete download takes a deleted payment method out of use, and leaves it to the closing', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizePaymentMethod())
  const methods = await db.paymentmethod.toArray()
  await portal.records('paymentmethod', [{ reference: methods[0]?.idpaymentmethod, deleted: true }])
  await dispatch(synchronizePaymentMethod(true))
  // The row must survive with its other fields untouched, because the closing still counts
  // payments made with it.
  expect(await db.paymentmethod.toArray()).toEqual(methods.with(0, { ...methods[0], active: 0 }))
})

test('a complete download cut off by a broken line leaves the shop all that it could sell', async () => {
  const { portal, db, dispatch } = terminal
  await portal.reset({ products: 2_500 })
  await dispatch(synchronizeProduct())
  // The first page of the complete download arrives and the second never does. Rows are deleted
  // only at the end of a complete download, so the 500 products that were not received again stay.
  await portal.script({ path: '/synchronize/product', skip: 1, times: 5, drop: true })
  hurry()
  await dispatch(synchronizeProduct(true))
  expect(await db.product.count()).toBe(2_500)
})

test('a price that changes while a page is on its way comes with the next download', async () => {
  const { portal, db, dispatch } = terminal
  await portal.script({ path: '/synchronize/product', delayMs: 1_500 })
  const downloading = dispatch(synchronizeProduct())
  // Waits until the request has reached the Portal; the price then changes while its answer is
  // held back for 1.5 seconds.
  await expect.poll(() => portal.calls('/synchronize/product')).toHaveLength(1)
  await portal.records('product', [{ reference: 'arroz-5kg', price: 11 }])
  await downloading
  await dispatch(synchronizeProduct())
  // Holds whether or not the delayed page already had the new price, as long as the marker is not
  // later than the change.
  expect(await db.product.get('arroz-5kg')).toMatchObject({ price: 11 })
})

test('a product that the back office creates during a complete download comes with its codes', async () => {
  const { portal, db, dispatch } = terminal
  await portal.script({ path: '/synchronize/product', skip: 1, delayMs: 1_500 })
  const downloading = dispatch(synchronizeProduct(true))
  // The product and its code are created while the second product request is open. The clock then
  // moves on, so a marker taken at the end of the run would lie after the creation, and the next
  // download would skip them.
  await expect.poll(() => portal.calls('/synchronize/product')).toHaveLength(2)
  await portal.records('product', [{ reference: 'granola', name: 'GRANOLA', active: 1 }])
  await portal.records('productcode', [{ reference: 'granola-plu', idproduct: 'granola', code: '77', codetype: 'plu' }])
  await portal.clock(60)
  await downloading
  await dispatch(synchronizeProduct())
  expect(await db.product.get('granola')).toBeDefined()
  expect(await db.productcode.get('granola-plu')).toMatchObject({ code: '77' })
})

test('a deleted product stays for the documents; its codes go', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizeProduct())
  await portal.clock(10)
  await portal.records('product', [{ reference: 'arroz-5kg', deleted: true }])
  await portal.records('productcode', [{ reference: 'arroz-5kg-plu', deleted: true }])
  const time = markers().deletedSynchronizedAt
  const data = encodeData([])
  // This page has no deletions, names a continuation and carries the old marker as its time. The
  // marker has to end at that time, not at a later one.
  await portal.script({ path: '/synchronize/deleted', body: { time, data, next: { continuation: '0' } } })
  await dispatch(synchronizeProduct())
  expect(await db.product.get('arroz-5kg')).toMatchObject({ active: 0 })
  expect(await db.productcode.get('arroz-5kg-plu')).toBeUndefined()
  // What is deleted between two pages comes with the next download.
  expect(markers().deletedSynchronizedAt).toBe(time)
})

test('deletions are on the disk before their marker says so', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizeProduct())
  await portal.clock(10)
  await portal.records('productcode', [{ reference: 'arroz-5kg-plu', deleted: true }])
  // The method is watched on the prototype, because reopening the database creates a new
  // connection that a spy on the old object would miss.
  const begin = vi.spyOn(Object.getPrototypeOf(db.backendDB()), 'transaction')
  onTestFinished(() => begin.mockRestore())
  await reopenDatabase()
  await dispatch(synchronizeProduct())
  const writes = begin.mock.calls.filter(([, mode]) => mode === 'readwrite')
  expect(writes.map(([tables]) => tables)).toContainEqual(expect.arrayContaining(['productcode']))
  // The last write must ask for strict durability, with which the browser reports completion only
  // after flushing to disk. A marker that outlived its deletions in a power cut would keep them
  // from being asked for again.
  expect(writes.at(-1)?.[2]).toEqual({ durability: 'strict' })
})

test('deletions that are no list are asked for again', async () => {
  const { portal, db, dispatch } = terminal
  await dispatch(synchronizeProduct())
  const before = markers().deletedSynchronizedAt
  await portal.clock(10)
  await portal.records('productcode', [{ reference: 'arroz-5kg-plu', deleted: true }])
  // The payload decodes without error but holds an object instead of a list, so only a check of
  // its shape can stop the marker from moving.
  await portal.script({ path: '/synchronize/deleted', body: { data: encodeData({ error: 'x' }) } })
  await dispatch(synchronizeProduct())
  expect(markers().deletedSynchronizedAt).toBe(before)
  await dispatch(synchronizeProduct())
  expect(await db.productcode.get('arroz-5kg-plu')).toBeUndefined()
})

test('the operator at work gets the permissions that the back office just gave', async () => {
  const { portal, dispatch } = terminal
  await dispatch(synchronizeUser())
  // The logged user is a copy of the database row. Updating the table alone would leave the
  // operator with the old permissions, so the download has to renew this copy too.
  storage.setItem('loggedUser', JSON.stringify(await terminal.db.user.get('ana')))
  await portal.records('user', [{ reference: 'ana', can_open_cash_drawer: 1, max_discount_percent: 15 }])
  await dispatch(synchronizeUser())
  expect(JSON.parse(storage.getItem('loggedUser') ?? '')).toMatchObject({ iduser: 'ana', max_discount_percent: 15 })
})

// An object, a text, a record without an id and a null record: the payload decodes in all four
// cases, and the shape of its content is wrong.
test.each([{ page: { error: 'x' } }, { page: 'texto' }, { page: [{ name: 'sem id' }] }, { page: [null] }])(
  'a page of $page leaves the users as they are',
  async ({ page }) => {
    const { portal, db, dispatch } = terminal
    await dispatch(synchronizeUser())
    const users = await db.user.toArray()
    const data = encodeData(page as object)
    await portal.script({ path: '/synchronize/user', times: 1, body: { data } })
    await dispatch(synchronizeUser(true))
    expect(await db.user.toArray()).toEqual(users)
    // The complete download cleared the marker before it asked for the page, and the failure kept
    // a new one from being saved.
    expect(markers().userSynchronizedAt).toBeNull()
  },
)
