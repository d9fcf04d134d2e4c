// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentRecord } from '@/type/database'
import { buildFiscalAccessKey, reserveFiscalNumber } from './fiscalNumbering'

/**
 * The date is 26 December 2026, as months count from 0. Together with the total it gives the
 * `2612` and the `00004096` in the key expected below.
 */
const document = (iddocument: string, fields: Partial<DocumentRecord> = {}) =>
  ({ iddocument, created: new Date(2026, 11, 26), total_document: 40.96, ...fields }) as DocumentRecord

test('a series gives each number once, whatever settings and deleted documents say', async () => {
  const stored = document('old', { model: '65', document_series: 1, document_number: 57 })
  const otherSeries = document('other', { model: '65', document_series: 2, document_number: 900 })
  const { dispatch, getState } = await openTestSale({ records: { document: [stored, otherSeries] } })
  // The series goes in as text while the stored documents have it as a number; both must land in
  // the same sequence.
  const reserve = async (iddocument: string, next: unknown) =>
    (await dispatch(reserveFiscalNumber({ iddocument }, '65', '1', next))).document_number

  // There is no sequence yet, so the stored 57 decides over the setting of 10. The 900 belongs to
  // another series and does not count.
  expect(await reserve('A', 10)).toBe(58)
  // The document has its number already, so a higher setting changes nothing.
  expect(await reserve('A', 500)).toBe(58)
  await db.document.clear()
  // With the documents gone, only the record of the sequence still knows that 58 was given.
  expect(await reserve('B', 20)).toBe(59)
  expect(await reserve('C', 100)).toBe(100)
  // Which of the two comes first is open, hence a set: they must only get different numbers.
  expect(new Set(await Promise.all([reserve('D', 1), reserve('E', 1)]))).toEqual(new Set([101, 102]))
  expect(getState().HelperSettings.fiscal.nextDocumentNumber65).toBe(103)
})

test('a next number that is none is refused, and so is one beyond the last', async () => {
  const { dispatch } = await openTestSale()
  for (const next of [0, 2.5, 'abc', 1_000_000_000]) {
    await expect(dispatch(reserveFiscalNumber({ iddocument: 'A' }, '65', 1, next))).rejects.toThrow(
      'Próximo número fiscal inválido',
    )
  }
  // The last number itself may still be given. The sequence then stands at 1000000000, which the
  // next document cannot have, however low its setting is.
  await dispatch(reserveFiscalNumber({ iddocument: 'A' }, '65', 1, 999_999_999))
  await expect(dispatch(reserveFiscalNumber({ iddocument: 'B' }, '65', 1, 1))).rejects.toThrow('atingiu o limite')
})

const store = { stateCode: '35', cnpj: '11.222.333/0001-81' }
const settingsOf = (fields = {}) => ({ store: { ...store, ...fields } }) as Parameters<typeof buildFiscalAccessKey>[0]

test('a key tells state, month, store, model, series, number and total', () => {
  expect(buildFiscalAccessKey(settingsOf(), document('A'), '65', 1, 1)).toBe(
    '35261211222333000181650010000000011000040969',
  )
  // The 35 characters before the code are state 2, year and month 4, CNPJ 14, model 2, series 3,
  // number 9 and one more digit.
  const codeOf = (total: number, number: number) =>
    buildFiscalAccessKey(settingsOf(), document('A', { total_document: total }), '65', 1, number).slice(35, 43)
  // 12.34 is 1234 cents, which becomes 1235 only where the number is 1234 as well. Of 123456789
  // cents the first eight digits are kept.
  expect([codeOf(12.34, 1234), codeOf(12.34, 1235), codeOf(1234567.89, 1)]).toEqual([
    '00001235',
    '00001234',
    '12345678',
  ])
  for (const missing of [{ stateCode: null }, { cnpj: null }, { stateCode: 'SP' }]) {
    expect(() => buildFiscalAccessKey(settingsOf(missing), document('A'), '65', 1, 1)).toThrow('chave fiscal válida')
  }
  // The series is checked before anything else, so its message comes even with this CNPJ.
  expect(() => buildFiscalAccessKey(settingsOf({ cnpj: 'sem CNPJ!' }), document('A'), '65', 1000, 1)).toThrow(
    'Série fiscal inválida',
  )
})
