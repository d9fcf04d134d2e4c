import { afterAll, expect, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { cancelTefTransaction } from '@/tef/cancelTefTransaction'
import { startTefTransaction } from '@/tef/startTefTransaction'
import { stubDevice } from '../../../../standins/android/stubDevice'

const calls: unknown[][] = []
const ANSWER = { card_nsu: '7', extra: '{"numeroCartao":"4123456789011122"}' }

stubDevice({
  createPlugin: (name: string) => {
    const answer = async (request: object) => calls.push([name, request]) && ANSWER
    return { startTransaction: answer, cancelTransaction: answer }
  },
})
afterAll(() => void vi.unstubAllGlobals())

const { getState, dispatch } = createAppStore()

test("Elgin's card number comes out of `extra`, and is never kept whole", async () => {
  const method = {
    idpaymentmethod: 'c',
    name: 'Crédito',
    active: 1,
    type: 'credit-card',
    tefmodel: 'elgin',
    acquirer: 'rede',
  } as const
  const result = await startTefTransaction(getState(), dispatch, method, 12.5, 2)
  expect(result).toEqual({ card_nsu: '7', card_number: '412345******1122', card_bin: '412345', tefmodel: 'elgin' })
  const request = { paymentValue: 12.5, paymentType: 'credit-card', paymentInstallments: 2, paymentAcquirer: 'REDE' }
  expect(calls.at(-1)).toEqual(['ElginTEF', request])
})

test('a payment of the open sale is reversed with its own type and amount', async () => {
  const payment = { tefmodel: 'sitefclover', type: 'debit-card', value: 9, card_nsu: '7', control_code: 'C' }
  await cancelTefTransaction(getState(), dispatch, payment)
  expect(calls.at(-1)).toMatchObject(['SiTefClover', { paymentType: 'debit-card', paymentValue: 9, controlCode: 'C' }])
})
