import { expect, onTestFinished, test } from 'vitest'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { startTefTransaction } from '@/tef/startTefTransaction'
import type { SettingsPatch } from '@/type/HelperSettings'
import { startCardTerminal } from '../../../../standins/card'
import { cancelPayment } from './cancelPayment'

test('a card that could not be reversed leaves the sale, and the operator hears that it may still be charged', async () => {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const settings = { tef: card.settings('paygo') as SettingsPatch['tef'] }
  const { dispatch, getState, fill, sale } = await openTestSale({ settings })
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' }
  await fill({ productList: [makeLine({ price: 100 })] })
  const charged = await startTefTransaction(getState(), dispatch, method, 40)
  await fill({ paymentList: [makePayment({ ...charged, value: 40 })] })

  card.next({ operation: 'reverse', message: 'Sem comunicação.' })
  dispatch(cancelPayment(0))
  await expect.poll(() => getState().HelperDialog.dialogs[0]?.text).toContain('R$ 40,00, NSU 000000001')
  expect([sale().paymentList, card.charged()]).toEqual([[], 40])
})

test.for([
  { name: "the provider's", method: { mercadopago: 1 }, told: 1 },
  { name: 'one without NSU', method: { tefmodel: 'elgin' }, told: 1 },
  { name: 'one that the operator only noted', method: {}, told: 0 },
] as const)('a Pix that leaves the sale goes back by hand: $name', async ({ method, told }) => {
  const pix = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'pix', ...method } as const
  const { dispatch, getState, fill, sale } = await openTestSale({
    settings: { mercadopago: { active: true } },
    records: { paymentmethod: [pix] },
  })
  const payment = makePayment({ ...pix, value: 40 })
  await fill({ productList: [makeLine({ price: 100 })], paymentList: [payment] })
  dispatch(cancelPayment(0))
  await expect.poll(() => sale().paymentList).toEqual([])
  await sleep(100)
  const notices = getState().HelperDialog.dialogs.filter(({ title }) => title === 'Devolva ao cliente')
  expect(notices).toHaveLength(told)
})
