/*
 * Checks the rules for a customer's address and state registration: what the input field makes of
 * typing, which registrations are valid, when an address is complete, and when a sale is
 * interstate. The functions are called directly with plain objects, without a store or database.
 */
import { expect, test } from 'vitest'
import {
  hasCompleteCustomerAddress,
  isInterstateOperation,
  isValidStateRegistration,
  normalizeStateRegistration,
} from './customerAddress'

// The previous value tells typing from deleting: `is` is completed to `ISENTO`, while taking one
// letter off `ISENTO` empties the field. A letter after digits is refused, and the previous value
// stays.
test.each([
  ['is', '', 'ISENTO'],
  ['ISENT', 'ISENTO', ''],
  ['p123', 'p12', 'P123'],
  ['12a', '123', '123'],
  ['110.042', '110.04', '110.042'],
  ['', '1', ''],
])('the field of a state registration turns "%s" over "%s" into "%s"', (typed, previous, kept) => {
  expect(normalizeStateRegistration(typed, previous)).toBe(kept)
})

test('a state registration has 2 to 14 digits, or the company is exempt', () => {
  // `00` has two digits and is refused all the same; the long one has 15.
  expect(['isento ', '123', 'P-12.3', '1', '00', '123456789012345', '', null].map(isValidStateRegistration)).toEqual([
    ...[true, true, true],
    ...[false, false, false, false, false],
  ])
})

test('an NF-e needs the whole address, and of a company the state registration', () => {
  // Has no `rgie`, which is enough with a CPF but not with a CNPJ.
  const customer = {
    idcustomer: '1',
    name: 'Ana',
    cep: '01310-100',
    stateabbr: 'SP',
    cityname: 'São Paulo',
    neighborhood: 'Bela Vista',
    address: 'Av. Paulista',
    addressnumber: '1000',
  }
  expect(hasCompleteCustomerAddress(customer, '529.982.247-25')).toBe(true)
  expect(hasCompleteCustomerAddress(customer, '11.222.333/0001-81')).toBe(false)
  expect(hasCompleteCustomerAddress({ ...customer, rgie: '110042' }, '11.222.333/0001-81')).toBe(true)
  expect(hasCompleteCustomerAddress({ ...customer, cep: ' ' }, '529.982.247-25')).toBe(false)
  expect(hasCompleteCustomerAddress(null, '529.982.247-25')).toBe(false)
})

// With `default`, the exempt customer from another state is not interstate; with `delivery`, the
// other state is enough without any registration. The state is compared regardless of case, and a
// missing one counts as not interstate.
test.each([
  [{ state_abbr: 'RJ', rgie: '110042' }, 'default', true],
  [{ state_abbr: 'RJ', rgie: 'ISENTO' }, 'default', false],
  [{ state_abbr: 'RJ' }, 'delivery', true],
  [{ state_abbr: 'sp', rgie: '110042' }, 'delivery', false],
  [{}, 'delivery', false],
])('from SP to %j by %s is interstate: %s', (address, operation_type, expected) => {
  const state = { HelperSettings: { store: { stateAbbreviation: 'SP' } } }
  const document = { customer_address_data: JSON.stringify(address), operation_type }
  expect(isInterstateOperation(state, document)).toBe(expected)
})
