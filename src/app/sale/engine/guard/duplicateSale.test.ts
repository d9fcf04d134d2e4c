/*
 * Checks which restored sales are discarded as already registered, and which payments leave a sale
 * when SiTef has undone them. Each table case overrides a common baseline: a numbered document
 * from half an hour ago and a sale on screen with one line. Giving `stored` adds a card payment to
 * both the database and the sale, so those cases turn on the charge, while the others turn on the
 * attempt id. The outcome is read from the thunk's answer, the remaining lines and the dialog.
 */
import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { discardSiTefRolledBackPayments } from '@/tef/siTef/discardSiTefRolledBackPayments'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { checkRestoredSaleDuplicates } from './duplicateSale'

const HOUR_MS = 60 * 60 * 1000
const DAY_MS = 24 * HOUR_MS
const ago = (ms: number) => new Date(Date.now() - ms)

const CARD = { tefmodel: 'elgin', card_nsu: '000123', card_authorization_code: 'A1', type: 'credit-card', value: 50 }
/**
 * The blank after the NSU is deliberate input: the look-up reads the range from '000123' up to
 * '000123!', and a blank sorts before '!', so this record is still found.
 */
const STORED_CARD = { card_nsu: '000123 ', card_authorization_code: 'A1', tefmodel: 'elgin', total_payment: 50 }

/**
 * An absent `stored` means no card payment at all, while an empty object means the baseline charge
 * unchanged.
 */
const CASES: {
  name: string
  document?: Partial<DocumentRecord>
  stored?: Partial<DocumentPaymentRecord>
  payment?: Partial<SalePayment>
  sale?: object
  isDiscarded: boolean
}[] = [
  { name: 'a sale whose coupon exists is not sold again', document: { sale_attempt_id: 'attempt' }, isDiscarded: true },
  {
    name: 'a record without number and key is no sale yet: the one on screen stays',
    document: { sale_attempt_id: 'attempt', document_number: null },
    isDiscarded: false,
  },
  {
    name: 'the document that the sale itself is becoming is no duplicate',
    document: { sale_attempt_id: 'attempt' },
    sale: { idDocument: 'stored' },
    isDiscarded: false,
  },
  { name: 'a card charge pays one sale only', stored: {}, isDiscarded: true },
  {
    name: 'a charge of an unnumbered record was never sold',
    stored: {},
    document: { document_number: null },
    isDiscarded: false,
  },
  {
    name: 'a budget that is billed brings its own charges',
    stored: {},
    sale: { budgetOringinId: 'stored' },
    isDiscarded: false,
  },
  { name: 'half a cent is the same amount', stored: { total_payment: 50.004 }, isDiscarded: true },
  { name: 'a cent is another charge', stored: { total_payment: 50.01 }, isDiscarded: false },
  {
    name: 'a split payment counts with its whole charge',
    stored: { total_payment: 20, total_transaction: 50, split_reference: 's' },
    isDiscarded: true,
  },
  {
    name: 'the part that does not know its charge does not count',
    stored: { split_reference: 's' },
    isDiscarded: false,
  },
  {
    name: 'the equal parts of one charge pay two comandas, each in its own sale',
    stored: { total_transaction: 50, split_reference: 'comanda-7' },
    payment: { split_reference: 'comanda-12' },
    isDiscarded: false,
  },
  { name: 'a record without client matches any', stored: { tefmodel: '' }, isDiscarded: true },
  { name: 'numbers begin again: a month is long enough', stored: { created: ago(31 * DAY_MS) }, isDiscarded: false },
  { name: 'Pix takes no part', stored: {}, payment: { type: 'pix' }, isDiscarded: false },
]
for (const { name, document, stored, payment, sale: fields, isDiscarded } of CASES) {
  test(name, async () => {
    const documents = [
      {
        iddocument: 'stored',
        created: ago(HOUR_MS / 2),
        operation: 'sale',
        document_number: 41,
        status: 'active' as const,
        ...document,
      },
    ]
    // The case's own fields are spread last and win. Against the 50 on screen, a stored 50.004
    // differs by 0.004 and stays under the tolerance of 0.005, while 50.01 differs by 0.01 and is
    // another charge. With total_transaction 50, a stored part of 20 is compared as 50.
    const payments = stored
      ? [{ iddocumentpayment: '1', iddocument: 'stored', created: ago(DAY_MS), ...STORED_CARD, ...stored }]
      : []
    const { dispatch, fill, sale, getState } = await openTestSale({
      records: { document: documents, documentpayment: payments },
    })
    // The attempt id is the same in every case, so a document matches by attempt only where the
    // case gives it that id. The case's fields come last, to set idDocument or budgetOringinId.
    await fill({
      productList: [makeLine()],
      paymentList: stored ? [makePayment({ ...CARD, ...payment })] : [],
      saleAttemptId: 'attempt',
      saleStartedAt: new Date().toISOString(),
      ...fields,
    })
    expect(await dispatch(checkRestoredSaleDuplicates())).toBe(isDiscarded)
    // A discarded sale is reset and loses its line; one that stays must keep it.
    expect(sale().productList).toHaveLength(isDiscarded ? 0 : 1)
    // The number in the text is the baseline's document_number. A sale that stays must not bother
    // the operator with any dialog.
    const [dialog] = getState().HelperDialog.dialogs
    if (isDiscarded) expect(dialog?.text).toContain('reimprima a venda nº 41')
    else expect(dialog).toBeUndefined()
  })
}

test('only the charges that SiTef undid leave the sale, a Pix without number with them', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  // Three charges share the same amount and client, so only the NSU and the type tell them apart.
  const charge = (card_nsu: string, fields = {}) => makePayment({ ...CARD, tefmodel: 'sitef', card_nsu, ...fields })
  const cash = makePayment()
  const paymentList = [charge('1'), charge('2'), charge('', { type: 'pix' }), cash]
  await fill({ productList: [makeLine({ price: 500 })], paymentList })

  // With an empty list of undone charges nothing may leave the sale, and the answer is false.
  expect(await dispatch(discardSiTefRolledBackPayments('no teste', []))).toBe(false)
  // The null stands for a charge without a number, which has to match the Pix whose card_nsu is
  // empty.
  const undone = ['2', null].map(card_nsu => ({ tefmodel: 'sitef', card_nsu }))
  expect(await dispatch(discardSiTefRolledBackPayments('no teste', undone))).toBe(true)
  expect(sale().paymentList).toEqual([paymentList[0], cash])
  // Charge '1' gives 50 of the 60 and the cash payment the rest, so the total has to be worked out
  // again after the removal.
  expect(sale().totalReceived).toBe(60)
})
