// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { makeLine } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { buildCashierReport } from './buildCashierReport'
import { readOrderMoney } from './orderMoney'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1, cashierclose: 1 }

test('what was paid on an open comanda is named where it lies, and where it counts', async () => {
  const { portal, open, sale, dispatch, getState } = await openRestaurant({
    settings: { cashier: { active: true, activePortal: true } },
    records: {
      paymentmethod: [CASH as never],
      product: [{ idproduct: 'rice', active: 1, name: 'Arroz', price: 10, unit: 'UN' }],
    },
  })
  await portal.records('presale', [{ idpresale: 'comanda-12', products: [makeLine({ price: 246.9 })] }])
  const openShift = async (idcashiercontrol: string) => {
    await db.cashiercontrol.toCollection().modify({ closed: new Date() })
    await db.table('cashiercontrol').add({ idcashiercontrol, opened: new Date(), created: new Date(), iduser: 'ana' })
  }
  const pay = async (paymentValue: number) => {
    await open('12')
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  const kept = { name: 'Comanda 12', idpaymentmethod: 'cash' }

  await openShift('morning')
  await pay(60)
  await dispatch(putPreSaleAway())
  await pay(40)
  await dispatch(putPreSaleAway())
  expect(await readOrderMoney('morning')).toEqual([{ ...kept, amount: 100, isInDrawer: true }])

  await openShift('evening')
  await pay(10)
  dispatch(cancelPayment(sale().paymentList.length - 1))
  await expect.poll(() => sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
  await dispatch(putPreSaleAway())
  expect(await readOrderMoney('evening')).toEqual([])

  await pay(146.9)
  await expect.poll(() => db.document.count()).toBe(1)
  await expect.poll(() => readOrderMoney('evening')).toEqual([{ ...kept, amount: 100, isInDrawer: false }])
  expect(await readOrderMoney('morning')).toEqual([{ ...kept, amount: 100, isInDrawer: true }])
  const report = async (shift: string) => (await buildCashierReport(getState(), shift, { reportText: true })).join('')
  expect(await report('morning')).toMatch(/Na gaveta, fora do total:\s+Comanda 12: +R\$ 100,00/)
  expect(await report('evening')).toMatch(/No total, recebido em outro caixa:\s+Comanda 12: +R\$ 100,00/)
})
