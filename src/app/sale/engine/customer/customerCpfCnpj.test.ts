/*
 * Checks the question for the customer's CPF or CNPJ by dispatching the real actions on a test
 * sale and matching the state they leave. Two tables cover the plain answers and the choice of
 * fiscal note; the longer tests after them walk through several steps, where each step starts from
 * the state the last one left. Matching is partial, so an expectation names just the fields that
 * its case is about.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { leaveCustomerRegistration } from '@/payment/customer/leaveCustomerRegistration'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { getHotkeyLabel } from '@/sale/input/hotkeyLabels'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { startCardTerminal } from '../../../../../standins/card'
import { confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from './customerCpfCnpj'
import { toggleNfeRequest } from './toggleNfeRequest'

/**
 * The last two digits are check digits: the weighted sums 295 and 347, times ten and modulo 11,
 * give 2 and 5. The wrong numbers in the table below differ from the valid ones in the last digit
 * alone, so length cannot be what gets them refused.
 */
const CPF = '52998224725'
const JOANA = '24815360294'
const CNPJ = '45997418000153'
const ASKED = { saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ } as const
/**
 * `nextSaleStatus` is what sends a finished question on to the payment; without it the answers
 * below lead back to the products.
 */
const ASKED_BEFORE_PAYMENT = { ...ASKED, nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD } as const

/** One line in the sale, and the question for its customer open. */
async function askCustomer(settings?: SettingsPatch, question: Partial<SceneSaleState> = ASKED) {
  const counter = await openTestSale({ settings })
  await counter.fill({ productList: [makeLine()] })
  await counter.fill(question)
  // A function, so that each call reads the dialog that is open at that moment, not the one from
  // the start.
  const dialog = () => counter.getState().HelperDialog.dialogs[0]
  return { ...counter, dialog }
}

/**
 * A row without `question` starts from `ASKED`, and one without `general` keeps the default
 * settings.
 */
const CONFIRMED = [
  {
    name: 'a CPF is masked and the sale goes back to its products',
    text: CPF,
    expected: { customerCpfCnpj: '529.982.247-25', saleStatus: is.STATUS_WAITING_PRODUCT },
  },
  {
    name: 'a quantity typed before it is cleared',
    text: CPF,
    question: { ...ASKED, productQuantity: 3 },
    expected: { productQuantity: null },
  },
  {
    name: 'a wrong CPF stays on the question',
    text: '52998224724',
    question: { ...ASKED, interactiveHumanIn: '52998224724' },
    // The next digits begin another one.
    expected: {
      customerCpfCnpj: null,
      ...ASKED,
      interactiveHumanIn: '',
      interactiveError: 'O CPF informado não é válido',
    },
  },
  {
    name: 'a wrong CNPJ is called one',
    text: '45997418000154',
    expected: { customerCpfCnpj: null, interactiveError: 'O CNPJ informado não é válido' },
  },
  {
    name: 'nothing typed is no CPF',
    text: '',
    expected: { ...ASKED, interactiveError: 'O CPF informado não é válido' },
  },
  {
    name: 'without the check the sale goes on without a customer, and without the NF-e that needs one',
    text: '',
    general: { validadeCustomerCpfCnpj: false },
    question: { ...ASKED_BEFORE_PAYMENT, saleNoteModel: '55' },
    expected: { customerCpfCnpj: null, saleNoteModel: null, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
  },
  {
    name: 'where the shop insists on a customer it says so',
    text: '',
    general: { forceCustomerCpfCnpjOnSale: true },
    expected: { ...ASKED, interactiveError: 'CPF do cliente obrigatório para finalizar a venda.' },
  },
  {
    name: 'asked before the payment, it leads there',
    text: CPF,
    question: ASKED_BEFORE_PAYMENT,
    expected: { saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
  },
  {
    name: 'after a look at a price the question still ends',
    text: CPF,
    question: { ...ASKED, lastSaleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ },
    expected: { customerCpfCnpj: '529.982.247-25', saleStatus: is.STATUS_WAITING_PRODUCT },
  },
] satisfies {
  name: string
  text: string
  general?: SettingsPatch['general']
  question?: Partial<SceneSaleState>
  expected: Partial<SceneSaleState>
}[]

for (const { name, text, general, question, expected } of CONFIRMED) {
  test(name, async () => {
    // An undefined `question` lets the default parameter of `askCustomer` step in.
    const { dispatch, sale } = await askCustomer({ general }, question)
    await dispatch(confirmCustomerCpfCnpj(text))
    expect(sale()).toMatchObject(expected)
  })
}

// Counterpart to the row where the shop insists on a customer: there the sale has a line and the
// empty answer is an error, here it has none and the question simply closes.
test('an empty answer in an empty sale goes back, also where a customer will be needed', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { general: { forceCustomerCpfCnpjOnSale: true } } })
  await fill(ASKED)
  await dispatch(confirmCustomerCpfCnpj(''))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, interactiveError: '' })
})

test('an impatient second Enter does not take the customer out again', async () => {
  const { dispatch, sale } = await askCustomer({ general: { validadeCustomerCpfCnpj: false } }, ASKED_BEFORE_PAYMENT)
  // Both are dispatched before either is awaited. With the check off an empty answer is accepted
  // as no customer, so the second one would wipe the CPF if it were still taken as an answer to
  // the question.
  await Promise.all([dispatch(confirmCustomerCpfCnpj(CPF)), dispatch(confirmCustomerCpfCnpj(''))])
  expect(sale().customerCpfCnpj).toBe('529.982.247-25')
})

/**
 * `choice` is the position of the button in the dialog: 0 takes the coupon, 1 the NF-e. Only the
 * second leads to the customer's record before the payment.
 */
const MODELS = [
  { name: 'a company may take the coupon', text: CNPJ, choice: 0, kind: 'CNPJ', expected: { customerCnpjModel: '65' } },
  {
    name: 'a person may take the coupon',
    text: JOANA,
    choice: 0,
    kind: 'CPF',
    expected: { customerNfeRequested: false },
  },
  {
    name: 'who wants an NF-e confirms his record first',
    text: JOANA,
    choice: 1,
    kind: 'CPF',
    expected: { customerNfeRequested: true, saleStatus: is.STATUS_REVIEWING_CUSTOMER },
  },
  {
    name: 'a company without a record gets one first',
    text: CNPJ,
    choice: 1,
    kind: 'CNPJ',
    expected: { customerCnpjModel: '55', saleStatus: is.STATUS_CREATING_CUSTOMER },
  },
] as const

for (const { name, text, choice, kind, expected } of MODELS) {
  test(name, async () => {
    // Both modes are set to 'ask', which is what brings up the dialog for a person and for a
    // company alike.
    const fiscal = { active: true, nfeForCpfMode: 'ask', nfeForCnpjMode: 'ask' } as const
    const { dispatch, sale, dialog } = await askCustomer({ fiscal }, ASKED_BEFORE_PAYMENT)
    await dispatch(confirmCustomerCpfCnpj(text))
    expect(dialog()?.text).toBe(`Cliente com ${kind} informado. Escolha o tipo de nota fiscal.`)
    await dialog()?.buttons?.[choice]?.onClick?.()
    // `expected` is spread last, so a row that names its own status replaces the payment status
    // given here.
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, ...expected })
  })
}

test('Esc first takes back what was typed, then goes on to the payment', async () => {
  const settings = { general: { autoAskCustumerCpfCnpj: true } }
  const { dispatch, fill, sale } = await askCustomer(settings, { ...ASKED_BEFORE_PAYMENT, interactiveHumanIn: '529' })
  // With '529' still typed the first call only empties the input; the question stays open, and the
  // second call, with nothing typed, leaves it.
  await dispatch(skipCustomerCpfCnpj('529'))
  expect(sale()).toMatchObject({ ...ASKED, interactiveHumanIn: '' })
  await dispatch(skipCustomerCpfCnpj(''))
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)

  // The question is closed and opened again without a next status, yet leaving it still leads to
  // the payment in a sale with a line.
  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT, nextSaleStatus: null })
  await fill(ASKED)
  await dispatch(skipCustomerCpfCnpj(''))
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)

  // Same steps with the operation changed to a return, which is what sends the sale back to its
  // products this time.
  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT, operation: is.OPERATION_SALE_RETURN })
  await fill(ASKED)
  await dispatch(skipCustomerCpfCnpj(''))
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT) // nobody pays for what he brings back

  // Here the question came up with the first product: leaving it must follow the next status and
  // also clear the flag.
  await fill({ ...ASKED, nextSaleStatus: is.STATUS_WAITING_PRODUCT, verifyingRequestsOnFirstProduct: true })
  await dispatch(skipCustomerCpfCnpj(''))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, verifyingRequestsOnFirstProduct: false })
})

test('the NF-e key switches there and back, and asks for whom it is', async () => {
  // The empty object replaces the default question, so the sale starts with none open and the key
  // itself has to open it.
  const { dispatch, fill, sale } = await askCustomer({ fiscal: { active: true } }, {})
  await dispatch(toggleNfeRequest())
  expect(sale()).toMatchObject({ ...ASKED, saleNoteModel: '55' })
  await dispatch(confirmCustomerCpfCnpj(JOANA))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_REVIEWING_CUSTOMER, selectedCustomer: { name: 'Joana Alves' } })

  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT })
  await dispatch(toggleNfeRequest())
  expect(sale().saleNoteModel).toBe('65')
  // Once a payment is in the list the key no longer switches: from '65' a working press would have
  // asked for '55' again.
  await fill({ paymentList: [makePayment({ value: 5 })] })
  await dispatch(toggleNfeRequest())
  expect(sale().saleNoteModel).toBe('65')
})

test('a company pays the prices of its list, also where its registration is left with Esc', async () => {
  const { dispatch, sale } = await askCustomer({
    fiscal: { active: true, transmit55WhenCnpj: true },
    pricelist: { active: true },
  })
  // The total of 8 expected at the end is this price, so it shows that the list still applies
  // after the registration was left.
  await db.pricelistproduct.add({ idpricelistproduct: 'p', idpricelist: 'atacado', idproduct: 'rice', price: 8 })
  await dispatch(confirmCustomerCpfCnpj('44555666000181'))
  expect(sale().saleStatus).toBe(is.STATUS_REVIEWING_CUSTOMER)
  await dispatch(leaveCustomerRegistration())
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PRODUCT,
    selectedCustomer: { name: 'Padaria do Sol Ltda' },
    totalFinal: 8,
  })
})

test('the NF-e key says what it will do, also where the total alone makes the sale an NF-e', async () => {
  const { dispatch, fill, sale, getState } = await askCustomer(
    { fiscal: { active: true, transmit55WhenCnpj: true } },
    {},
  )
  const readLabel = () => getHotkeyLabel('REQUEST_NFE', getState())
  // No note model is chosen here: the amount of 10,000 together with the CPF makes it an NF-e, so
  // the label already offers the way back. After the press the explicit '65' outweighs the total.
  await fill({ customerCpfCnpj: '529.982.247-25', productList: [makeLine({ price: 10_000 })] })
  expect(readLabel()).toBe('Voltar para cupom')
  await dispatch(toggleNfeRequest())
  expect([sale().saleNoteModel, readLabel()]).toEqual(['65', 'NF-e'])
})

test('a Portal that does not answer costs neither the sale nor the wish for an NF-e, until it is to be paid', async () => {
  const { portal, dispatch, sale, dialog } = await askCustomer({ fiscal: { active: true } }, {})
  // The stub makes the browser count as online, so the failure comes from the scripted 422
  // answers; it is removed when the test ends, passed or failed.
  vi.stubGlobal('navigator', { onLine: true })
  onTestFinished(() => void vi.unstubAllGlobals())
  await portal.script({ path: '/customer/search', status: 422, message: 'Manutenção', times: 2 })
  await dispatch(toggleNfeRequest())
  await dispatch(confirmCustomerCpfCnpj(JOANA))
  expect(dialog()?.text).toContain('Manutenção')
  // The failed search closes the question but keeps the line and the wish for '55'. Only
  // `goToPayment` below gives the wish up and falls back to '65'.
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PRODUCT,
    productList: [{ idproduct: 'rice' }],
    saleNoteModel: '55',
  })
  await dispatch(goToPayment())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, saleNoteModel: '65' })
})

test('the customer types on the PinPad, again after a slip, and only as long as he is asked', async () => {
  const card = await startCardTerminal()
  // Registered before the first expectation, so the terminal is closed even when one of them
  // fails.
  onTestFinished(() => card.close())
  const tef = { ...card.settings(), collectCpfOnPinPad: true } as SettingsPatch['tef']
  const { dispatch, sale } = await askCustomer({ tef })
  // Polled, because the prompt reaches the PinPad some time after the state changes; null means
  // that nothing is being asked.
  const isAsked = (field: string | null) => expect.poll(() => card.pinPad.asked()).toBe(field)
  await isAsked('cpf')
  // Twelve digits fit neither a CPF with 11 nor a CNPJ with 14, so an error is shown and the
  // PinPad asks again.
  card.pinPad.type('123456789012')
  await expect.poll(() => sale().interactiveError).toBe('Digite 11 números (CPF) ou 14 números (CNPJ) no PinPad')
  await isAsked('cpf')

  // Leaving the question for a price check must take the prompt off the PinPad, and coming back
  // must bring it up again.
  await dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_CONSULT_PRICE }))
  await isAsked(null)
  await dispatch(updateSaleReducer(ASKED))
  await isAsked('cpf')
  card.pinPad.type(CPF)
  await expect.poll(sale).toMatchObject({ customerCpfCnpj: '529.982.247-25', saleStatus: is.STATUS_WAITING_PRODUCT })
})
