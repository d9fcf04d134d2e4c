/*
 * Runs the method lookup over one fixed list of payment methods and compares the ids that remain
 * for different card results.
 */
import { expect, test } from 'vitest'
import type { PaymentMethodRecord } from '@/type/database'
import { resolvePaymentMethodByCardModality } from './resolvePaymentMethodByCardModality'

const method = (idpaymentmethod: string, type: string, name = idpaymentmethod): PaymentMethodRecord => ({
  idpaymentmethod,
  active: 1,
  name,
  type,
  tefmodel: 'sitef',
})
/**
 * This is the method that identifies the card, so it must not turn up among its own results.
 */
const card = { ...method('card', 'credit-card'), identifybycard: 1 }
const meal = method('meal', 'voucher', 'Vale Refeição')
const food = method('food', 'voucher', 'Vale Alimentação')
/**
 * Belongs to another TEF model than `card`, so no case may find it, not even the one with an
 * unknown modality.
 */
const other = { ...method('other', 'debit-card'), tefmodel: 'paygo' }
const methods = [card, method('debit', 'debit-card'), method('credit', 'credit-card'), meal, food, other]

const CASES = [
  { name: 'a debit card has one method', result: { card_modality: '01' }, found: ['debit'] },
  {
    name: 'a meal card is told by its acquirer',
    result: { card_modality: '03', card_acquirer: 'RESTAURANTE' },
    found: ['meal'],
  },
  { name: 'an unnamed voucher leaves the choice', result: { card_modality: '03' }, found: ['meal', 'food'] },
  {
    name: 'an unknown modality leaves every card method',
    result: { card_modality: '04' },
    found: ['debit', 'credit', 'meal', 'food'],
  },
]
for (const { name, result, found } of CASES) {
  test(name, () => {
    const resolution = resolvePaymentMethodByCardModality(methods, card, result)
    // Brings the three outcomes into one list: a resolved method alone, the candidates of an
    // ambiguous one, or nothing.
    const candidates =
      resolution.status === 'resolved'
        ? [resolution.paymentMethod]
        : resolution.status === 'ambiguous'
          ? resolution.candidates
          : []
    // The order counts too: candidates keep the order of `methods`.
    expect(candidates.map(({ idpaymentmethod }) => idpaymentmethod)).toEqual(found)
  })
}
