/*
 * Checks that buildPixStaticCode gives the exact text of a Pix code and that normalizePixKey
 * brings each form of key to the form it is sent in. The expected codes are whole literals, so a
 * changed field, length or order fails even where the check digits agree with the new text.
 * Refusals are matched by their message.
 */
import { expect, test } from 'vitest'
import { buildPixStaticCode, normalizePixKey } from './buildPixStaticCode'

const CASES = [
  {
    name: 'a telephone with its country code keeps the plus sign',
    pixKey: '+55 (11) 98765-4321',
    code: '00020126360014BR.GOV.BCB.PIX0114+5511987654321520400005303986540518.905802BR5901N6001C62070503***6304636A',
  },
  {
    name: 'an e-mail is written in lower case',
    pixKey: 'CAIXA@MercadoModelo.com.br',
    code: '00020126480014BR.GOV.BCB.PIX0126caixa@mercadomodelo.com.br520400005303986540518.905802BR5901N6001C62070503***630488C6',
  },
  {
    name: 'a CNPJ loses its punctuation',
    pixKey: '11.222.333/0001-81',
    code: '00020126360014BR.GOV.BCB.PIX011411222333000181520400005303986540518.905802BR5901N6001C62070503***6304E4D3',
  },
  {
    name: 'the check has four digits, whatever it begins with',
    pixKey: 'caixa15@loja.com.br',
    code: '00020126410014BR.GOV.BCB.PIX0119caixa15@loja.com.br520400005303986540518.905802BR5901N6001C62070503***63040DDE',
  },
]
for (const { name, pixKey, code } of CASES) {
  // 18.9 becomes "18.90", five characters long, which is why each code holds 540518.90.
  test(name, () => expect(buildPixStaticCode({ pixKey, amount: 18.9 })).toBe(code))
}

test('an amount typed with a comma counts; none, or letters, is refused in words', () => {
  expect(buildPixStaticCode({ pixKey: 'a@b.c', amount: '12,5' })).toContain('540512.50')
  expect(() => buildPixStaticCode({ pixKey: '', amount: 1 })).toThrow('pixKey é obrigatório')
  // An empty amount has its own message, apart from text that is no number.
  expect(() => buildPixStaticCode({ pixKey: 'a@b.c', amount: '' })).toThrow('amount é obrigatório')
  expect(() => buildPixStaticCode({ pixKey: 'a@b.c', amount: 'dez' })).toThrow('amount inválido')
})

test('a CNPJ with letters loses its punctuation too; a random key keeps its own', () => {
  const randomKey = '123e4567-e89b-12d3-a456-426614174000'
  // The random key has letters and no mask of a CNPJ, so it passes through as typed.
  expect(['12.abc.345/01DE-35', randomKey].map(normalizePixKey)).toEqual(['12ABC34501DE35', randomKey])
})
