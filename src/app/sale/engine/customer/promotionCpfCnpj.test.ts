/*
 * Plays the promotion club's question through a test sale, from the stop before payment to
 * accepting, declining and asking again. Both tests start from meetClub, and each step relies on
 * the status that the previous dispatch left.
 */
import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import {
  acceptPromotionCpfCnpjOnDocument,
  confirmPromotionCpfCnpj,
  declinePromotionCpfCnpjOnDocument,
  identifyFidelityCustomer,
  reidentifyPromotionCustomer,
} from './promotionCpfCnpj'

/**
 * Passes the CPF check: its weighted sums 200 and 249 leave 2 and 7 modulo 11, which gives the
 * check digits 9 and 4.
 */
const CPF = '24815360294'

/** A sale on its way to payment, where a promotion club asks who buys. */
async function meetClub(settings: SettingsPatch = {}) {
  const club = { scanntech: { active: true, askCustomerCpfCnpj: true }, fidelity: { active: true } }
  // The merge is shallow: a patch with its own scanntech or fidelity replaces that whole group of
  // the club's settings.
  const counter = await openTestSale({ settings: { ...club, ...settings } })
  await counter.fill({ productList: [makeLine()], saleStatus: is.STATUS_WAITING_PRODUCT })
  await counter.dispatch(goToPayment())
  // Checked here so that a sale that missed the club's question fails before the test proper
  // begins.
  expect(counter.sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION)
  return counter
}

test('the club always checks the number, and the document may have it too', async () => {
  // The switch that lets confirmCustomerCpfCnpj skip validation is off, yet '123' must still be
  // refused by the club.
  const { dispatch, sale } = await meetClub({ general: { validadeCustomerCpfCnpj: false } })
  await dispatch(confirmPromotionCpfCnpj('123'))
  expect(sale()).toMatchObject({ interactiveError: 'O CPF informado não é válido', customerCpfCnpjPromotion: null })
  await dispatch(confirmPromotionCpfCnpj(CPF))
  expect(sale().saleStatus).toBe(is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT)
  await dispatch(acceptPromotionCpfCnpjOnDocument())
  // The document's number comes out formatted, the club's stays as typed.
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    customerCpfCnpj: '248.153.602-94',
    customerCpfCnpjPromotion: CPF,
  })
})

test('a customer who joins later is asked again, but not once money was taken', async () => {
  const { dispatch, fill, sale } = await meetClub()
  await dispatch(confirmPromotionCpfCnpj(CPF))
  await dispatch(declinePromotionCpfCnpjOnDocument())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, customerCpfCnpj: null })

  await fill({ paymentList: [makePayment({ value: 5 })] })
  await dispatch(reidentifyPromotionCustomer())
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    interactiveError: 'Cancele os pagamentos lançados para identificar o cliente no clube de promoções.',
  })
  // The fidelity question has the same guard, and the payment must survive the refusal.
  await dispatch(identifyFidelityCustomer())
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    interactiveError: 'Cancele os pagamentos lançados para identificar o cliente (fidelidade ou VIP).',
    paymentList: [{ value: 5 }],
  })

  await fill({ paymentList: [] })
  await dispatch(reidentifyPromotionCustomer())
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION)
})
