/*
 * Runs the look-ups against real HTTP servers on the local machine. For each test a Portal and one
 * small server are started, and `startRecord` is pointed at them; the small server plays relay,
 * company registry and postal code service at once. Tests script the Portal's answers, replace
 * `company` to change the registry's, and read `questions` to see which addresses were asked and
 * in what order.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { sleep } from '@/helper/Function/sleep'
import { hurry } from '@/sync/openTestTerminal'
import { DEMO_DEVICE, type Portal, startPortal } from '../../../../../standins/portal'
import { consultCnpjWebService } from './consultCnpjWebService'
import { checkServerStatus, getProductCodeStatus, getProductStockList } from './portalLookups'

const COMPANY = {
  cnpj: '11.222.333/0001-81',
  nome: 'MERCADO MODELO LTDA',
  fantasia: 'Mercado Modelo',
  numero: '1000',
  complemento: 'loja 1',
  cep: '01.310-100',
}
const ADDRESS = {
  cep: '01310-100',
  estado: 'São Paulo',
  uf: 'SP',
  localidade: 'São Paulo',
  ibge: '3550308',
  bairro: 'Bela Vista',
  logradouro: 'Avenida Paulista',
}
/**
 * What COMPANY and ADDRESS yield together, without `ie`, which each test adds according to the
 * Portal's answer. The postal code is the address's "01310-100", not the registry's "01.310-100".
 */
const RECORD = {
  cnpj: '11.222.333/0001-81',
  legalName: 'MERCADO MODELO LTDA',
  fancyName: 'Mercado Modelo',
  cep: '01310-100',
  stateName: 'São Paulo',
  stateAbbr: 'SP',
  cityName: 'São Paulo',
  cityCode: '3550308',
  neighborhood: 'Bela Vista',
  addressStreet: 'Avenida Paulista',
  addressNumber: '1000',
  addressComplement: 'loja 1',
}

let portal: Portal
let publicServices: Server
let company: typeof COMPANY
let questions: string[]

beforeEach(async () => {
  // The terminal's registration with the Portal, stored before any test puts a question to it.
  storage.setItem(
    'settings',
    JSON.stringify({ server: { contractId: DEMO_DEVICE.idcontract, deviceId: DEMO_DEVICE.iddevice } }),
  )
  portal = await startPortal()
  company = COMPANY
  questions = []
  // The path alone tells the services apart: with "/cnpj/" in it the company is answered,
  // otherwise the address. `company` is read at each request, so a test may replace it while the
  // server runs.
  publicServices = createServer((request, response) => {
    const path = request.url ?? ''
    questions.push(path)
    response.setHeader('Content-Type', 'application/json')
    response.end(JSON.stringify(path.includes('/cnpj/') ? company : ADDRESS))
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens; the
  // addresses below depend on it.
  await new Promise<void>(resolve => publicServices.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(publicServices.address() as AddressInfo).port}`
  Object.assign(startRecord, {
    portalAddress: portal.url,
    relayAddress: `${address}/relay/`,
    companyRegistryAddress: 'https://empresas',
    postalCodeAddress: address,
  })
})
afterEach(async () => {
  // Connections that are kept alive would otherwise hold the server open after `close`.
  publicServices.closeAllConnections()
  publicServices.close()
  await portal.close()
})

test('a company is found by its CNPJ', async () => {
  await portal.script({ path: '/ie-by-cnpj', body: { ie: '110042490114' } })
  expect(await consultCnpjWebService('11.222.333/0001-81')).toEqual({ ...RECORD, ie: '110042490114' })
  // The registry is reached through the relay, the postal code service directly, and both get bare
  // digits.
  expect(questions).toEqual(['/relay/https://empresas/v1/cnpj/11222333000181', '/ws/01310100/json/'])
})

test('without its state registration the rest stands', async () => {
  await portal.script({ path: '/ie-by-cnpj', status: 500 })
  expect(await consultCnpjWebService('11222333000181')).toEqual({ ...RECORD, ie: '' })
})

test('a silent Portal holds the counter for seconds while a company is registered, not for minutes', async () => {
  // The answer waits for a promise that never settles, however often the question is repeated.
  await portal.script({ path: '/ie-by-cnpj', times: Number.POSITIVE_INFINITY, until: new Promise(() => {}) })
  hurry()
  const found = consultCnpjWebService('11222333000181')
  // `sleep` would win the race with another value if the look-up outlasted it, so the test fails
  // instead of hanging.
  expect(await Promise.race([found, sleep(20_000)])).toEqual({ ...RECORD, ie: '' })
})

test('a wrong postal code or CNPJ ends the look-up with an empty record', async () => {
  // Seven digits: the registry is asked, the postal code service no longer.
  company = { ...COMPANY, cep: '0131010' }
  expect(await consultCnpjWebService('11222333000181')).toEqual({})
  expect(questions).toHaveLength(1)
  expect(await consultCnpjWebService('1122233300018')).toEqual({})
  // Still the one question from before: a CNPJ of 13 characters is refused ahead of any request.
  expect(questions).toHaveLength(1)
})

test('the Portal is asked only by a registered terminal', async () => {
  const ask = (server: object) => checkServerStatus({ HelperSettings: { server } })
  expect(await ask({ contractId: DEMO_DEVICE.idcontract, deviceId: DEMO_DEVICE.iddevice })).toBe(true)
  expect(await ask({})).toBe(false)
  // One call for two questions: without contract and device the answer is false and nothing is
  // sent.
  expect(await portal.calls('/status')).toHaveLength(1)
})

test('an identical question in flight is no answer', async () => {
  // The delay keeps the first question open while the second, identical one is put.
  await portal.script({ path: '/product/code-status', body: { reason: 'inactive', name: 'Arroz' }, delayMs: 50 })
  const ask = () => getProductCodeStatus('123')
  const answers = await Promise.all([ask(), ask()])
  expect(answers[0]).toMatchObject({ reason: 'inactive', name: 'Arroz' })
  expect(answers[1]).toBeNull()
  expect(await getProductStockList([])).toEqual([])
  // An empty list is answered on the spot, without a call to the Portal.
  expect(await portal.calls('/product/stock-list')).toEqual([])
})
