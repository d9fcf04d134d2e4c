// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openCheckout } from '@/sale/screen/checkoutFixture'

test("a customer's Pix to the store is recorded though its method was deleted", async () => {
  const { operate, sale } = await openCheckout({
    store: { pixKey: 'caixa@mercadomodelo.com.br' },
    tef: { model: 'paygo', forcePixKeyPayment: true },
    finance: { idpaymentmethodOfflinePix: 'deleted' },
  })
  await operate('101 Enter F1 #credit Enter !Pagamento_realizado')
  expect(sale().productList).toEqual([])
  expect(await db.documentpayment.toArray()).toMatchObject([{ idpaymentmethod: 'credit' }])
})
