import { afterAll, beforeAll, expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import type { PaymentMethodRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { type CardTerminal, startCardTerminal } from '../../../standins/card'
import { cancelTefTransaction, finalizeTefTransaction } from './heldTransactions'
import { finalizeSiTefPendingTransactions } from './pendingTransactions'
import { startTefTransaction } from './startTefTransaction'
import { getTefPending } from './tefPending'

let card: CardTerminal
beforeAll(async () => {
  card = await startCardTerminal()
})
afterAll(() => card.close())

const credit: PaymentMethodRecord = { idpaymentmethod: 'credito', active: 1, name: 'Crédito', type: 'credit-card' }

/** A terminal whose card client is of this model, and how it charges. */
function openTerminal(model: string, withCard = true) {
  const store = createAppStore()
  const tef = withCard ? card.settings(model) : { model }
  const { HelperSettings: settings } = store.getState()
  store.dispatch({ type: 'HELPER_SETTINGS', data: { ...settings, tef: { ...settings.tef, ...tef } } })
  const charge = (value: number) => startTefTransaction(store.getState(), store.dispatch, credit, value, 2)
  return { ...store, charge }
}

test('an approved charge is complete and leaves its marker; its reversal gives the money back', async () => {
  const { charge, getState, dispatch } = openTerminal('paygo')
  const before = card.charged()
  const result = await charge(40)
  expect(result).toMatchObject({
    tefmodel: 'paygo',
    card_bin: '412345',
    card_installments: 2,
    card_nsu: expect.any(String),
  })
  expect(getTefPending()).toMatchObject({ status: 'returned', result: { card_nsu: result.card_nsu } })
  expect(card.charged()).toBe(before + 40)

  const payment = { ...result, name: 'Crédito', value: 40 } as SalePayment
  card.next({ operation: 'reverse', message: 'Estorno recusado pela rede.' })
  await expect(cancelTefTransaction(getState(), dispatch, payment)).rejects.toThrow('Estorno recusado pela rede.')
  await cancelTefTransaction(getState(), dispatch, payment)
  expect(card.charged()).toBe(before)
})

test('a SiTef charge waits for the sale: confirmed, undone, or settled at the next start', async () => {
  const { charge, getState, dispatch } = openTerminal('sitef')
  const before = card.charged()
  await charge(10)
  expect(card.charged()).toBe(before)
  await finalizeTefTransaction(getState(), dispatch, true)
  expect(card.charged()).toBe(before + 10)

  await charge(20)
  await finalizeTefTransaction(getState(), dispatch, false)
  const kept = await charge(5)
  await charge(7)
  const undone = await dispatch(finalizeSiTefPendingTransactions(held => held.card_nsu === kept.card_nsu))
  expect([undone, card.held(), card.charged()]).toEqual([1, [], before + 15])
})

test('a refusal keeps its code, forgets the marker and lets the next charge in; a second one at once is refused', async () => {
  const { charge } = openTerminal('sitef')
  card.next({ code: 'PIX_TRANSACTION_CANCELLED', message: 'Pix cancelado pelo operador.' })
  await expect(charge(3)).rejects.toMatchObject({ code: 'PIX_TRANSACTION_CANCELLED' })
  expect(getTefPending()).toBeNull()

  card.next({ delayMs: 50 })
  const [first, second] = await Promise.allSettled([charge(3), charge(3)])
  expect([first.status, second.status]).toEqual(['fulfilled', 'rejected'])
})

test('without a card client nothing is charged', async () => {
  const { charge } = openTerminal('sitef', false)
  await expect(charge(3)).rejects.toThrow('Não é possível iniciar uma transação com o modelo de TEF configurado.')
  expect(getTefPending()).toBeNull()
})
