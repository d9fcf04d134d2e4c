import { afterAll, beforeAll, expect, test } from 'vitest'
import { cancelAskPermission } from '@/core/permission/askPermission'
import { dialogHide } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { TefCardResult } from '@/tef/TefCardResult'
import { getTefPending } from '@/tef/tefPending'
import type { PaymentMethodRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { type CardTerminal, startCardTerminal } from '../../../../standins/card'
import { checkCardBrand } from './checkCardBrand'
import { confirmPaymentInstallments } from './confirmPaymentInstallments'
import { confirmPaymentValue } from './confirmPaymentValue'
import { selectPaymentMethod } from './selectPaymentMethod'

let card: CardTerminal
beforeAll(async () => {
  card = await startCardTerminal()
})
afterAll(() => card.close())

const PIX: PaymentMethodRecord = { idpaymentmethod: 'pix', active: 1, name: 'Pix da loja', type: 'pix' }

/** A sale of R$ 400,00 that is about to be paid by card. */
async function openCardSale(tefmodel: string, fields: Partial<PaymentMethodRecord> = {}, settings: SettingsPatch = {}) {
  const credit: PaymentMethodRecord = {
    idpaymentmethod: 'credit',
    active: 1,
    name: 'Crédito',
    type: 'credit-card',
    tefmodel,
    ...fields,
  }
  // Settings given by a test are spread last, so they win over those of the terminal.
  const counter = await openTestSale({
    settings: { ...settings, tef: { ...(card.settings(tefmodel) as SettingsPatch['tef']), ...settings.tef } },
    records: { paymentmethod: [credit, PIX] },
  })
  // The method is already selected with one installment, so charge() can start at the last
  // confirmation; a test only has to fill in the value.
  await counter.fill({
    productList: [makeLine({ price: 400 })],
    paymentMethodList: [credit],
    selectedPaymentMethodIndex: 0,
    paymentInstallments: 1,
  })
  return { ...counter, charge: () => counter.dispatch(confirmPaymentInstallments()) }
}

for (const model of ['sitef', 'paygo']) {
  test(`an approved ${model} charge that the sale can't take is given back`, async () => {
    // Earlier tests may have left charges on the shared terminal, so the totals below are compared
    // with this figure.
    const before = card.charged()
    const { charge, fill, getState, sale } = await openCardSale(model, { allowchange: 1 })
    await fill({ paymentValue: 100 })
    await charge()
    expect(sale().paymentList).toMatchObject([{ value: 100 }])

    // Too much change: R$ 300,00 are due.
    await fill({ paymentValue: 900 })
    // 900 against the 300 due would give 600 in change. The refusal comes only when the payment is
    // added, after the card was approved, so the charge has to be undone.
    await charge()
    const [dialog] = getState().HelperDialog.dialogs
    expect(dialog?.text).toContain('Troco deve ser menor que R$ 200,00')
    // No pending record and no open charge may remain, or a later step could take the refused
    // charge for a valid one.
    expect([getTefPending(), card.held()]).toEqual([null, []])
    expect(sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_METHOD)
    // SiTef undoes all open charges of a sale together: the first card has to be passed again.
    const paidBefore = model === 'sitef' ? 0 : 100
    expect(sale().totalReceived).toBe(paidBefore)
    // With PayGo the first 100 stays charged; with SiTef it goes back together with the 900, and
    // both sale and terminal end where they were before.
    expect(card.charged()).toBe(before + paidBefore)
    expect(dialog?.text?.includes('precisam ser passados de novo')).toBe(model === 'sitef')
  })
}

test('what is paid beside a card in installments is paid at once', async () => {
  const { charge, dispatch, fill, sale } = await openCardSale('paygo', { installments: 6 })
  const cash = { ...PIX, idpaymentmethod: 'cash', type: 'cash' }
  // The three installments are still in the sale when cash is chosen next, and must not pass to
  // the cash payment.
  await fill({ paymentMethodList: [...sale().paymentMethodList, cash], paymentValue: 100, paymentInstallments: 3 })
  await charge()
  await dispatch(selectPaymentMethod(1))
  await fill({ paymentValue: 50 })
  await dispatch(confirmPaymentValue())
  expect(sale().paymentList).toMatchObject([
    { value: 100, installments: 3 },
    { value: 50, installments: 1 },
  ])
})

test.for([
  { name: 'a charge', type: 'credit-card', behaviour: { operation: 'reverse', message: 'Sem comunicação.' } as const },
  { name: 'a Pix without NSU', type: 'pix', behaviour: { result: { card_nsu: '' } } },
])('$name that can be neither recorded nor given back stays marked, and the operator knows', async row => {
  // 900 for a sale of 400 asks for 500 in change, so the sale refuses the payment in both rows.
  // One row then fails at the reversal, the other has no NSU by which to reverse.
  const { charge, fill, getState } = await openCardSale('paygo', { allowchange: 1, type: row.type })
  await fill({ paymentValue: 900 })
  card.next(row.behaviour)
  await charge()
  expect(getState().HelperDialog.dialogs[0]?.title).toBe('Não foi possível desfazer o pagamento')
  // The pending record has to survive here: it is what still tells of money taken without a
  // payment in the sale.
  expect(getTefPending()).toMatchObject({ status: 'returned' })
})

test('a method deleted while its card is charged still takes the payment', async () => {
  const { charge, fill, sale } = await openCardSale('paygo')
  await fill({ paymentValue: 150, paymentList: [makePayment({ value: 50 })] })
  // The table is emptied after the sale was opened, so recording can't depend on reading the
  // method from the database again.
  await db.paymentmethod.clear()
  await charge()
  expect(sale().paymentList).toMatchObject([{ value: 50 }, { idpaymentmethod: 'credit', value: 150 }])
})

test.for([{ surchargepercentage: 5 }, { discountpercentage: 5 }])(
  "the store's Pix in place of a card asks for what is due without the card's terms: %o",
  async terms => {
    const { dispatch, sale } = await openCardSale('paygo', terms, {
      store: { pixKey: 'caixa@mercadomodelo.com.br' },
      tef: { forcePixKeyPayment: true },
      finance: { idpaymentmethodOfflinePix: 'pix' },
    })
    await dispatch(selectPaymentMethod(0))
    await dispatch(confirmPaymentValue())
    // Five per cent would make 420 or 380 of the 400; neither may reach the Pix, because no card
    // is charged.
    expect(sale()).toMatchObject({ totalFinal: 400, paymentValue: 400 })
    // Field 54 with a length of 06 and the value 400.00.
    expect(sale().paymentQrCodeAddress).toContain('5406400.00')
  },
)

// The sale goes back to choosing a method, and the reason appears as its interactive error, so
// that the operator can take another payment at once.
test('a store that takes its own Pix in place of cards, and has no key, hears of that', async () => {
  const { dispatch, sale } = await openCardSale('paygo', {}, { tef: { forcePixKeyPayment: true } })
  await dispatch(selectPaymentMethod(0))
  await dispatch(confirmPaymentValue())
  expect(sale()).toMatchObject({
    saleStatus: STATUS_WAITING_PAYMENT_METHOD,
    interactiveError: 'A chave Pix da loja não está cadastrada. Escolha outra forma de pagamento.',
  })
})

test('a card that the PinPad identified keeps the surcharge that it was charged with', async () => {
  const any: PaymentMethodRecord = { idpaymentmethod: 'any', active: 1, name: 'Cartão', identifybycard: 1 }
  const { dispatch, fill, sale } = await openCardSale('sitef')
  // The generic method stands first and has the surcharge; the credit method behind it, where the
  // payment ends up, has none.
  const paymentMethodList = [{ ...any, tefmodel: 'sitef', surchargepercentage: 5 }, ...sale().paymentMethodList]
  await fill({ paymentMethodList })
  await dispatch(selectPaymentMethod(0))
  dispatch(updateSaleReducer({ paymentValue: 105 }))
  await dispatch(confirmPaymentValue())
  // Of the 105 charged, 5 are the surcharge and 100 pay the goods, so 300 of the 400 remain. Had
  // the terms of the credit method been used, the surcharge would be lost and 295 would remain.
  expect(sale()).toMatchObject({
    paymentList: [{ idpaymentmethod: 'credit', value: 105, change: 0, paymentmethod_surcharge: 5 }],
    totalRemaining: 300,
  })
})

test('a card that its method does not allow holds the sale until somebody decides, also after a release was given up', async () => {
  const { dispatch, getState } = await openCardSale('sitef')
  const method = { ...PIX, type: 'voucher', tefmodel: 'sitef', allowedcardbrands: 'Alelo' }
  // The promise is kept without awaiting it, since it settles only after the dialogs below are
  // answered. VISA does not begin with ALELO, so the brand is a mismatch.
  const decision = dispatch(checkCardBrand(method, { card_institution_name: 'Visa' } as TefCardResult, 100))
  // Waits for a button in the front dialog and presses it. The dialog is hidden before the click,
  // because the click may open the next one, which would otherwise be hidden in its place.
  const press = async (text: string) => {
    const find = () => getState().HelperDialog.dialogs[0]?.buttons.find(button => button.text.includes(text))
    await expect.poll(find).toBeTruthy()
    const button = find()
    dispatch(dialogHide())
    button?.onClick?.()
  }
  // Without a number, nothing can be given back.
  await press('Desfazer pagamento')
  await press('Tentar desfazer de novo')
  const askRelease = async () => {
    await press('Liberar')
    await expect.poll(() => getState().HelperAskPermission.visible).toBe(true)
  }
  // Without the right of his own, the logged user has to ask somebody else, which opens the
  // permission prompt.
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), can_release_card_brand_mismatch: 0 }))
  await askRelease()
  // Giving up the prompt must bring the choice back; otherwise the second askRelease would find no
  // button and the charge would hang undecided.
  dispatch(cancelAskPermission())
  await askRelease()
  getState().HelperAskPermission.success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  expect(await decision).toBe(true)
})
