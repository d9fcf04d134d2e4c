/*
 * Runs the validators through one shared table of right and wrong texts, then checks the masks,
 * also on input that is only half typed.
 */
import { expect, test } from 'vitest'
import {
  formatCpfCnpj,
  formatPhone,
  isIpv4Address,
  isValidGtin,
  removeMask,
  validateCnpj,
  validateCpf,
  validateEmail,
} from './identifiers'

/**
 * Worked CPF: 529982247 weighs 295, rest 9, so the first digit is 2; with it the sum is 347, rest
 * 6, so the second is 5. Equal digits are refused before any sum.
 */
const VALIDATIONS = [
  {
    validate: validateCpf,
    valid: ['529.982.247-25', '52998224725', '11144477735'],
    invalid: ['52998224724', '52998224735', '11111111111', '5299822472', '', null],
  },
  {
    validate: validateCnpj,
    valid: ['11.222.333/0001-81', '12.ABC.345/01DE-35', '12abc34501de35'],
    invalid: ['12ABC34501DE36', '12ABC34501DEA5', '00000000000000', '1122233300018', '', null],
  },
  {
    validate: isValidGtin,
    valid: ['2000123012346', '7891000000106', '96385074', '036000291452'],
    invalid: ['2000123012345', '78910000001', 'A891000000106', '', null],
  },
  {
    validate: validateEmail,
    valid: ['ana@loja.com.br', 'Ana.Silva+pdv@loja-1.com', 'ana@[10.0.0.1]'],
    invalid: ['ana@loja', 'ana loja@loja.com', 'ana@@loja.com', '.ana@loja.com', '@loja.com', '', null],
  },
  {
    validate: isIpv4Address,
    valid: ['192.168.0.10', '010.000.000.001', '255.255.255.255'],
    invalid: ['192.168.0', '192.168.0.256', '192.168.0.0001', '192.168.0.1.', 'a.b.c.d', null],
  },
]
for (const { validate, valid, invalid } of VALIDATIONS) {
  test(`${validate.name} tells right from wrong`, () => {
    // Comparing the filtered list with an empty one makes a failure show the very texts that were
    // misjudged.
    expect(valid.filter(text => !validate(text))).toEqual([])
    expect(invalid.filter(text => validate(text))).toEqual([])
  })
}

// Up to 11 characters the CPF mask applies, from the twelfth on the CNPJ mask. A separator appears
// only once a character follows it, hence 123 without a dot.
test.each([
  ['123', '123'],
  ['1234', '123.4'],
  ['52998224725', '529.982.247-25'],
  ['123456789012', '12.345.678/9012'],
  ['12abc34501de35', '12.ABC.345/01DE-35'],
  ['', ''],
])('the CPF or CNPJ %s is shown as "%s"', (typed, shown) => {
  expect(formatCpfCnpj(typed)).toBe(shown)
})

// The eleventh digit moves the hyphen: ten digits are split 4-4, eleven 5-4.
test.each([
  ['1', '(1'],
  ['11', '(11'],
  ['113', '(11) 3'],
  ['1132654321', '(11) 3265-4321'],
  ['11987654321', '(11) 98765-4321'],
])('the telephone %s is shown as "%s"', (typed, shown) => {
  expect(formatPhone(typed)).toBe(shown)
})

test('a mask goes, whatever it is made of', () => {
  expect(removeMask('(11) 9.8765-4321/[A]{B}: 1º 2ª 3°')).toBe('11987654321AB123')
})
