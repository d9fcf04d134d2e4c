// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { discardTefPending, markTefPendingStarted, type TefPaymentData } from '@/tef/tefPending'
import type { SettingsPatch } from '@/type/HelperSettings'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { STATUS_WAITING_PAYMENT_VALUE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { stubDevice } from '../../../../standins/android/stubDevice'
import { stubShell } from '../../../../standins/shell/stubShell'
import { pollRemoteRequest } from './pollRemoteRequest'
import { getPollInterval } from './RemoteRequestPoller'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

const poll = () => terminal.dispatch(pollRemoteRequest())
const answers = () => terminal.portal.calls('/request/finished')
const setSale = (fields: object) => void terminal.dispatch(updateSaleReducer(fields))

/** Queues a request, polls once, and gives the answer as the Portal keeps it: every value a text. */
async function ask(type: string, input: unknown = {}) {
  const idrequest = await terminal.portal.requests({ type, input })
  await poll()
  const request = (await terminal.portal.records('request')).find(row => row.idrequest === idrequest)
  return { status: request?.status, output: request?.output as Record<string, unknown> }
}

async function lastReport() {
  await expect.poll(async () => (await terminal.portal.calls('/logerror')).length).toBeGreaterThan(0)
  return (await terminal.portal.calls('/logerror')).at(-1)?.fields
}

async function becomeRemotePrinter(print: (job: { address: string; bytes: string }) => void) {
  stubShell((name, job) => (name === 'print_raw' ? print(job) : null))
  await terminal.change({
    printer: { active: true, model: 'escpos', connection: 'network', address: '127.0.0.1' },
    presale: { activeRemotePrinter: true },
  })
}

test('with nothing pending, or without the Portal, nothing is answered; the contact is noted', async () => {
  await terminal.change({ food99: { active: true }, ifood: { active: true, operationType: 'restaurant' } })
  await terminal.portal.script({ path: '/request/verify-pending', status: 500, times: 1 })
  await poll()
  expect(terminal.getState().HelperFood99.cloudSynchronization).toBeNull()

  await Promise.all([poll(), poll()])
  const polls = await terminal.portal.calls('/request/verify-pending')
  expect(polls).toHaveLength(2)
  expect(polls[1].fields).toMatchObject({ activeRemotePrinter: 'false', ifoodActive: 'true', food99Active: 'true' })
  expect(terminal.getState().HelperFood99.cloudSynchronization).toMatch(/^\d{4}-/)
  expect(terminal.getState().HelperIFood.cloudSynchronization).toBeNull()
  expect(await answers()).toEqual([])
})

test('all that wait are served in one poll', async () => {
  for (let count = 0; count < 3; count += 1) await terminal.portal.requests({ type: 'androidLogs', input: {} })
  await poll()
  expect(await answers()).toHaveLength(3)
})

test('the kitchen and the marketplaces shorten the interval', async () => {
  const intervalAfter = async (patch: SettingsPatch) => {
    await terminal.change(patch)
    return getPollInterval(terminal.getState().HelperSettings)
  }
  expect(await intervalAfter({ presale: { activeRemotePrinter: true } })).toBe(60_000)
  expect(await intervalAfter({ food99: { active: true } })).toBe(20_000)
  expect(await intervalAfter({ printer: { active: true } })).toBe(5_000)
  expect(await intervalAfter({ system: { initialized: false } })).toBeNull()
})

test.each([
  ['constructor', {}, 'Tipo de requisição não implementada: constructor', 'low'],
  ['executeSql', {}, 'Esse terminal não utiliza mais SQL.', 'high'],
  ['updateSettings', '{"server":{"token":"segredo-novo"', 'A entrada da requisição não é um JSON válido.', 'high'],
  ['updateSettings', ['general'], 'Entrada inválida na requisição.', 'high'],
  ['updateSettings', { server: { token: 'segredo-novo' }, printer: 'x' }, 'campo "printer"', 'high'],
  ['pedizapOrder', {}, 'campo "identificator"', 'high'],
])('%s with %j fails, changes nothing and reports no credential', async (type, input, error, level) => {
  const settings = terminal.getState().HelperSettings
  expect(await ask(type, input)).toEqual({ status: 'failed', output: { error: expect.stringContaining(error) } })
  expect(terminal.getState().HelperSettings).toBe(settings)
  const report = await lastReport()
  expect(report).toMatchObject({ technicallevel: level, errortype: 'terminal-request' })
  expect(report?.errortext).not.toContain('segredo')
})

test('a settings patch, also as JSON text, is saved; its answer with the secrets is not stored', async () => {
  const { status, output } = await ask('updateSettings', '{"tef":{"sitefToken":"segredo-novo"},"sound":{"volume":7}}')
  expect(status).toBe('completed')
  expect(JSON.parse(String(output))).toMatchObject({ sound: { volume: 7 }, system: { initialized: true } })
  expect(terminal.getState().HelperSettings.sound.volume).toBe(7)
  expect(storage.getItem('lastRemoteRequestAnswer')).toBeNull()
})

test('a ticket whose answer was lost is answered again, not printed again', async () => {
  const print = vi.fn()
  await becomeRemotePrinter(print)
  await terminal.portal.script({ path: '/request/finished', status: 502, times: 1 })
  await ask('printEscPos', { content: btoa('1 x Pastel') })
  await poll()
  await poll()
  expect((await answers()).map(call => call.fields.status)).toEqual(['completed', 'completed'])
  expect(print).toHaveBeenCalledOnce()
})

test('a ticket is not printed again when another one was served before its lost answer is asked for', async () => {
  const print = vi.fn()
  await becomeRemotePrinter(print)
  await terminal.portal.script({ path: '/request/finished', times: 3, body: {} })
  for (const idrequest of ['pastel', 'suco', 'pastel']) {
    const body = { idrequest, requesttype: 'printEscPos', input: { content: btoa(idrequest) } }
    await terminal.portal.script({ path: '/request/verify-pending', body })
    await poll()
  }
  expect((await answers()).map(call => call.fields.idrequest)).toEqual(['pastel', 'suco', 'pastel'])
  expect(print).toHaveBeenCalledTimes(2)
})

test('a printer that fails, and content that is no Base64, fail the request', async () => {
  await becomeRemotePrinter(() => {
    throw new Error('sem papel')
  })
  expect(await ask('printEscPos', { content: 'QQ==' })).toEqual({ status: 'failed', output: { error: 'sem papel' } })
  await expect
    .poll(async () => (await terminal.portal.calls('/logerror')).map(call => call.fields))
    .toContainEqual(expect.objectContaining({ errortype: 'terminal-request', technicallevel: 'low' }))
  expect((await ask('printEscPos', { content: '%%' })).output.error).toContain('campo "content"')
})

test('one printer that is off fails the request; the others print all the same', async () => {
  const papers: string[] = []
  await becomeRemotePrinter(({ address, bytes }) => {
    if (address === '10.0.0.9') throw Object.assign(new Error('Sem resposta'), { code: 'ETIMEDOUT' })
    papers.push(`${address}: ${bytes.match(/\w+/)}`)
  })
  const input = { printer: { address: '10.0.0.9, 10.0.0.8,localhost' }, content: btoa('Suco') }
  expect(await ask('printEscPos', input)).toEqual({ status: 'failed', output: { error: 'Sem resposta' } })
  expect(papers).toEqual(['10.0.0.8: Suco', '127.0.0.1: Suco'])
})

test('a Pedizap order is printed when it asks for that; a printer that fails does not fail it', async () => {
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const print = vi.fn<(job: { bytes: string }) => void>()
  await becomeRemotePrinter(print)
  const order = { identificator: 12, customerName: 'Zé', idpresale: 'comanda-12' }
  const received = { status: 'completed', output: { received: 'true' } }
  expect(await ask('pedizapOrder', order)).toEqual(received)
  expect(print).not.toHaveBeenCalled()

  expect(await ask('pedizapOrder', { ...order, autoPrint: true })).toEqual(received)
  expect(print.mock.calls).toEqual([[expect.objectContaining({ bytes: expect.stringContaining('19,00') })]])
  expect((await terminal.portal.calls('/presale/load'))[0].fields.presaletype).toBe('delivery')

  print.mockImplementation(() => {
    throw new Error('sem papel')
  })
  expect(await ask('pedizapOrder', { ...order, autoPrint: true })).toEqual(received)
})

test('the logs of an Android device are sent, or why they could not be read; other terminals have none', async () => {
  expect(await ask('androidLogs')).toEqual({ status: 'completed', output: undefined })
  stubDevice({
    readLogs: async () => 'uma linha',
    readLastCrash: () => Promise.reject(new Error('sem arquivo')),
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  expect((await ask('androidLogs')).output).toEqual({ log: 'uma linha' })
  expect((await ask('androidLastCrash')).output).toEqual({
    lastCrash: 'Erro ao ler último crash do Android: sem arquivo',
  })
})

const LINE = {
  name: 'Pão & Cia',
  price: 1.5,
  quantity: 1,
  note: undefined,
  complements: [],
  combo: { b: null, a: new Date(0) },
}
const OPEN_SALE = {
  ...INITIAL_SALE_STATE,
  saleInitialized: true,
  saleStartedAt: new Date(),
  saleStatus: STATUS_WAITING_PRODUCT,
  productList: [LINE],
  totalFinal: 1.5,
}

test('a sale is cleared with the identity that came back from the Portal, unless it changed since', async () => {
  setSale(OPEN_SALE)
  const { output } = await ask('clearPendingSale', { mode: 'inspect' })
  expect(output).toMatchObject({ status: 'pending', itemCount: '1', totalFinal: '1.5' })
  const clear = { mode: 'clear', expectedIdentity: output.saleIdentity }

  setSale({ productList: [LINE, LINE] })
  expect((await ask('clearPendingSale', clear)).output).toEqual({ status: 'refused', reason: 'state_changed' })
  // The same line, its keys in another order.
  setSale({ productList: [Object.fromEntries(Object.entries(LINE).reverse())] })
  expect((await ask('clearPendingSale', { mode: 'clear' })).output.reason).toBe('state_changed')
  expect((await ask('clearPendingSale', clear)).output).toEqual({ status: 'cleared' })
  expect(terminal.getState().SceneSale.productList).toEqual([])
  expect((await ask('clearPendingSale', clear)).output).toEqual({ status: 'nothing_to_clear' })
})

test('a sale whose club transaction can not be given back is not cleared', async () => {
  setSale({ ...OPEN_SALE, verantisTransaction: { idverantistransaction: 'desconhecida' } })
  const { saleIdentity } = (await ask('clearPendingSale', { mode: 'inspect' })).output
  const { output } = await ask('clearPendingSale', { mode: 'clear', expectedIdentity: saleIdentity })
  expect(output.reason).toBe('verantis_abandon_failed')
  expect(terminal.getState().SceneSale.productList).toHaveLength(1)
})

test.each([
  ['payment_in_progress', { paymentList: [{ value: 1 }] }],
  ['payment_in_progress', { paymentQrCodeId: 'pix' }],
  ['payment_in_progress', { saleStatus: STATUS_WAITING_PAYMENT_VALUE }],
  ['ambiguous_state', { saleStartedAt: null, productList: [] }],
  ['tef_pending', {}],
  ['invalid_request', {}],
])('clearing is refused with %s (%j)', async (reason, fields) => {
  setSale({ ...OPEN_SALE, ...fields })
  if (reason === 'tef_pending') markTefPendingStarted('sitef', {} as TefPaymentData)
  onTestFinished(discardTefPending)
  const mode = reason === 'invalid_request' ? 'apagar' : 'clear'
  expect((await ask('clearPendingSale', { mode })).output).toEqual({ status: 'refused', reason })
})

test('a synchronization says "concluida" only when it ran to its end without a failure', async () => {
  // On a busy machine a whole pass may outlast the ten seconds behind which the Portal hears that it still runs.
  const { setTimeout } = globalThis
  const prolong = (act: () => void, pause?: number) => setTimeout(act, pause === 10_000 ? 100_000 : pause)
  const pauses = vi.spyOn(globalThis, 'setTimeout').mockImplementation(prolong as typeof setTimeout)
  onTestFinished(() => pauses.mockRestore())

  const refusal = { ok: 'false', reason: 'venda-em-andamento' }
  setSale(OPEN_SALE)
  expect((await ask('synchronize')).output).toEqual(refusal)
  await terminal.change({ synchronization: { blockSyncWhenOperating: false } })
  expect((await ask('synchronize', { mode: 'complete' })).output).toEqual(refusal)
  await terminal.portal.script({ path: '/synchronize/user', status: 500, times: 1 })
  expect((await ask('synchronize')).status).toBe('failed')

  setSale(INITIAL_SALE_STATE)
  expect((await ask('synchronize')).output).toEqual({ ok: 'true', status: 'concluida', mode: 'changed' })
})

test('a slow synchronization is answered with the steps that are still busy', async () => {
  await terminal.portal.script({ path: '/synchronize/user', delayMs: 11_000, times: 1 })
  const { output } = await ask('synchronize', { mode: 'complete' })
  expect(output).toEqual({ ok: 'true', status: 'em-andamento', mode: 'complete', pending: ['User'] })
  // The pass goes on to its last step.
  await expect.poll(() => storage.getItem('lastSignal')).not.toBeNull()
})

test('the restart for an update comes after the answer, once, and only with a version downloaded', async () => {
  const restarts: Promise<unknown[]>[] = []
  let isReady = false
  vi.stubGlobal('shell', {
    request: async (name: string) => name === 'is_update_ready' && isReady,
    send: (name: string) => name === 'restart_and_install' && restarts.push(answers()),
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const install = () => ask('appUpdate', { mode: 'install' })

  expect((await install()).output).toEqual({ ok: 'false', reason: 'nada-baixado' })
  isReady = true
  setSale(OPEN_SALE)
  expect((await install()).output.reason).toBe('venda-em-andamento')
  expect(restarts).toEqual([])

  setSale(INITIAL_SALE_STATE)
  await terminal.portal.script({ path: '/request/finished', status: 502, times: 1 })
  await install()
  await poll()
  expect(restarts).toHaveLength(1)
  expect(await restarts[0]).toHaveLength(3)
  expect((await answers())[3].fields.output).toEqual({ ok: 'true', status: 'reiniciando' })
})
