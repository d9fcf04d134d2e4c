// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { parseSaleKey } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { cancelFiscalDocument } from './cancelFiscalDocument'
import { transmitFiscalDocument } from './transmitFiscalDocument'

/**
 * Carries state 35, year and month 2612, the store's CNPJ, model 65, series 1 and number 1. The
 * terminal has to arrive at this same key by itself in contingency, so SALE, STORE and NUMBERING
 * must keep agreeing with it.
 */
const KEY = '35261211222333000181650010000000011000040969'
/**
 * Months count from 0, so 11 is December.
 */
const SALE = { created: new Date(2026, 11, 26), total_document: 40.96, model: '65' } as DocumentRecord
const STORE = { stateCode: '35', cnpj: '11.222.333/0001-81' }
/**
 * Numbers for one model and text for the other, since settings may hold either; the results are
 * expected as numbers.
 */
const NUMBERING = { documentSeries65: 1, nextDocumentNumber65: 1, documentSeries55: '2', nextDocumentNumber55: '300' }

/**
 * Each entry of `documents` becomes a stored sale named by its position, S0, S1 and so on, with
 * its fields laid over those of SALE.
 */
async function openTerminal(fiscal: SettingsPatch['fiscal'] = {}, documents: Partial<DocumentRecord>[] = [{}]) {
  const { portal, dispatch, getState } = await openTestSale({
    settings: { store: STORE, fiscal: { ...NUMBERING, ...fiscal } },
    records: { document: documents.map((fields, index) => ({ ...SALE, iddocument: `S${index}`, ...fields })) },
  })
  // The state is read at each call, so a later sending sees the counters that an earlier one
  // moved.
  const transmit = (iddocument = 'S0') => transmitFiscalDocument(getState(), dispatch, iddocument)
  return { portal, transmit, dispatch, getState }
}

const ISSUED = { fiscalmodel: 65, documentnumber: '1', documentseries: '1', fiscalkey: KEY, respondedat: '2026-12-26' }
const CONTINGENCY = { contingency: 1, fiscal_status: 'contingency', document_number: 1, sale_key: KEY }
/**
 * An answer came but could not be used. The sale stays in contingency under the terminal's own
 * number and key, and the reason differs from "offline", where no answer came.
 */
const UNUSABLE = { ...CONTINGENCY, fiscal_reason: 'uncertain_timeout', fiscal_error: 'unknown_error' }

// Only the first answer is accepted. In the one with another key's number, documentnumber is 2
// while the key says 1, and that contradiction is treated like a refusal.
test.each([
  {
    name: 'without a protocol is a coupon all the same, its numbers stored as numbers',
    rule: { body: ISSUED },
    result: 'answered',
    data: { model: '65', document_number: 1, document_series: 1, contingency: 0, fiscal_reason: 'portal_timeout' },
  },
  { name: 'without a key', rule: { body: { ...ISSUED, fiscalkey: '' } }, result: 'error', data: UNUSABLE },
  {
    name: 'with the number of another key',
    rule: { body: { ...ISSUED, documentnumber: 2 } },
    result: 'error',
    data: UNUSABLE,
  },
  { name: 'that refuses in words', rule: { status: 422, message: 'Rejeitado.' }, result: 'error', data: UNUSABLE },
  { name: 'that fails', rule: { status: 500 }, result: 'error', data: { ...UNUSABLE, fiscal_error: 'http_error' } },
  {
    name: 'that never comes',
    rule: { drop: true },
    result: 'offline',
    data: { ...CONTINGENCY, fiscal_reason: 'offline', fiscal_error: 'network_error' },
  },
])('an answer $name', async ({ rule, result, data }) => {
  const { portal, transmit } = await openTerminal()
  await portal.script({ path: '/fiscal/transmit', ...rule })
  expect(await transmit()).toMatchObject({ updateData: data, timing: { result, transmit_ms: expect.any(Number) } })
})

test('sales sent side by side get numbers of their own; one sent again after a crash keeps its own', async () => {
  const { portal, transmit, getState } = await openTerminal({}, [{}, {}, {}])
  // Four drops: one for each of the three sales and one for the repeated sending of S1.
  await portal.script({ path: '/fiscal/transmit', drop: true, times: 4 })
  const first = await Promise.all([transmit('S0'), transmit('S1'), transmit('S2')])
  const numbers = first.map(({ updateData }) => updateData.document_number)
  // Compared as sets, because sales sent together may take their numbers in any order.
  expect(new Set(numbers)).toEqual(new Set([1, 2, 3]))
  expect((await transmit('S1')).updateData).toEqual(first[1]?.updateData)
  // Three sales used 1, 2 and 3. A 5 here would mean that the repeated sending had taken a number
  // of its own.
  expect(getState().HelperSettings.fiscal.nextDocumentNumber65).toBe(4)
})

test('an NF-e is numbered by the Portal, and by the terminal only while the Portal is away', async () => {
  const { portal, transmit, getState } = await openTerminal({}, [{ model: '55' }, { model: '55' }])
  const { updateData } = await transmit('S0')
  expect(updateData).toMatchObject({ model: '55', document_series: 2, contingency: 0 })
  // No reservation is left in the terminal's database once the Portal has numbered the document.
  expect(await db.fiscalreservation.count()).toBe(0)
  // The Portal picks the number, so the test derives the next one from the answer. The terminal's
  // counter must follow it, or the sale sent alone below would repeat a number.
  const next = Number(updateData.document_number) + 1
  expect(getState().HelperSettings.fiscal.nextDocumentNumber55).toBe(next)

  await portal.script({ path: '/fiscal/transmit', drop: true })
  const { updateData: alone } = await transmit('S1')
  expect(alone).toMatchObject({ document_number: next, contingency: 1, sale_qrcode: '' })
  expect(parseSaleKey(alone.sale_key)).toEqual({ model: '55', document_series: 2, document_number: next })
})

test('a company gets the NF-e that the screen has announced', async () => {
  // The null model replaces the "65" of SALE, so the document says nothing and the store's setting
  // has to lead to "55".
  const company = { model: null, customer_cpf_cnpj: '11.444.777/0001-61' }
  const { transmit } = await openTerminal({ transmit55WhenCnpj: true }, [company])
  expect((await transmit()).updateData).toMatchObject({ model: '55', contingency: 0 })
})

test('where the store sends its coupons later, only an NF-e is sent at once', async () => {
  const { portal, transmit } = await openTerminal({ transmitSalesInContingency: true }, [{}, { model: '55' }])
  expect(await transmit('S0')).toMatchObject({
    updateData: { ...CONTINGENCY, fiscal_reason: 'forced', fiscal_error: null },
    timing: { result: 'forced', transmit_ms: null },
  })
  // Checked before S1 is sent, as that NF-e does reach the Portal.
  expect(await portal.calls('/fiscal/transmit')).toEqual([])
  expect((await transmit('S1')).timing.result).toBe('answered')
})

// Each row spoils one field of NUMBERING: a missing value and an unusable one have different
// messages. "2,5" fails because a number may consist of digits only.
test.each([
  [{ documentSeries65: null }, 'Série dos documentos modelo 65 (NFC-e) não configurada.'],
  [{ nextDocumentNumber65: '' }, 'Próximo número dos documentos modelo 65 (NFC-e) não configurado.'],
  [{ documentSeries65: '1a' }, 'Série dos documentos modelo 65 (NFC-e) inválida. Informe um número entre 0 e 999.'],
  [{ nextDocumentNumber65: '2,5' }, 'Próximo número fiscal inválido. Informe um número entre 1 e 999999999.'],
])('without the Portal, a terminal set to %j says why it can not sell', async (fiscal, message) => {
  const { portal, transmit } = await openTerminal(fiscal)
  // With the Portal away the terminal has to number the sale itself, which is when these settings
  // are needed.
  await portal.script({ path: '/fiscal/transmit', drop: true })
  await expect(transmit()).rejects.toThrow(message)
})

// A sale that was never transmitted is cancelled without key or protocol. Otherwise the answer
// needs both, and a key alone is an error.
test.each([
  [{ cancellationstatus: 'not_transmitted' }, { key: null, protocol: null }],
  [
    { cancellationkey: KEY, cancellationprotocol: '135' },
    { key: KEY, protocol: '135' },
  ],
  [{ cancellationkey: KEY }, 'Resposta do portal sem os dados fiscais mínimos.'],
])('a cancellation answered %j', async (body, expected) => {
  const { portal } = await openTerminal()
  await portal.script({ path: '/fiscal/cancel', body })
  const cancellation = cancelFiscalDocument('S0')
  // A text in the table is the message of the expected error; an object is the expected result.
  if (typeof expected === 'string') await expect(cancellation).rejects.toThrow(expected)
  else expect(await cancellation).toEqual(expected)
})
