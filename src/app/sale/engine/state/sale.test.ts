/*
 * Drives a test sale through dispatched changes and checks what the reducer, the middleware and
 * the storage make of them together. The cases follow a sale's life: its status steps, the attempt
 * that begins with the first line, the copy kept for a restart, the reset to a new sale and the
 * restoring of a stored one. Some call the prompt, note and serializing functions directly.
 * Storage spies and sale holds live outside the store of a single test, so the tests that set them
 * take them away again.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { createAppStore } from '@/core/store'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { getStatusPrompt } from '@/sale/state/getStatusPrompt'
import { getSaleAttempt } from '@/sale/state/saleAttempt'
import { addSaleHold } from '@/sale/state/saleHolds'
import { serializeSale } from '@/sale/state/serializeSale'
import { replaceSale, updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { resetSaleState } from './resetSaleState'
import { setConsumptionTypeInNote } from './setConsumptionTypeInNote'

/**
 * Parsed JSON, so dates come back as strings; with nothing stored the result is null, which the
 * type does not show.
 */
const readStoredSale = (): SceneSaleState => JSON.parse(storage.getItem('lastSceneSaleState') ?? 'null')

test('side steps lead back to where they began', async () => {
  const { dispatch, sale } = await openTestSale()
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT_QUANTITY }))
  expect(sale().lastSaleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  // The price prompt is entered from the quantity prompt, yet the way back stays the product
  // entry: a side step taken from another keeps the first origin.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT_PRICE }))
  expect(sale().lastSaleStatus).toBe(is.STATUS_WAITING_PRODUCT)

  // Whatever the change says, it really came from the payment methods; only an explicit null clears it.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD }))
  const from = {
    saleStatus: is.STATUS_WAITING_PAYMENT_VALUE,
    lastSaleStatus: is.STATUS_WAITING_PRODUCT,
  } as const
  dispatch(updateSaleReducer(from))
  expect(sale().lastSaleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT, lastSaleStatus: null }))
  expect(sale().lastSaleStatus).toBeNull()
})

test('what follows a question is forgotten with the next step, unless that names it', async () => {
  const { dispatch, sale } = await openTestSale()
  const question = {
    saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
    nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
  } as const
  dispatch(updateSaleReducer(question))
  // Typing carries no saleStatus and so is no step: the status that follows the question survives
  // it. The change to STATUS_WAITING_PRODUCT below is a step that names no successor, and clears
  // it.
  dispatch(updateSaleReducer({ interactiveHumanIn: '123' }))
  expect(sale().nextSaleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  expect(sale().nextSaleStatus).toBeNull()
})

test('the first line begins an attempt that a restart finds again, and a new sale ends it', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  expect(getSaleAttempt()).toBeNull()
  await fill({ productList: [makeLine({ price: 4.5 }), makeLine({ price: 19.95 })] })
  const { saleAttemptId, saleStartedAt } = sale()
  // The store holds the start as a Date and the attempt holds it as ISO text, hence the conversion
  // before they are compared.
  expect(getSaleAttempt()).toEqual({ id: saleAttemptId, startedAt: (saleStartedAt as Date).toISOString() })
  // The stored total is the sum of both lines, 4.50 + 19.95 = 24.45, so the copy was written after
  // the totals were added up.
  expect(readStoredSale()).toMatchObject({ saleAttemptId, totalFinal: 24.45, saleInitialized: true })

  await dispatch(resetSaleState())
  expect(getSaleAttempt()).toBeNull()
  expect(readStoredSale()).toMatchObject({ saleAttemptId: null, productList: [] })
})

test('typing stores nothing; a payment or a line to return does, and never with a card wait that could be cancelled', async () => {
  const { dispatch } = await openTestSale()
  // The spy only watches: writes still reach the storage, which the reads below depend on.
  const write = vi.spyOn(storage, 'setItem')
  dispatch(updateSaleReducer({ interactiveHumanIn: '789', interactiveError: 'x' }))
  expect(write).not.toHaveBeenCalled()
  // The middleware compares fields by reference, so a new empty list counts as a change of the
  // payments and stores the sale. The copy gets tefCancelableWaiting false although the sale
  // itself has just been given true.
  dispatch(updateSaleReducer({ paymentList: [], tefCancelableWaiting: true }))
  expect(readStoredSale().tefCancelableWaiting).toBe(false)
  dispatch(updateSaleReducer({ productListForReturn: [{ selected: true }] as never }))
  expect(readStoredSale().productListForReturn).toMatchObject([{ selected: true }])
  write.mockRestore()
})

test('a full storage does not stop the sale', async () => {
  const { fill, sale } = await openTestSale()
  // Each write throws, as with a full storage. The middleware catches that after the change has
  // reached the store, so the line and its total of 10 must still be there.
  const write = vi.spyOn(storage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await fill({ productList: [makeLine()] })
  write.mockRestore()
  expect(sale().totalFinal).toBe(10)
})

test('no digest of a password or badge leaves the sale', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  // Both values contain the word digest, so the pattern below would find them even under another
  // key.
  const user = { iduser: 'sup', name: 'Sup', password: 'md5-digest', badgecode: 'sha-digest' }
  dispatch(updateSaleReducer({ userSeller: user, cancellationPermissionUser: user }))
  await fill({ productList: [makeLine({ note: 'bem passado' })] })
  const text = serializeSale(sale())
  expect(text).not.toMatch(/password|badgecode|digest/)
  // The two users are set apart because they lose fields on purpose; the remaining fields must
  // come through whole. The round trip through JSON turns dates into text and drops undefined
  // fields, so that both sides compare alike.
  const { userSeller, cancellationPermissionUser, ...others } = sale()
  expect(JSON.parse(text)).toMatchObject(JSON.parse(JSON.stringify(others)))
  expect(JSON.parse(text).userSeller).toEqual({ iduser: 'sup', name: 'Sup' })
})

/**
 * The third row shows which setting goes first: with keepOnlyPreSaleWorking on, a price checker
 * still begins in its own status and not at the presale identification.
 */
const FIRST_STATUSES = [
  { saleModel: is.SALEMODEL_TRADITIONAL, keepOnlyPreSaleWorking: false, first: is.STATUS_WAITING_PRODUCT },
  {
    saleModel: is.SALEMODEL_TRADITIONAL,
    keepOnlyPreSaleWorking: true,
    first: is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
  },
  {
    saleModel: is.SALEMODEL_PRICECHECKER,
    keepOnlyPreSaleWorking: true,
    first: is.STATUS_WAITING_CONSULT_PRICE,
  },
  {
    saleModel: is.SALEMODEL_PRESALECOLLECTOR,
    keepOnlyPreSaleWorking: false,
    first: is.STATUS_LISTING_PRESALES,
  },
] as const
for (const { saleModel, keepOnlyPreSaleWorking, first } of FIRST_STATUSES) {
  test(`a sale of ${saleModel} ${keepOnlyPreSaleWorking ? 'for presales only ' : ''}begins in ${first}`, async () => {
    const settings = { general: { saleModel }, presale: { active: true, keepOnlyPreSaleWorking } }
    const { sale } = await openTestSale({ settings })
    expect(sale()).toMatchObject({ saleStatus: first, initialSaleStatus: first })
  })
}

test('a new sale keeps the counter as the operator left it, and nothing of the customer', async () => {
  const { dispatch, sale, fill } = await openTestSale({
    settings: { budget: { active: true, startOperation: 'budget' } },
  })
  const categoryList = [{ idcategory: '1', active: 1, name: 'Bebidas' }]
  // Of these four only preSaleCounterWait is expected to be cleared by the reset; the other three
  // belong to the counter and stay.
  dispatch(
    updateSaleReducer({ categoryList, typeOfValueEntered: 'percent', preSaleCounterDefault: 3, preSaleCounterWait: 2 }),
  )
  await fill({
    productList: [makeLine()],
    customerCpfCnpj: '111.444.777-35',
    operation: is.OPERATION_SALE_RETURN,
    productCode: '105',
  })
  // The status given here becomes both the current and the initial one. The operation does not
  // stay at the return set above but goes back to the budget that the settings start with.
  await dispatch(resetSaleState({ initialSaleStatus: is.STATUS_LISTING_PRESALES }))
  expect(sale()).toMatchObject({
    categoryList,
    typeOfValueEntered: 'percent',
    preSaleCounterDefault: 3,
    preSaleCounterWait: null,
    productList: [],
    customerCpfCnpj: null,
    productCode: null,
    operation: is.OPERATION_BUDGET,
    saleStatus: is.STATUS_LISTING_PRESALES,
    initialSaleStatus: is.STATUS_LISTING_PRESALES,
  })
})

/**
 * Each row gives only the fields its prompt reads. Without a preSaleTerm the wording falls back to
 * 'pré-venda', the unit MT asks for a length instead of a weight, and a document of 14 digits is
 * named and formatted as a CNPJ.
 */
const PROMPTS: { state: is.SaleStatus; sale: Partial<SceneSaleState>; prompt: string }[] = [
  { state: is.STATUS_WAITING_PRODUCT, sale: {}, prompt: 'Informe o produto' },
  { state: is.STATUS_LISTING_PRESALES, sale: { preSaleTerm: 'comanda' }, prompt: 'Informe a comanda' },
  { state: is.STATUS_LISTING_PRESALES, sale: { preSaleTerm: 'pedido' }, prompt: 'Informe o pedido' },
  { state: is.STATUS_LISTING_PRESALES, sale: {}, prompt: 'Informe a pré-venda' },
  {
    state: is.STATUS_WAITING_PAYMENT_VALUE,
    sale: { totalRemaining: 1234.5 },
    prompt: 'Informe o Valor R$ 1.234,50',
  },
  {
    state: is.STATUS_WAITING_PRODUCT_WEIGHT,
    sale: { product: { idproduct: '1', active: 1, name: 'Corda', price: 2, unit: 'MT' } },
    prompt: 'Informe a metragem',
  },
  {
    state: is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
    sale: { customerCpfCnpjPromotion: '11222333000181' },
    prompt: 'Utilizar o CNPJ <b>11.222.333/0001-81</b>?',
  },
  {
    state: is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
    sale: { serviceOrder: { idserviceorder: '9', code: 41 } },
    prompt: 'Deseja cancelar a venda e desistir da OS nº 41?<br>A OS voltará a ficar disponível para cobrança.',
  },
  {
    state: is.STATUS_CONFIRMING_PRESALE_DELETION,
    sale: { preSaleType: 'wait' },
    prompt: 'Deseja excluír a venda em espera?',
  },
  {
    state: is.STATUS_WAITING_SCREEN_PRINTER,
    sale: { operation: is.OPERATION_SALE_RETURN },
    prompt: 'Impressão do orçamento',
  },
]
for (const { state, sale, prompt } of PROMPTS) {
  test(`${state} asks "${prompt}"`, () => expect(getStatusPrompt(state, sale)).toBe(prompt))
}

test('choosing where to eat twice leaves one line on top of the note', () => {
  // The Windows line break is split as well and comes back as a plain one. In the second call the
  // line 'PARA VIAGEM' is recognized as a consumption type and dropped before the new one goes on
  // top.
  const note = setConsumptionTypeInNote(is.CONSUMPTIONTYPE_TAKE_AWAY, 'Mesa 4\r\nsem gelo')
  expect(note).toBe('PARA VIAGEM\nMesa 4\nsem gelo')
  expect(setConsumptionTypeInNote(is.CONSUMPTIONTYPE_ON_SITE, note)).toBe('CONSUMO NO LOCAL\nMesa 4\nsem gelo')
})

test('a store without the middleware still reduces', () => {
  // Only the reducer is at work here, so the prompt text must come from it and not from the
  // middleware.
  const { dispatch, getState } = createAppStore()
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  expect(getState().SceneSale.interactiveMachine).toBe('Informe o produto')
})

test('an entry that a power cut ended halfway does not reach the next product', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  const product = { idproduct: 'cheese', active: 1, name: 'Queijo', price: 39.9 }
  // One finished line beside a product still being entered. The new line makes the middleware
  // store the sale; a product, code or quantity alone would not.
  await fill({
    productList: [makeLine()],
    product,
    productCode: '45',
    productQuantity: 0.5,
    productQuantityInformed: true,
  })
  // Read before the reset, which writes the empty sale over this copy.
  const stored = readStoredSale()
  await dispatch(resetSaleState())
  dispatch(replaceSale(stored))
  expect(sale()).toMatchObject({
    product: null,
    productCode: null,
    productQuantity: null,
    productQuantityInformed: false,
  })
  expect(sale().productList).toHaveLength(1)
})

test('a scale that waits for an item holds the sale, however the entry ends', async () => {
  const { dispatch, sale, fill } = await openTestSale()
  // An object, so that the hold reads the present value each time it is asked.
  const isSeen = { onScale: false }
  // The middleware asks a hold when a change leads to STATUS_WAITING_PRODUCT, and shows it the
  // sale with that change merged in. A status returned takes the place of the product entry; null
  // lets it pass.
  const release = addSaleHold(({ productList }) =>
    productList.length > 0 && !isSeen.onScale ? is.STATUS_SECURITY_BALANCE_GRACE : null,
  )
  // Holds are registered outside the store, so one left behind by a failed test would also stop
  // the sales of later ones.
  onTestFinished(release)
  await fill({ productList: [makeLine()] })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_GRACE)
  isSeen.onScale = true
  // Seeing the item does not move the sale by itself; the hold is asked again only with this next
  // step.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})
