import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { markTefPendingReturned } from '@/tef/tefPending'
import { checkTefOnArrival } from './checkTefOnArrival'

const CHARGE = { tefmodel: 'paygo', card_nsu: '000000007', card_authorization_code: '51317' }

const CASES = [
  { name: 'a charge that the returned sale lacks is shown', payments: [{ card_nsu: '000000006' }], isShown: true },
  { name: 'a charge among its payments is not', payments: [CHARGE], isShown: false },
]
test.for(CASES)('after a power cut $name', async ({ payments, isShown }) => {
  const { fill, dispatch, getState } = await openTestSale({ settings: { tef: { model: 'paygo' } } })
  await fill({
    productList: [makeLine({ price: 100 })],
    paymentList: payments.map(payment => makePayment({ ...CHARGE, ...payment, value: 40 })),
  })
  markTefPendingReturned(CHARGE)
  await dispatch(checkTefOnArrival())
  expect(getState().HelperDialog.dialogs.map(({ text }) => text?.includes('NSU: 000000007'))).toEqual(
    isShown ? [true] : [],
  )
})
