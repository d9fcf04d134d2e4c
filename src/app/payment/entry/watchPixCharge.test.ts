/*
 * Follows Pix codes from their creation until they are recorded in the sale, cancelled or told to
 * the operator. Most tests start a watch without awaiting it, change the sale, the payment or the
 * network meanwhile, and then await its end. Results are read from the sale, the portal's
 * pixpayment records, the list of open codes and the queued dialogs. A watch sleeps before its
 * first question, so the interval given to it decides what has already happened by then.
 */
import { expect, test } from 'vitest'
import { startRecord } from '@/core/shell'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { replaceSale, updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { createPixCharge } from '@/tef/pix/pixCharge'
import type { PaymentMethodRecord } from '@/type/database'
import {
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_TRADITIONAL,
  STATUS_WAITING_PAYMENT_VALUE,
  STATUS_WAITING_QRCODE_PAYMENT,
} from '@/type/sale'
import { DEMO_PIX_TOKEN } from '../../../../standins/portal/outside/pixProvider'
import { confirmPaymentValue } from './confirmPaymentValue'
import { readOpenPixCharges } from './openPixCharges'
import { selectPaymentMethod } from './selectPaymentMethod'
import { closeLeftPixCharges, watchPixCharge } from './watchPixCharge'

const PIX: PaymentMethodRecord = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'pix' }

/**
 * The default stands in only for undefined: openStore(null) really opens a store without a token.
 */
async function openStore(accessToken: string | null = DEMO_PIX_TOKEN) {
  const counter = await openTestSale({
    settings: { mercadopago: { active: true, accessToken } },
    records: { paymentmethod: [PIX] },
  })
  // startRecord is shared by the whole module, so each new store points it at its own portal. The
  // provider is reached through that portal's relay, which is why the tests script paths under
  // /relay/.
  Object.assign(startRecord, { relayAddress: `${counter.portal.url}/relay`, pixProviderAddress: 'https://pix.example' })
  return counter
}

/** R$ 40,00 of R$ 100,00 are on screen, and the customer pays them. */
async function openPix() {
  const counter = await openStore()
  const { id, qrcode } = await createPixCharge(counter.getState(), '40,00')
  // The line costs 100 and the code asks for 40, so recording the remaining total in place of the
  // code's amount would be noticed.
  await counter.fill({
    productList: [makeLine({ price: 100 })],
    paymentMethodList: [PIX],
    selectedPaymentMethodIndex: 0,
  })
  await counter.fill({
    saleStatus: STATUS_WAITING_QRCODE_PAYMENT,
    paymentValue: 40,
    paymentQrCodeId: id,
    paymentQrCodeContent: qrcode,
  })
  return {
    ...counter,
    // Only the portal's record changes here; the watch learns of the payment at its next question.
    pay: () => counter.portal.records('pixpayment', [{ idpixpayment: id, status: 'approved' }]),
    readCharges: async () => (await counter.portal.records('pixpayment')).map(({ status }) => status),
  }
}

test('a Pix counts once with its own amount', async () => {
  const { dispatch, sale, pay } = await openPix()
  // The first call marks the id as watched before it waits for anything, so the second returns at
  // once and only one watch records the 40.
  const watches = [dispatch(watchPixCharge(20)), dispatch(watchPixCharge(20))]
  await pay()
  await Promise.all(watches)
  expect(sale().paymentList).toMatchObject([{ idpaymentmethod: 'pix', value: 40 }])
})

test.for([
  { name: 'withdraws', mercadopago: { active: false, accessToken: null } },
  { name: 'changes', mercadopago: { active: true, accessToken: 'of another account' } },
])('a Pix counts though the store $name its account while the code is shown', async ({ mercadopago }) => {
  const { dispatch, sale, pay } = await openPix()
  // Has to start before the settings are saved: the watch keeps the state of its start and goes on
  // asking with that account.
  const watch = dispatch(watchPixCharge(20))
  await dispatch(saveSettings({ mercadopago }))
  await pay()
  await watch
  expect(sale().paymentList).toMatchObject([{ idpaymentmethod: 'pix', value: 40 }])
})

test.for([
  { name: 'whose operator goes back', leave: () => backToPaymentMethods(), charges: ['cancelled'], told: 0 },
  { name: 'whose sale is given up', leave: () => resetSaleState(), charges: ['cancelled'], told: 0 },
  { name: 'paid as it goes', leave: () => backToPaymentMethods(), isPaid: true, charges: ['approved'], told: 1 },
])('a code that leaves the screen can be paid no more: one $name', async ({ leave, isPaid, charges, told }) => {
  const { dispatch, getState, sale, pay, readCharges } = await openPix()
  // The 100 ms leave room to go back and to pay before the first question. The watch then finds
  // the code off screen, tries to cancel it and asks its status; one that was already approved
  // stays so and costs a dialog.
  const watch = dispatch(watchPixCharge(100))
  await dispatch(leave())
  if (isPaid) await pay()
  await watch
  expect([await readCharges(), getState().HelperDialog.dialogs.length]).toEqual([charges, told])
  expect([sale().paymentList, readOpenPixCharges()]).toEqual([[], []])
})

test.for([
  { name: 'that was given up can be paid no more', isGivenUp: true, charges: ['cancelled'], told: 0 },
  {
    name: 'that was given up and paid all the same is told',
    isGivenUp: true,
    isPaid: true,
    charges: ['approved'],
    told: 1,
  },
  { name: 'that is still on screen can be paid', charges: ['pending'], told: 0 },
])('after a restart a code $name', async ({ isGivenUp, isPaid, charges, told }) => {
  const { dispatch, getState, pay, readCharges } = await openPix()
  // Its next question comes after the restart.
  const watch = dispatch(watchPixCharge(1_000))
  if (isGivenUp) await dispatch(backToPaymentMethods())
  if (isPaid) await pay()
  // Takes the place of the restart. A code that the saved sale still shows is skipped and stays
  // pending; any other is followed at 20 ms, while the old watch still sleeps out its 1,000 ms.
  await dispatch(closeLeftPixCharges(20))
  expect([await readCharges(), getState().HelperDialog.dialogs.length]).toEqual([charges, told])
  // Lets the old watch end in the case that is still pending, since a code off screen is cancelled
  // at the next question. Done before the check above, it would turn that pending into cancelled.
  await dispatch(resetSaleState())
  await watch
})

test.for([
  { name: 'is told once it is back', isPaid: true, charges: ['approved'], told: 1 },
  { name: 'is cancelled once it is back', charges: ['cancelled'], told: 0 },
  { name: 'is cancelled once it is back, also after a restart', isRestarted: true, charges: ['cancelled'], told: 0 },
])('a code given up while the network was gone $name', async ({ isPaid, isRestarted, charges, told }) => {
  const { dispatch, getState, portal, pay, readCharges } = await openPix()
  await portal.script({ path: '/relay/*', times: Number.POSITIVE_INFINITY, drop: true })
  // In the restart case this watch sleeps for 60 s, so the work is left to closeLeftPixCharges,
  // and only that one is awaited below.
  const watch = dispatch(watchPixCharge(isRestarted ? 60_000 : 5))
  await dispatch(backToPaymentMethods())
  await dispatch(resetSaleState())
  const restart = isRestarted && dispatch(closeLeftPixCharges(5))
  // At 5 ms a round, several questions fail in this time. A failed one counts as pending, so the
  // code has to stay on the open list until the network is back.
  await sleep(100)
  if (isPaid) await pay()
  await portal.script()
  await (restart || watch)
  expect([await readCharges(), getState().HelperDialog.dialogs.length]).toEqual([charges, told])
})

test('no moment of a paid code is left to a power cut: it is on screen, to be asked about again, or in the sale', async () => {
  const { dispatch, sale, pay, subscribe } = await openPix()
  // The sale now costs exactly the 40 of the code, so this payment covers all of it.
  await dispatch(replaceSale({ productList: [makeLine({ price: 40 })] }))
  const watch = dispatch(watchPixCharge(20))
  const moments = new Set<string>()
  const look = () => {
    const { paymentQrCodeId, paymentList, idDocument } = sale()
    if (idDocument) return
    const places = [paymentQrCodeId && 'on screen', paymentList.length > 0 && 'in the sale']
    // A moment with the code in none of the three places is kept as an empty string, and one with
    // the payment recorded but the code still open as "in the sale, open". The exact list expected
    // below rejects both.
    moments.add([...places, readOpenPixCharges().length > 0 && 'open'].filter(Boolean).join(', '))
  }
  // What is written in one turn reaches the disk together.
  subscribe(() => queueMicrotask(look))
  await pay()
  await watch
  expect([...moments]).toEqual(['in the sale'])
})

test.for([
  [SALEMODEL_TRADITIONAL, 'Confira na conta da loja'],
  [SALEMODEL_SELFCHECKOUT, 'Chame um atendente'],
] as const)('a Pix that the sale can no longer take is told to who reads it: %s', async ([saleModel, advice]) => {
  const { dispatch, sale, getState, pay } = await openPix()
  await dispatch(saveSettings({ general: { saleModel } }))
  // Reset and payment fit into the 500 ms before the first question, so the watch meets an
  // approved code that no sale shows.
  const watch = dispatch(watchPixCharge(500))
  await dispatch(resetSaleState())
  await pay()
  await watch
  expect(sale().paymentList).toEqual([])
  expect(getState().HelperDialog.dialogs[0]?.text).toContain(advice)
})

test('after a code that failed, the next one is for the amount that the prompt shows', async () => {
  const method = { ...PIX, mercadopago: 1 }
  const { dispatch, fill, sale, portal } = await openStore()
  await fill({ productList: [makeLine({ price: 100 })], paymentMethodList: [method], interactiveIsActive: true })
  await dispatch(selectPaymentMethod(0))
  // Choosing the method proposes the whole 100; the 45 put in its place goes with the charge that
  // fails.
  dispatch(updateSaleReducer({ paymentValue: 45 }))
  await portal.script({ path: '/relay/*', drop: true })
  await dispatch(confirmPaymentValue())
  expect(sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_VALUE)
  // The amount is not set again, so the charge is for what the failure left in the sale: 100, not
  // 45.
  await dispatch(confirmPaymentValue())
  expect(await portal.records('pixpayment')).toMatchObject([{ transaction_amount: 100 }])
})

/**
 * Entries with an answer have no token, so openStore falls back to the working one and the failure
 * comes from the scripted reply alone.
 */
const FAILURES = [
  { token: null, message: 'não cadastrado para esta loja' },
  { token: 'vencido', message: 'inválido ou vencido' },
  {
    answer: { status: 400, message: 'Collector user without key enabled for QR render' },
    message: 'não tem chave Pix',
  },
  { answer: { body: { id: 1 } }, message: 'QR-Code não encontrado' },
  { answer: { drop: true }, message: 'socket hang up' },
]
test.for(FAILURES)('a charge fails with $message', async ({ token, answer, message }) => {
  const { portal, getState } = await openStore(token)
  if (answer) await portal.script({ path: '/relay/https://pix.example/*', ...answer })
  await expect(createPixCharge(getState(), 5)).rejects.toThrow(message)
})
