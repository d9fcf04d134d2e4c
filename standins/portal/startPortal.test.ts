import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { inflateSync } from 'node:zlib'
import { stringify } from 'qs'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { DEMO_DEVICE, DEMO_REGISTRATION, type Portal, startPortal } from './index'

let portal: Portal
beforeAll(async () => {
  portal = await startPortal()
})
beforeEach(() => portal.reset())
afterAll(() => portal.close())

async function get(path: string, fields: object = {}, headers: Record<string, string> = {}) {
  return fetch(`${portal.url}/api/device${path}?${new URLSearchParams({ ...DEMO_DEVICE, ...fields })}`, { headers })
}

async function post(path: string, fields: object = {}) {
  return fetch(`${portal.url}/api/device${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: stringify({ ...DEMO_DEVICE, ...fields }),
  })
}

async function answer(response: Promise<Response>) {
  return (await response).json()
}

function records(data: string) {
  return JSON.parse(inflateSync(Buffer.from(data, 'base64')).toString())
}

test('a catalogue comes in pages: by offset at first, after the last id when resumed, empty at the end', async () => {
  await portal.reset({ products: 5000 })
  const page = async (fields: object) =>
    records((await answer(post('/synchronize/product', { limit: 2000, ...fields }))).data)

  expect((await page({ offset: 2000 })).at(0).reference).toBe('p02001')
  const resumed = await page({ offset: 0, lastid: 'p04000' })
  expect([resumed.length, resumed.at(-1).reference]).toEqual([1000, 'p05000'])
  expect(await page({ offset: 6000, lastid: 'p05000' })).toEqual([])
  const codes = await answer(post('/synchronize/productcode', { idproduct: ['p00001', 'p00003'] }))
  expect(records(codes.data).map((code: { code: string }) => code.code)).toEqual(['7890000000017', '7890000000031'])
})

test('after a marker only changes come, those of the same second too, and deletions apart', async () => {
  const { time } = await answer(get('/status'))
  await portal.records('product', [
    { reference: 'cafe-torrado', price: 19.9, favorite: true },
    { reference: 'coxinha', deleted: true },
  ])
  const changed = records((await answer(post('/synchronize/product', { synchronization: time }))).data)
  expect(changed).toContainEqual(
    expect.objectContaining({ reference: 'cafe-torrado', name: 'Café Torrado 500 g', price: 19.9, favorite: 1 }),
  )

  const deleted = await answer(post('/synchronize/deleted', { limit: 2000, synchronization: time }))
  expect(records(deleted.data)).toEqual([{ table: 'product', id: 'coxinha' }])
  await portal.clock(3600)
  const later = (await answer(get('/status'))).time
  expect(records((await answer(post('/synchronize/product', { synchronization: later }))).data)).toEqual([])
})

test('settings keep their tag until they change; an upload brings neither identity nor grants back', async () => {
  const first = await get('/settings')
  const tag = first.headers.get('etag') ?? ''
  expect(first.headers.get('access-control-expose-headers')).toContain('ETag')
  expect((await get('/settings', {}, { 'If-None-Match': tag })).status).toBe(304)

  const uploaded = {
    system: { initialized: true },
    server: { deviceId: 'x' },
    cashier: { active: false, printSaleTotals: false },
    printer: { withdrawalPasswordEnabled: null },
  }
  await post('/device/settings', { settings: JSON.stringify(uploaded) })
  const second = await get('/settings', {}, { 'If-None-Match': tag })
  const { settings } = await second.json()
  expect(second.status).toBe(200)
  expect(settings.cashier).toEqual({ active: true, printSaleTotals: false })
  expect(settings.printer.withdrawalPasswordEnabled).toBe(true)
  expect(settings.system ?? settings.server).toBeUndefined()

  await portal.settings({ cashier: { active: false }, fiscal: { nextDocumentNumber65: 150 } })
  const changed = (await answer(get('/settings'))).settings
  expect([changed.cashier.active, changed.fiscal.nextDocumentNumber65]).toEqual([false, 150])
})

test('a second terminal of the store gets a series of its own, a replaced one keeps its own', async () => {
  const register = async (cashiernumber: number, serialnumber: string) => {
    const fields = { ...DEMO_REGISTRATION, iddevice: '', reference: '1', cashiernumber, serialnumber }
    const { inuse } = await answer(post('/register/check', fields))
    const { iddevice, settings } = await answer(post('/register', { ...fields, nickname: `Terminal ${cashiernumber}` }))
    const { documentSeries65 } = (await answer(get('/settings', { iddevice }))).settings.fiscal
    return { inuse, iddevice, settings, documentSeries65 }
  }
  const first = await register(7, 'serial-a')
  const second = await register(8, 'serial-b')
  const replacement = await register(8, 'serial-c')
  expect(first).toMatchObject({ inuse: false, settings: [], documentSeries65: '1' })
  expect(second).toMatchObject({ inuse: false, documentSeries65: '2' })
  expect(replacement).toMatchObject({ inuse: true, iddevice: second.iddevice, documentSeries65: '2' })
  expect((await post('/register/check', { ...DEMO_REGISTRATION, token: '0000' })).status).toBe(401)
})

test('an uploaded contingency keeps its numbers, is authorized, and one without lines is refused', async () => {
  const key = '35261211222333000181650010000000011000040969'
  const sale = {
    iddocument: 'a',
    status: 'active',
    operation: 'sale',
    contingency: 1,
    model: '65',
    document_number: 1,
    document_series: 1,
    sale_key: key,
    documentproduct: [{ idproduct: 'cafe-torrado' }],
    documentpayment: [],
  }
  const empty = { ...sale, iddocument: 'b', documentproduct: [] }
  const upload = await answer(post('/synchronize/document', { document: JSON.stringify([sale, empty]) }))
  expect(upload.skipped).toEqual(['b'])
  expect(upload.documents).toEqual([
    { iddocument: 'a', model: '65', document_number: 1, document_series: 1, sale_key: key },
  ])
  const [news] = records((await answer(post('/synchronize/documentfiscal', { references: ['a', 'b'] }))).data)
  expect(news).toMatchObject({ reference: 'a', fiscalkey: key, fiscalstatus: 'authorized' })
  expect((await answer(get('/settings'))).settings.fiscal.nextDocumentNumber65).toBe(2)
})

test('transmitting twice gives one document; an NF-e gets its number and its XML here', async () => {
  const document = { iddocument: 'n', model: '55', created: '2026-12-26T17:30:15.000Z', total_document: 40.96 }
  const lines = [{ product_name: 'Pão & Café', quantity: 1, price: 40.96 }]
  const first = await answer(post('/fiscal/transmit', { document, arr_documentproduct: lines }))
  expect(first.fiscalkey).toMatch(/^352612112223330001815500100000000110000\d{5}$/)
  expect(first.fiscalxml).toContain('<xProd>Pão &#38; Café</xProd>')
  const { time: _time, ...again } = await answer(post('/fiscal/transmit', { document }))
  expect(first).toMatchObject(again)
  expect(await answer(post('/fiscal/cancel', { iddocument: 'n' }))).toMatchObject({
    cancellationkey: first.fiscalkey,
    cancellationprotocol: expect.any(String),
  })
})

test('the script drops, loses, refuses and delays', async () => {
  await portal.script({ path: '/status', skip: 1, times: 2, drop: true })
  expect((await get('/status')).status).toBe(200)
  await expect(get('/status')).rejects.toThrow()
  await expect(get('/status')).rejects.toThrow()
  expect((await get('/status')).status).toBe(200)

  const sent = { cashiercontrol: JSON.stringify([{ idcashiercontrol: 'c1', iduser: 'ana' }]) }
  await portal.script({ path: 'synchronize/cashiercontrol', lose: true })
  await expect(post('/synchronize/cashiercontrol', sent)).rejects.toThrow()
  expect(await portal.records('cashiercontrol')).toHaveLength(1)

  await portal.script({ path: '/presale/*', status: 404 })
  await portal.script({ path: '/presale/*', status: 409, message: 'Em uso.' })
  const silent = await get('/presale/list')
  expect([silent.status, await silent.text()]).toEqual([404, ''])
  expect(await answer(get('/presale/list'))).toMatchObject({ message: 'Em uso.', time: expect.any(String) })

  await portal.script({ path: '/status', times: 5, delayMs: 60 })
  const start = performance.now()
  await get('/status')
  expect(performance.now() - start).toBeGreaterThan(55)
  await portal.script()
  expect((await portal.calls('/status')).length).toBe(5)
})

test('lines of a comanda come back with their types, and a stale write is refused', async () => {
  const { presale } = await answer(
    post('/presale/insert', { identificator: '40', presaletype: 'default', status: 'open' }),
  )
  const line = { idproduct: 'coxinha', product_code: '0107', price: 7, quantity: 2, cancelled: false, note: '' }
  const write = {
    idpresale: presale.idpresale,
    lastUpdate: presale.creation,
    data: { products: [line], note: 'mesa 4' },
  }
  const { update } = await answer(post('/presale/update', write))
  expect((await post('/presale/update', write)).status).toBe(501)

  const stored = await answer(get('/presale/product/list', { idpresale: presale.idpresale }))
  expect(stored.productList).toEqual([expect.objectContaining({ ...line, note: null, totalproduct: 14 })])
  await post('/presale/update', { ...write, lastUpdate: update, data: { products: null } })
  expect((await answer(get('/presale/list', { idpresale: presale.idpresale }))).presale).toMatchObject([
    { totalpresale: 0, note: 'mesa 4' },
  ])
})

test('a customer is known by his CPF, with his clubs and his prices; a new one gets an identity', async () => {
  const cpfcnpj = '24815360294'
  expect(await answer(get('/customer/search', { cpfcnpj }))).toMatchObject({ customer: [{ idcustomer: 'joana' }] })
  expect(await answer(get('/customer/fidelity/list', { cpfcnpj }))).toMatchObject({
    participant: true,
    idpricelist: [],
    idfidelity: ['joana'],
    customername: 'Joana Alves',
  })
  expect(await answer(get('/customer/vip', { cpfcnpj }))).toMatchObject({ vip: true, idvipmember: 'joana', limits: [] })

  const stranger = { cpfcnpj: '529.982.247-25', name: 'Ana Souza' }
  expect(await answer(get('/customer/search', { cpfcnpj: stranger.cpfcnpj }))).toMatchObject({ customer: [] })
  const { customer } = await answer(post('/customer/create-or-update', stranger))
  expect(await answer(get('/customer/search', { cpfcnpj: '52998224725' }))).toMatchObject({ customer: [customer] })
})

test('the relay looks companies up here and only notes what would go outside', async () => {
  const company = await answer(fetch(`${portal.url}/relay/${portal.url}/v1/cnpj/44555666000181`))
  expect(company).toMatchObject({ fantasia: 'PADARIA DO SOL', cep: '01.001-000' })
  await portal.script({ path: '/relay/https://clube.example/*', body: { has_balance: true } })
  const club = fetch(`${portal.url}/relay/https://clube.example/saldo?cpf=1`, { method: 'POST', body: '{"valor":2}' })
  expect(await answer(club)).toMatchObject({ has_balance: true })
  expect(await portal.calls('/relay/*')).toMatchObject([{ fields: { cpf: '1', body: { valor: 2 } } }])
  expect((await fetch(`${portal.url}/relay/https://desconhecido.example/`)).status).toBe(502)
})

test('a store that is opened again knows its terminals and their sales', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'portal-'))
  const file = path.join(folder, 'store.json')
  const first = await startPortal({ file })
  const fields = { ...DEMO_REGISTRATION, reference: '1', cashiernumber: 3, serialnumber: 's' }
  const registration = await fetch(`${first.url}/api/device/register`, { method: 'POST', body: stringify(fields) })
  const { iddevice } = await registration.json()
  await first.settings({ printer: { address: 'old', columns: 32 } }, iddevice)
  await first.records('document', [{ iddocument: 'a' }])
  await first.records('presale', [{ idpresale: 'comanda-12', deleted: true }])
  await first.close()

  const second = await startPortal({ file, settings: { printer: { address: 'new' } } })
  const { settings } = await answer(fetch(`${second.url}/api/device/settings?iddevice=${iddevice}`))
  expect(settings.printer).toMatchObject({ address: 'new', columns: 32 })
  expect(await second.records('document')).toEqual([{ iddocument: 'a' }])
  expect((await second.records('presale')).map(({ idpresale }) => idpresale)).not.toContain('comanda-12')
  await second.close()
  rmSync(folder, { recursive: true })
})

test('an unknown terminal is refused; 5 000 ids and deep records arrive whole', async () => {
  expect((await get('/settings', { iddevice: 'estranho' })).status).toBe(403)
  const references = Array.from({ length: 5000 }, (_, index) => `d${index}`)
  await post('/synchronize/documentfiscal', { references, deep: { a: { b: { c: { d: { e: { f: { g: 'h' } } } } } } } })
  const [call] = await portal.calls('/synchronize/documentfiscal')
  expect(call?.fields.references).toHaveLength(5000)
  expect(call?.fields.deep).toEqual({ a: { b: { c: { d: { e: { f: { g: 'h' } } } } } } })
})
