// @vitest-environment jsdom
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { hurry, openTestTerminal } from '@/sync/openTestTerminal'
import { startPortal } from '../../../../standins/portal'
import { getHttpStatus } from './getHttpStatus'
import { server } from './PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from './requireAnswer'

let portal: Awaited<ReturnType<typeof openTestTerminal>>['portal']

beforeAll(async () => {
  portal = (await openTestTerminal()).portal
})
afterAll(() => portal.close())
// The tests share one portal and count its calls, so each has to start from an empty record.
beforeEach(async () => {
  await portal.reset()
  await portal.script()
})

test('every request says who asks, and the fields of the caller win', async () => {
  storage.setItem('loggedUser', JSON.stringify({ iduser: 'ana', name: 'Ana' }))
  await server.post('/device/diagnostic', { diagnostic: { version: '1' } })
  // Ana is still logged in here, so "sup" can only come from the caller's own field.
  await server.post('/device/diagnostic', { iduser: 'sup' })
  storage.removeItem('loggedUser')
  const [first, second] = await portal.calls('/device/diagnostic')
  expect(first.fields).toMatchObject({ iddevice: 'caixa-demo', idcontract: 'contrato-demo', iduser: 'ana' })
  expect(second.fields).toMatchObject({ iduser: 'sup' })
})

test('a request equal to one in flight is not sent: it answers true, which is no answer', async () => {
  // Not awaited: the request has to be in flight when its twin is made.
  const first = server.post('/device/diagnostic', { a: 1 })
  expect(await server.post('/device/diagnostic', { a: 1 })).toBe(true)
  expect(await first).toMatchObject({ status: 200 })
  expect(await server.post('/device/diagnostic', { a: 1 })).toMatchObject({ status: 200 })
  // Three calls were made and two arrived: the twin was held back, and the one after the first had
  // ended was sent.
  expect(await portal.calls('/device/diagnostic')).toHaveLength(2)
})

test('the same request to another Portal is sent', async () => {
  // The delay keeps the first request in flight while the address changes. The second has the same
  // path and no fields either, so only the address tells them apart.
  await portal.script({ path: '/status', delayMs: 300 })
  const first = server.get('/status')
  const other = await startPortal()
  startRecord.portalAddress = other.url
  // Runs even when an expectation fails; otherwise the later tests would go on asking a portal
  // that is closed.
  onTestFinished(() => {
    startRecord.portalAddress = portal.url
    return other.close()
  })
  expect(await server.get('/status')).toMatchObject({ status: 200 })
  expect(await first).toMatchObject({ status: 200 })
})

test('a newer search cancels the one under way', async () => {
  await portal.script({ path: '/document/search', delayMs: 300 })
  const older = server.get('/document/search', { document_number: 1 }, { abortOnRepeat: true })
  // The document number differs, so this is no twin that would answer `true`: the path alone makes
  // it replace the older search.
  const newer = server.get('/document/search', { document_number: 2 }, { abortOnRepeat: true })
  await expect(older).rejects.toThrow('aborted')
  expect(await newer).toMatchObject({ status: 200 })
})

test('a search replaced between two attempts is not sent again, and leaves the newer one alone', async () => {
  await portal.script({ path: '/document/search', drop: true })
  const older = server.get('/document/search', { document_number: 1 }, { abortOnRepeat: true })
  // Keeps a rejection that comes before the expectation below from being reported as unhandled.
  // `older` itself still rejects.
  older.catch(() => {})
  // Waits until the first attempt has reached the portal, so that the replacement falls after it
  // and not before anything was sent.
  await expect.poll(() => portal.calls('/document/search')).toHaveLength(1)
  await portal.script({ path: '/document/search', delayMs: 3_000 })
  const replaced = server.get('/document/search', { document_number: 2 }, { abortOnRepeat: true })
  await expect(older).rejects.toThrow('aborted')
  await expect.poll(() => portal.calls('/document/search')).toHaveLength(2)
  // `replaced` must still be cancellable here. If the end of `older` had cleared the entry of its
  // successor, this search would find nothing to abort.
  const newest = server.get('/document/search', { document_number: 3 }, { abortOnRepeat: true })
  await expect(replaced).rejects.toThrow('aborted')
  expect(await newest).toMatchObject({ status: 200 })
  // One call for each search; a repetition of `older` or `replaced` would add a fourth.
  expect(await portal.calls('/document/search')).toHaveLength(3)
})

const REPETITIONS = [
  { name: 'a call is tried five times while the line is down', options: {}, attempts: 5 },
  { name: 'a call without redundance is tried once', options: { redundance: false }, attempts: 1 },
  { name: 'a call with a time-out is tried once', options: { timeout: 1_000 }, attempts: 1 },
  { name: 'with redundance it is tried as often', options: { timeout: 1_000, redundance: true }, attempts: 5 },
]
for (const { name, options, attempts } of REPETITIONS) {
  test(name, async () => {
    // Ten drops are more than the five attempts expected, so one attempt too many would fail as
    // well and show up in the count.
    await portal.script({ path: '/status', times: 10, drop: true })
    const stopHurrying = hurry()
    const pauses = vi.spyOn(globalThis, 'setTimeout')
    const failure = await server.get('/status', {}, options).catch((error: unknown) => error)
    // Other timers pass through `setTimeout` too, so only those of 2,500 ms are counted. Pauses
    // lie between attempts: five attempts have four, a single one has none.
    expect(pauses.mock.calls.filter(([, pause]) => pause === 2_500)).toHaveLength(attempts - 1)
    stopHurrying()
    // A dropped line brings no HTTP status, which sets it apart from a refusal by the Portal.
    expect(getHttpStatus(failure)).toBeNull()
    expect(await portal.calls('/status')).toHaveLength(attempts)
  })
}

test('a call has the time that it was given, and the next one is sent however the last one ended', async () => {
  await portal.script({ path: '/product/stock', delayMs: 2_500 })
  expect(await server.get('/product/stock', {}, { timeout: 10_000 })).toMatchObject({ status: 200 })
  // The promise never settles, so only the call's own limit of 200 ms can end it.
  await portal.script({ path: '*', until: new Promise(() => {}) })
  await expect(server.get('/product/stock', {}, { timeout: 200 })).rejects.toMatchObject({ code: 'ECONNABORTED' })
  // Equal in path and fields to the call that just timed out. Had that one stayed on record as in
  // flight, this would answer `true`.
  expect(await server.get('/product/stock', {}, { timeout: 10_000 })).toMatchObject({ status: 200 })
})

test('an answer that stops halfway counts as a network failure, and the call is tried again', async () => {
  // Two answers stall: one meets this call, which has a single attempt, the other the first
  // attempt of the next call.
  await portal.script({ path: '/status', times: 2, stall: true })
  await expect(server.get('/status', {}, { timeout: 200 })).rejects.toMatchObject({ code: 'ECONNABORTED' })
  hurry()
  expect(await server.get('/status')).toMatchObject({ data: { time: expect.any(String) } })
  // One attempt with the time-out, then one stalled and one answered: 1 + 2 = 3.
  expect(await portal.calls('/status')).toHaveLength(3)
})

test('a text that is no JSON is no answer of a transfer', async () => {
  await portal.script({ path: '/status', text: '<html>Wi-Fi' })
  const answer = await server.get('/status')
  // The call itself succeeds; it is `requireAnswer` that turns the text down.
  expect(() => requireAnswer(answer)).toThrow(INCOMPLETE_ANSWER)
})

test('a refusal carries the words of the Portal and its status, one without words only the status', async () => {
  await portal.script({ path: '/status', status: 409, message: 'Caixa em uso' })
  const refusal = await server.get('/status').catch((error: unknown) => error)
  expect(refusal).toMatchObject({ message: 'Caixa em uso', cause: 'http-409' })
  // The status has to be found in two places: here in `cause`, as "http-409", and below in
  // `response.status`.
  expect(getHttpStatus(refusal)).toBe(409)

  await portal.script({ path: '/status', status: 404 })
  const failure = await server.get('/status').catch((error: unknown) => error)
  expect(failure).toMatchObject({ response: { status: 404 } })
  expect(getHttpStatus(failure)).toBe(404)
})

test('nested records arrive as they were sent; an emptied list arrives as nothing, not as silence', async () => {
  // `&` and `=` separate the fields of a form and would tear the note apart if sent bare; the
  // accents and the 1,200 rows test encoding and size.
  const rows = Array.from({ length: 1_200 }, (_, index) => ({ id: String(index), deep: { note: 'ção & =' } }))
  await server.post('/device/diagnostic', { rows, emptied: [], none: null, absent: undefined })
  const [{ fields }] = await portal.calls('/device/diagnostic')
  expect(fields).toMatchObject({ rows, emptied: '', none: '' })
  // null is sent as an empty text, while undefined leaves the whole field out.
  expect(fields).not.toHaveProperty('absent')
})
