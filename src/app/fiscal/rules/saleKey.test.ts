/*
 * Tests the access key and the rules for returns that rest on it. The first tests read a key,
 * compare it with its document and try the limits of series and number. The later ones turn a
 * sale's CFOP into that of its return and decide whether the return issues an NF-e, for which the
 * sale needs a valid key.
 */
import { expect, test } from 'vitest'
import { getReturnCfop, shouldIssueNfeOnSaleReturn } from './returnNfe'
import {
  isSaleKeyConsistent,
  isValidDocumentNumber,
  isValidDocumentSeries,
  isValidSaleKey,
  parseSaleKey,
} from './saleKey'

/**
 * Counted from 0, the model stands at 20 (65), the series at 22 (007) and the number at 25
 * (000000123).
 */
const COUPON_KEY = '35260311222333000181650070000001239000012342'
const NFE_KEY = '35260311222333000181550010000045671876543210'

// The second key has spaces around it and small letters, so it passes only because it is trimmed
// and put in capitals before the check digit is computed.
test.each([
  [COUPON_KEY, { model: '65', document_series: 7, document_number: 123 }],
  [' 35260312abc34501de35650070000001239000012343 ', { model: '65', document_series: 7, document_number: 123 }],
  [NFE_KEY, { model: '55', document_series: 1, document_number: 4567 }],
])('the key %s tells its document, and no other last digit does', (key, parts) => {
  expect(parseSaleKey(key)).toEqual(parts)
  // The nine keys that differ from the valid one in the last digit alone.
  const others = [...'0123456789'].map(digit => key.trim().slice(0, -1) + digit).filter(other => other !== key.trim())
  expect(others.filter(isValidSaleKey)).toEqual([])
})

test('a document that is not that of its key is found out', () => {
  const document = { model: '65', document_series: '7', document_number: '123', sale_key: COUPON_KEY }
  // The unchanged document agrees although its series and number are text, as they are compared as
  // numbers. Each later entry spoils one field.
  const changes = [
    {},
    { model: '55' },
    { document_series: 8 },
    { document_number: 124 },
    { sale_key: null },
    { document_number: null },
  ]
  expect(changes.map(change => isSaleKeyConsistent({ ...document, ...change }))).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ])
})

// Zero is a valid series but not a valid number.
test('series and numbers have their limits', () => {
  expect(['0', 999, ' 7 ', '1000', '-1', '1a', '', null].map(isValidDocumentSeries)).toEqual([
    ...[true, true, true],
    ...[false, false, false, false, false],
  ])
  expect([1, '999999999', 0, '1234567890', '', null].map(isValidDocumentNumber)).toEqual([
    ...[true, true],
    ...[false, false, false, false],
  ])
})

// A sale's last three digits are mapped, with 202 for those not in the table: 5405 gives 1411,
// 5102 gives 1202. An entry such as 2102 keeps its digits and changes only the first, which
// follows the interstate flag.
test.each([
  ['5102', false, '1202'],
  ['6102', true, '2202'],
  ['5405', false, '1411'],
  ['5.101', false, '1.201'],
  ['5.102', false, '1.202'],
  ['2102', false, '1102'],
  ['3102', false, '3102'],
  ['51021', false, '51021'],
  ['abc', false, 'abc'],
  [null, false, null],
])('what was sold as %s (interstate: %s) comes back as %s', (cfop, interstate, returned) => {
  expect(getReturnCfop(cfop, interstate)).toBe(returned)
})

test('a return issues an NF-e for an authorized sale only, when the store or the operator wants it', () => {
  const sale = { status: 'active', model: '65', sale_key: COUPON_KEY, fiscal_status: 'authorized' } as const
  const issues = (mode: 'always' | 'ask' | 'disabled', change = {}, requested = false) =>
    shouldIssueNfeOnSaleReturn({ ...sale, ...change }, { fiscal: { nfeOnSaleReturnMode: mode } }, requested)
  expect([issues('always'), issues('ask', {}, true)]).toEqual([true, true])
  expect([issues('disabled', {}, true), issues('ask'), issues('always', { fiscal_status: 'pending' })]).toEqual([
    false,
    false,
    false,
  ])
  expect(issues('always', { cancelled: new Date() })).toBe(false)
  // A protocol alone proves acceptance, even with no status.
  expect(issues('always', { fiscal_status: null, sale_protocol: '135' })).toBe(true)
})
