import { expect, onTestFinished, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { markSaleRecordAbandoned } from '@/tef/siTef/fiscalRecords'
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

  // Only the reversal fails; the charge of 40 above has gone through.
  card.next({ operation: 'reverse', message: 'Sem comunicação.' })
  dispatch(cancelPayment(0))
  await expect.poll(() => getState().HelperDialog.dialogs[0]?.text).toContain('R$ 40,00, NSU 000000001')
  // Both halves matter: the payment is gone from the list while the terminal still counts 40,
  // which is why the dialog has to name amount and NSU.
  expect([sale().paymentList, card.charged()]).toEqual([[], 40])
})

test('cash that was paid stays in the sale when the TEF client undoes the card beside it', async () => {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const { dispatch, getState, fill, sale } = await openTestSale({ settings: { tef: card.settings() } })
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' }
  const charge = await startTefTransaction(getState(), dispatch, method, 40)
  const paid = makePayment({ ...charge, type: 'debit-card', value: 40 })
  await fill({ productList: [makeLine({ price: 100 })], paymentList: [paid, makePayment({ value: 60 })] })
  // After a power cut it was out of reach.
  await markSaleRecordAbandoned()

  // Once the card is undone, the cash moves up to index 0. Removing by index alone would then take
  // the 60 that the customer did pay, so the payment has to be recognized by its charge.
  dispatch(cancelPayment(0))
  await expect.poll(() => getSaleCommandsEnd(getState)).toBe(null)
  expect([sale().paymentList.map(({ value }) => value), card.charged()]).toEqual([[60], 0])
})

test('of a card that pays two comandas, the part that is taken back leaves the sale', async () => {
  const { dispatch, getState, fill, sale } = await openTestSale()
  // Both parts carry the same NSU and model, so the charge alone can't tell them apart; value and
  // comanda do.
  const part = makePayment({ tefmodel: 'elgin', card_nsu: '9' })
  const parts = [
    { ...part, idpresale: 'comanda-7', value: 6 },
    { ...part, idpresale: 'comanda-12', value: 19 },
  ]
  await fill({ productList: [makeLine({ price: 29 })], paymentList: parts })
  // Index 1 is the part of 19. Matching on the charge only, without the index first, would find
  // the part of 6.
  dispatch(cancelPayment(1))
  await expect.poll(() => getSaleCommandsEnd(getState)).toBe(null)
  expect(sale().paymentList.map(({ value }) => value)).toEqual([6])
})
