// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import { synchronizeCashierControl } from './synchronizeCashierControl'
import { synchronizeDocument } from './synchronizeDocument'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
// Each test works on a terminal and a Portal of its own, since the tests count the calls and
// compare whole tables.
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

/**
 * Each key agrees with the number it is listed under, so a sale from the helper below is
 * consistent unless a test overrides a field.
 */
const KEYS = {
  57: '35250312345678000195650010000000571000025906',
  58: '35250312345678000195650010000000581000010000',
  59: '35250312345678000195650010000000591000012345',
}

/**
 * The number sets three things at once: the document number, the key, and the minute of creation.
 * Sale 57 is thus created at 14:57 UTC and is older than sale 58, which fixes the order of
 * sending.
 */
function sale(iddocument: string, number: keyof typeof KEYS, fields: Partial<DocumentRecord> = {}) {
  return {
    iddocument,
    created: new Date(Date.UTC(2025, 2, 10, 14, number)),
    status: 'active',
    operation: 'sale',
    synchronization: 1,
    contingency: 0,
    model: '65',
    document_series: 1,
    document_number: number,
    sale_key: KEYS[number],
    total_document: 10,
    ...fields,
  } as DocumentRecord
}

/** The Portal refuses a sale without lines. */
async function store(...documents: DocumentRecord[]) {
  await terminal.db.document.bulkAdd(documents)
  // The document's id serves as the id of its line too, which gives each sale exactly one line.
  await terminal.db.documentproduct.bulkAdd(
    documents.map(({ iddocument }) => ({ iddocumentproduct: iddocument, iddocument }) as DocumentProductRecord),
  )
}

test('one answer refuses a sale, renumbers another and spoils a third; nothing goes twice', async () => {
  const { portal, db, dispatch } = terminal
  // The QR code of B holds the old key, so that the test can see it cleared once the key is
  // replaced.
  await store(sale('A', 57), sale('B', 58, { sale_qrcode: `https://nfce?p=${KEYS[58]}` }), sale('C', 59))
  const newKey = '35250312345678000195650010000009011000010007'
  // A is refused outright. B gets a new key whose number and series come as text and whose model
  // comes as a number, the reverse of the types expected in the table. C comes back with number 60
  // beside the key of 59, a pair that contradicts itself.
  const body = {
    time: '2025-03-10 14:05:09',
    skipped: ['A'],
    documents: [
      { iddocument: 'B', model: 65, document_number: '901', document_series: '1', sale_key: newKey },
      { iddocument: 'C', model: '65', document_number: 60, document_series: 1, sale_key: KEYS[59] },
    ],
  }
  await portal.script({ path: '/synchronize/document', body })
  await dispatch(synchronizeDocument())
  // By now A and C stand at 3 and B at 2, so none waits and this second pass must not call the
  // Portal.
  await dispatch(synchronizeDocument())

  // The Portal's time carries no zone and is expected to be read as UTC.
  const synchronization_server_time = new Date('2025-03-10T14:05:09.000Z')
  expect(await db.document.toArray()).toMatchObject([
    { iddocument: 'A', synchronization: 3, synchronization_server_time },
    {
      iddocument: 'B',
      synchronization: 2,
      model: '65',
      document_number: 901,
      document_series: 1,
      sale_key: newKey,
      sale_qrcode: null,
      synchronization_server_time,
    },
    {
      iddocument: 'C',
      synchronization: 3,
      document_number: 59,
      rejection_reason: 'Portal devolveu dados fiscais inconsistentes.',
      synchronization_server_time,
    },
  ])
  expect(await portal.calls('/synchronize/document')).toHaveLength(1)
  // Sorted, because the order in which the two reports arrive is not what is tested.
  expect((await portal.calls('logerror')).map(call => call.fields.errortype).sort()).toEqual([
    'synchronize-invalid-canonical-document',
    'synchronize-rejected',
  ])
})

test('a sale cancelled while it is on its way goes again with the next pass', async () => {
  const { portal, db, dispatch } = terminal
  await store(sale('A', 57))
  // The delay holds back the answer for 200 ms, which leaves time to change the sale between its
  // sending and its marking.
  await portal.script({ path: '/synchronize/document', delayMs: 200 })
  const sending = dispatch(synchronizeDocument())
  // Waiting for the call to arrive makes sure that the batch was already read: an earlier
  // cancellation would simply travel with the first request.
  await expect.poll(() => portal.calls('/synchronize/document')).toHaveLength(1)
  await db.document.update('A', { status: 'cancelled', cancelled: '2025-03-10T15:00:00.000Z' })
  await sending
  // The stored sale no longer equals the one that was sent, so the answer must not move it from 1
  // to 2.
  expect(await db.document.get('A')).toMatchObject({ synchronization: 1, status: 'cancelled' })
  await dispatch(synchronizeDocument())
  expect(await portal.records('document')).toMatchObject([{ status: 'cancelled' }])
})

const CONTINGENCY = { contingency: 1, fiscal_status: 'contingency' }
/**
 * All three are in the waiting state that the helper sets. A protocol alone keeps a contingency
 * sale back, and the cancelled status makes the same sale go after all.
 */
const WAITING = [
  { name: 'a contingency sale', fields: CONTINGENCY, isSent: true },
  { name: 'one that the Portal already transmitted', fields: { ...CONTINGENCY, sale_protocol: '135' }, isSent: false },
  {
    name: 'one transmitted and then cancelled',
    fields: { ...CONTINGENCY, sale_protocol: '135', status: 'cancelled' },
    isSent: true,
  },
] as const
for (const { name, fields, isSent } of WAITING) {
  test(`${name} is ${isSent ? '' : 'not '}sent`, async () => {
    const { portal, dispatch } = terminal
    await store(sale('A', 57, fields))
    await dispatch(synchronizeDocument())
    expect(await portal.calls('/synchronize/document')).toHaveLength(isSent ? 1 : 0)
  })
}

test('a number that disagrees with the printed key gives way to the key; an unreadable key is withdrawn', async () => {
  const { db, dispatch } = terminal
  // A starts at 0 with number 99 beside the key of 57 and must be corrected and sent within the
  // same pass. B has a key that yields no number, so it ends refused; its reason differs from the
  // one given for a bad answer of the Portal.
  await store(
    sale('A', 57, { ...CONTINGENCY, synchronization: 0, document_number: 99 }),
    sale('B', 58, { ...CONTINGENCY, sale_key: 'rasgada' }),
  )
  await dispatch(synchronizeDocument())
  expect(await db.document.toArray()).toMatchObject([
    { document_number: 57, synchronization: 2 },
    { synchronization: 3, rejection_reason: 'Número do documento divergente da chave fiscal.' },
  ])
})

test('a sale looks at the next documents of a long queue, not at the whole of it', async () => {
  const { portal, db, dispatch } = terminal
  // The queue is stored newest first: S0 gets second 1,000 and S999 second 1. Taking the first
  // records as they were inserted would therefore pick the wrong ones.
  const queue = Array.from({ length: 1_000 }, (_, index) =>
    sale(`S${index}`, 57, { ...CONTINGENCY, created: new Date(2025, 2, 10, 0, 0, 1_000 - index) }),
  )
  await store(...queue)
  // Dexie uses what a reading hook returns as the record, so the counting function has to hand the
  // document back.
  const reading = vi.fn((document: DocumentRecord) => document)
  db.document.hook('reading', reading)
  // Records can be fetched in bulk or walked over with a cursor. The hook counts the ones handed
  // over and this spy the steps, so neither way of going through the queue stays unnoticed.
  const stepping = vi.spyOn(IDBCursor.prototype, 'continue')
  // The spy sits on a prototype that other tests share; this clean-up also runs when an
  // expectation fails.
  onTestFinished(() => {
    db.document.hook('reading').unsubscribe(reading)
    stepping.mockRestore()
  })
  await dispatch(synchronizeDocument())
  // Both counts together must stay under 500 for a queue of 1,000.
  expect(reading.mock.calls.length + stepping.mock.calls.length).toBeLessThan(queue.length / 2)
  const [{ fields }] = await portal.calls('/synchronize/document')
  // The last ten inserted are S990 to S999; reversed, they begin with S999, the oldest. Ten is the
  // batch of a pass that is not full.
  const oldest = queue.slice(-10).reverse()
  expect(fields.document).toMatchObject(oldest.map(({ iddocument }) => ({ iddocument })))
})

test('what an interrupted finalization left goes with its lines', async () => {
  const { portal, db, dispatch } = terminal
  // With neither number nor key the sale counts as unregistered, so it is deleted before anything
  // is sent.
  await store(sale('A', 57, { document_number: null, sale_key: null }))
  await dispatch(synchronizeDocument())
  expect(await db.document.count()).toBe(0)
  expect(await db.documentproduct.count()).toBe(0)
  expect(await portal.calls('/synchronize/document')).toHaveLength(0)
})

test('an answer that is no answer marks nothing', async () => {
  const { portal, db, dispatch } = terminal
  await store(sale('A', 57))
  // The cashier has to be closed here: an open one stays at 1 even after a good answer, and the
  // test would prove nothing.
  await db.cashiercontrol.add({
    idcashiercontrol: 'caixa',
    created: new Date(),
    opened: new Date(),
    closed: new Date(),
    synchronization: 1,
  })
  // A page that a box on the way puts in.
  await portal.script({ path: '/synchronize/*', times: 2, status: 200 })
  await dispatch(synchronizeDocument())
  await dispatch(synchronizeCashierControl())
  expect(await db.document.get('A')).toMatchObject({ synchronization: 1 })
  expect(await db.cashiercontrol.get('caixa')).toMatchObject({ synchronization: 1 })
})

test('a cashier closed while it is on its way still sends its closing', async () => {
  const { portal, db, dispatch } = terminal
  const opened = new Date()
  await db.cashiercontrol.add({ idcashiercontrol: 'caixa', created: opened, opened, synchronization: 1 })
  await portal.script({ path: '/synchronize/cashiercontrol', delayMs: 200 })
  const sending = dispatch(synchronizeCashierControl())
  await expect.poll(() => portal.calls('/synchronize/cashiercontrol')).toHaveLength(1)
  // The first request already carries the cashier as open, so this closing is not part of it.
  await db.cashiercontrol.update('caixa', { closed: new Date(), synchronization: 1 })
  await sending
  expect(await db.cashiercontrol.get('caixa')).toMatchObject({ synchronization: 1 })
  // Now the cashier is read as closed, sent with its closing and marked, which ends its waiting.
  await dispatch(synchronizeCashierControl())
  expect(await db.cashiercontrol.get('caixa')).toMatchObject({ synchronization: 2 })
  expect(await portal.records('cashiercontrol')).toMatchObject([{ closed: expect.any(String) }])
})
