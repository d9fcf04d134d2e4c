/*
 * Checks the Android clients from the outside, through startTefTransaction and
 * cancelTefTransaction, with a stub in place of the native plugins. The stub records each request
 * in `calls`, waits for `hold.until` and then answers the shared ANSWER. The last test changes
 * both `hold` and ANSWER for whatever runs after it, so the test that expects NSU 7 has to come
 * first.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import { createAppStore } from '@/core/store'
import { cancelTefTransaction } from '@/tef/cancelTefTransaction'
import { interruptTefTransaction } from '@/tef/cardWait'
import { startTefTransaction } from '@/tef/startTefTransaction'
import { getUnregisteredCharges } from '@/tef/tefPending'
import { stubDevice } from '../../../../standins/android/stubDevice'

const calls: unknown[][] = []
const hold = { until: Promise.resolve() }
const ANSWER = { card_nsu: '7', extra: '{"numeroCartao":"4123456789011122"}' }

stubDevice({
  createPlugin: (name: string) => {
    const answer = async (request: object) => {
      // Recorded before the wait, so a request can be checked even while its answer hangs.
      calls.push([name, request])
      await hold.until
      return ANSWER
    }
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
  // `extra` is gone, and of the 16 digits in it the first six and the last four remain; the BIN is
  // those first six.
  expect(result).toEqual({ card_nsu: '7', card_number: '412345******1122', card_bin: '412345', tefmodel: 'elgin' })
  const request = { paymentValue: 12.5, paymentType: 'credit-card', paymentInstallments: 2, paymentAcquirer: 'REDE' }
  expect(calls.at(-1)).toEqual(['ElginTEF', request])
})

test('a payment of the open sale is reversed with its own type and amount', async () => {
  // Without total_payment and paymentmethod_type, getReversedValue and getReversedType fall back
  // to `value` and `type`.
  const payment = { tefmodel: 'sitefclover', type: 'debit-card', value: 9, card_nsu: '7', control_code: 'C' }
  await cancelTefTransaction(getState(), dispatch, payment)
  expect(calls.at(-1)).toMatchObject(['SiTefClover', { paymentType: 'debit-card', paymentValue: 9, controlCode: 'C' }])
})

const PIX = { idpaymentmethod: 'p', name: 'Pix', active: 1, type: 'pix', tefmodel: 'elgin' } as const
test.for([
  { name: 'a Pix', type: 'pix', nsu: '', isNoted: true },
  { name: 'the refusal of a card', type: 'debit-card', nsu: '', isNoted: false },
] as const)('a plugin that hangs is given up after a minute; $name that comes later is noted: $isNoted', async late => {
  ANSWER.card_nsu = late.nsu
  // Both cases charge 9, so a note left by the Pix would be found again in the case of the refused
  // card.
  storage.removeItem('quenvar_tef_unregistered')
  let answer = () => {}
  hold.until = new Promise(resolve => {
    answer = resolve
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const charge = startTefTransaction(getState(), dispatch, { ...PIX, type: late.type }, 9)
  // Attached before the clock moves, so the rejection already has a handler when it comes.
  const unanswered = expect(charge).rejects.toThrow('O TEF não respondeu.')
  await vi.advanceTimersByTimeAsync(61_000)
  expect(getState().HelperLoading.text).toBe('O TEF ainda não respondeu')
  dispatch(interruptTefTransaction())
  const button = getState().HelperDialog.dialogs[0]?.buttons.find(({ text }) => text === 'Desistir')
  dispatch(dialogHide())
  button?.onClick?.()
  await unanswered
  expect(getState().HelperLoading.show).toBe(false)
  // Only now does the plugin answer, after the charge has failed, so ANSWER goes to the late
  // handler.
  answer()
  await vi.advanceTimersByTimeAsync(10)
  expect(getUnregisteredCharges().some(({ paymentData }) => paymentData?.paymentValue === 9)).toBe(late.isNoted)
  vi.useRealTimers()
})
