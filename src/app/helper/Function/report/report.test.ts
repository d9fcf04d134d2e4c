/*
 * Follows failures from the functions that report them to the fields that a local Portal receives.
 * Every test gets its own Portal and cleared storage, so the calls counted belong to that test
 * alone. Reports leave in the background, which is why the tests wait for an expected number of
 * calls before they look at any field. The crash tests also start a shell, whose queue file lies
 * in its product folder.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { CrashRecord } from '@shell/channels'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { validationError } from '@/helper/Function/errors'
import { type Portal, startPortal } from '../../../../../standins/portal'
import { type ShellStandIn, startShell } from '../../../../../standins/shell/startShell'
import { flushPendingCrashes } from './flushPendingCrashes'
import { formatStack, locateSource } from './formatStack'
import { reportCaughtError, reportError } from './reportError'
import { onUnhandledRejection, onWindowError } from './uncaughtErrors'

let portal: Portal
beforeEach(async () => {
  // The route in a report of an uncaught error comes from this hash: "#/Sale" is told as "/Sale".
  vi.stubGlobal('window', { location: { hash: '#/Sale' } })
  storage.clear()
  portal = await startPortal()
  startRecord.portalAddress = portal.url
})
afterEach(async () => {
  vi.unstubAllGlobals()
  await portal.close()
})

/**
 * Polls until exactly that many reports have arrived, since the reporting functions return before
 * anything is sent. A report too many fails the wait as well, if it is there by then.
 */
async function receiveReports(count: number) {
  await expect.poll(() => portal.calls('/logerror')).toHaveLength(count)
  return (await portal.calls('/logerror')).map(({ fields }) => fields)
}

/**
 * Each entry meets another condition of the expected failures: an error code, two message
 * patterns, and the two kinds of cause, "http-" with a status and the one for validation.
 */
const EXPECTED_FAILURES: [string, unknown][] = [
  ['a dead network', Object.assign(new Error('x'), { code: 'ERR_NETWORK' })],
  ['a time-out', new Error('timeout of 5000ms exceeded')],
  ['an abort', new Error('aborted')],
  ['a refusal by the Portal', new Error('Sem saldo', { cause: 'http-409' })],
  ['a wrong entry', validationError('Informe o valor')],
]
test.each(EXPECTED_FAILURES)('%s is reported as low', async (name, error) => {
  reportCaughtError('high', 'terminal-sale', name, error)
  expect(await receiveReports(1)).toMatchObject([
    { technicallevel: 'low', errortype: 'terminal-sale', errortext: name },
  ])
})

test('a mistake of the program keeps its level', async () => {
  reportCaughtError('medium', 'terminal-sale', 'a', new TypeError('x is not a function'))
  // The message contains "aborted" but is not that word alone. The pattern is anchored for it, so
  // a failed payment is not lowered to low.
  reportCaughtError('high', 'terminal-sale', 'b', new Error('pagamento aborted no meio'))
  const levels = (await receiveReports(2)).map(fields => fields.technicallevel)
  // The two reports are sent independently and may arrive in either order, hence the sorting.
  expect(levels.sort()).toEqual(['high', 'medium'])
})

test('no secret leaves with a report', async () => {
  // The quote and the ampersand make the token look different in each place: plain in the text,
  // with an escaped quote inside JSON, and percent-encoded in an address. All three forms must be
  // masked.
  storage.setItem('settings', JSON.stringify({ tef: { sitefToken: 'S3gr3d0"X&' } }))
  const request = JSON.stringify({ token: 'S3gr3d0"X&' })
  reportError('low', 'tef', 'Falhou com S3gr3d0"X&', { stacktrace: `${request} ?token=S3gr3d0%22X%26` })
  expect(await receiveReports(1)).toMatchObject([
    { errortext: 'Falhou com ***', stacktrace: '{"token":"***"} ?token=***' },
  ])
})

test('an error that nobody caught tells scene, request and place', async () => {
  const error = Object.assign(new Error('quebrou'), {
    stack:
      'Error: quebrou\n    at <anonymous>\n    at async finalizeSale (http://pdv/app.js:12:34)\n    at http://pdv/b.js:5:6',
    config: { method: 'post', url: 'http://portal/a?token=1' },
    response: { status: 500 },
  })
  onWindowError({ message: 'Uncaught Error: quebrou', error })
  const [report] = await receiveReports(1)
  expect(report).toMatchObject({
    technicallevel: 'high',
    errortype: 'window-error',
    errortext: 'Uncaught Error: quebrou',
    sourcefile: 'http://pdv/app.js',
    stacktrace: [
      'Route: /Sale',
      'Request: POST http://portal/a -> 500',
      'at anonimo (desconhecido:0:0)\nat finalizeSale (http://pdv/app.js:12:34)\nat anonimo (http://pdv/b.js:5:6)',
    ].join('\n\n'),
  })
  // Converted first, so that the check holds whether the field arrives as a number or as text.
  expect(Number(report?.sourceline)).toBe(12)
})

test('whatever was thrown gets a message', async () => {
  // Even reading the message of this one throws, and the handler must still send a report.
  const unreadable = {
    get message() {
      throw new Error('x')
    },
  }
  for (const reason of ['texto', { error: 'erro' }, { a: 1 }, undefined, unreadable]) onUnhandledRejection({ reason })
  const texts = (await receiveReports(5)).map(fields => fields.errortext)
  // The default sort goes by character code: capitals come before the bracket, and the bracket
  // before small letters.
  expect(texts.sort()).toEqual(['Rejeicao sem mensagem', 'Rejeicao sem mensagem', '[object Object]', 'erro', 'texto'])
})

test('a database of a newer program is no mistake of this one', async () => {
  // IndexedDB refuses to open a database with a lower version than the stored one, here 54 against
  // 55.
  onUnhandledRejection({ reason: new Error('The requested version (54) is less than the existing version (55).') })
  expect(await receiveReports(1)).toMatchObject([{ technicallevel: 'low', errortype: 'unhandled-rejection' }])
})

test('a stack without places has no source', () => {
  expect(formatStack(undefined)).toBe('')
  expect(locateSource('at anonimo (desconhecido:0:0)')).toEqual({ sourcefile: null, sourceline: null })
})

/**
 * A renderer crash that is reported as high, unless the given fields change it.
 */
const crash = (change: Partial<CrashRecord>): CrashRecord => ({
  kind: 'renderer',
  reason: 'crashed',
  exitCode: 5,
  url: 'http://pdv/',
  version: '1.0.0',
  memory: {},
  storage: { userDataPath: '', userDataBytes: 0, userDataPartial: false, freeDiskBytes: null },
  occurredAt: '2026-03-10T12:00:00.000Z',
  ...change,
})

// None of these contents yields a crash, so nothing is posted, but the flush must still ask the
// shell to remove the file.
test.each(['[]', '{}', 'quebrado'])('a crash queue that reads %s is deleted', async content => {
  const shell = startShell()
  try {
    const file = path.join(shell.productFolder, '.crash-pending.json')
    mkdirSync(shell.productFolder, { recursive: true })
    writeFileSync(file, content)
    await flushPendingCrashes()
    expect(existsSync(file)).toBe(false)
  } finally {
    shell.close()
  }
})

test('crashes reach the Portal in order; from a failure on they wait for the next start', async () => {
  const shell: ShellStandIn = startShell()
  try {
    shell.recordCrash(crash({ reason: 'killed', exitCode: 9 }))
    shell.recordCrash(crash({ kind: 'child', serviceName: 'GPU' }))
    shell.recordCrash(crash({}))
    // The first two reports pass and the third gets a 503. The first flush therefore stops with
    // one crash still queued, the second sends that one again, and the last finds nothing left:
    // four calls for three crashes.
    await portal.script({ path: '/logerror', skip: 2, status: 503, message: 'Fora do ar' })
    await flushPendingCrashes()
    await flushPendingCrashes()
    await flushPendingCrashes()
    const [killed, child, refused, crashed, ...others] = await receiveReports(4)
    expect(killed).toMatchObject({
      technicallevel: 'low',
      errortype: 'terminal-process-crash',
      errortext: 'Tela do PDV encerrada pelo sistema operacional (killed, código 9) em http://pdv/',
    })
    expect(child).toMatchObject({
      technicallevel: 'medium',
      errortext: 'Serviço interno do aplicativo encerrado (GPU: crashed, código 5)',
    })
    // Refused and crashed are the same record, sent twice. The empty rest shows that accepted
    // crashes were not repeated.
    expect([refused?.technicallevel, crashed?.technicallevel, others]).toEqual(['high', 'high', []])
  } finally {
    shell.close()
  }
})
