// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openCheckout } from '@/sale/screen/checkoutFixture'
import { SALEMODEL_CATEGORIZED, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'

// The finance settings name a method that is not there, so the payment is recorded under the one
// that was chosen, credit.
test("a customer's Pix to the store is recorded though its method was deleted", async () => {
  const { operate, sale } = await openCheckout({
    store: { pixKey: 'caixa@mercadomodelo.com.br' },
    tef: { model: 'paygo', forcePixKeyPayment: true },
    finance: { idpaymentmethodOfflinePix: 'deleted' },
  })
  // With forcePixKeyPayment and a key of the store, confirming the amount on credit shows the
  // store's code; the button then stands for the word of the operator that the money has come.
  await operate('101 Enter F1 #credit Enter !Pagamento_realizado')
  expect(sale().productList).toEqual([])
  expect(await db.documentpayment.toArray()).toMatchObject([{ idpaymentmethod: 'credit' }])
})

test("one Enter too many on the amount does not pay the store's code before anybody has seen it", async () => {
  const { operate, rest, sale } = await openCheckout({
    store: { pixKey: 'caixa@mercadomodelo.com.br' },
    tef: { model: 'paygo', forcePixKeyPayment: true },
  })
  // The last Enter comes right behind the one that opened the code and must not count as its
  // confirmation.
  await operate('101 Enter F1 #credit Enter Enter')
  expect(sale()).toMatchObject({ saleStatus: STATUS_WAITING_QRCODE_PAYMENT, paymentList: [] })
  // Once the code has stood for a while, the same key does confirm it.
  await rest()
  await operate('Enter')
  expect(await db.documentpayment.count()).toBe(1)
})

test('on the touch screen a code that failed leads back to the ways to pay', async () => {
  const { operate, sale } = await openCheckout({
    general: { saleModel: SALEMODEL_CATEGORIZED },
    mercadopago: { active: true, accessToken: null },
  })
  // Without an access token no code can be had; the button closes the message.
  await operate('101 Enter F1 #pix Enter !Ok')
  expect(sale()).toMatchObject({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, paymentList: [] })
})
