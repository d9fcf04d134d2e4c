// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { concatPrintContent } from '@/device/print/PrintBuilder'
import { buildDocumentPrintout } from '@/device/printout/printDocument'
import { renderDanfe } from '@/fiscal/renderDanfe'
import { db } from '@/helper/Database/database'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { undoFinishedDocument } from '@/sale/engine/cancellation/undoFinishedDocument'
import { confirmProductsForReturn, loadDocumentForReturn } from '@/sale/engine/document/saleReturn'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { CashierRow } from '@/type/CashierRow'
import type { UserRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { comparePrintout, describeDifference } from '../../../../bench/longDay/comparePrintout'
import { METHODS, type Method, type Payment, Tally } from '../../../../bench/longDay/Tally'
import { buildCashierMovement } from './buildCashierMovement'
import { buildCashierReport } from './buildCashierReport'
import { writeClosing, writeOpening } from './writeCashier'

/** Whoever lets one of the papers in `wholeShift` change reads it line by line, as cashier and customer do. */

const MINUTE = 60_000
const TYPES = { dinheiro: 'cash', debito: 'debit-card', credito: 'credit-card', 'pix-qr': 'pix' } as const
/**
 * Cash is the only method that is counted at the opening and allows change. It also has to stay
 * first, because `move` takes the first entry for its movements.
 */
const methods = Object.entries(TYPES).map(([idpaymentmethod, type], sequence) => ({
  ...{ idpaymentmethod, type, sequence, active: 1, name: METHODS[idpaymentmethod as keyof typeof TYPES] },
  ...{ cashieropen: Number(type === 'cash'), cashierclose: 1, allowchange: Number(type === 'cash') },
}))
const TAXES = { cfop: '5102', icms_cst: '00', icms_aliquota: 18 }
/**
 * The goods carry tax fields and the service has none. A product without a unit gets `UN`, both in
 * the stored record and in `line`.
 */
const PRODUCTS: { idproduct: string; name: string; unit?: string; item_kind?: string; ncm?: string }[] = [
  { idproduct: 'CAFE', name: 'Café Torrado 500g', ncm: '09012100', ...TAXES },
  { idproduct: 'QUEIJO', name: 'Queijo Minas', unit: 'KG', ncm: '04061010', ...TAXES },
  { idproduct: 'MOINHO', name: 'Moinho Elétrico', ncm: '85094050', ...TAXES },
  { idproduct: 'AFIACAO', name: 'Afiação', item_kind: 'service' },
]

const STORE = {
  ...{ cnpj: '11.222.333/0001-81', fancyName: 'Empório', socialName: 'Empório Ltda', stateCode: '35' },
  ...{ address: 'Rua das Flores', addressNumber: '100', neighborhood: 'Centro', cityName: 'São Paulo' },
  ...{ stateAbbreviation: 'SP', cep: '01001-000' },
}

async function openShift() {
  // Only the date and `performance` stand still. Real timeouts keep running, so that asynchronous
  // work such as the database's can finish.
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: new Date('2026-03-02T07:30:00-03:00') })
  // The halves of a divided payment have one time: their ids order them.
  let lastId = 0
  // Padding to twelve digits makes the text order of the ids equal to the order in which they were
  // made: 2 sorts before 10.
  vi.spyOn(crypto, 'randomUUID').mockImplementation(
    () => `00000000-0000-4000-8000-${String(++lastId).padStart(12, '0')}` as const,
  )
  return openTestSale({
    settings: {
      general: { terminalNumber: '7', activeSellerControl: true },
      cashier: { active: true, activePortal: true, printDetailedPaymentMethods: true, printProductsLimit: 5 },
      saleReturn: { active: true, enableCashReturn: true },
      serviceOrder: { active: true, posSale: true },
      delivery: { active: true, feeActive: true },
      printer: { active: false, model: 'escpos', address: 'gpos', columns: 48 },
      store: STORE,
      fiscal: {
        ...{ documentSeries65: 1, nextDocumentNumber65: 1, documentSeries55: '2', nextDocumentNumber55: '300' },
        ...{ transmit55WhenCnpj: true, federalAverageTax: 13.45, stateAverageTax: 18 },
      },
    },
    records: {
      paymentmethod: methods,
      product: PRODUCTS.map(product => ({ active: 1, unit: 'UN', ...product })),
      user: [
        { iduser: 'ana', name: 'Ana Souza' },
        { iduser: 'caio', name: 'Caio Lima' },
      ],
    },
  })
}

/** The amounts of a ticket, added up by hand: its items, what comes off and on, and what was paid. */
function findWrongSum(ticket: string): string[] {
  // Drops everything but digits, so `1.234,56` becomes 123456 and sums stay in whole cents. A
  // label that captured nothing counts as 0.
  const cents = (text = '0') => Number(text.replace(/\D/g, ''))
  const amounts = (pattern: RegExp) => Array.from(ticket.matchAll(pattern), ([, amount]) => cents(amount))
  const add = (pattern: RegExp) => amounts(pattern).reduce((sum, amount) => sum + amount, 0)
  const [total] = amounts(/^TOTAL +([\d.]+,\d\d)$/gm)
  // Only a cancellation may lack a total. An empty printout has none either and is therefore
  // reported.
  if (total === undefined) return ticket.includes('CANCELAMENTO') ? [] : [`No total:\n${ticket}`]
  // An item line starts with a three-digit number and ends in its amount, before any discount.
  const items = add(/^\d{3} .* ([\d.]+,\d\d)$/gm)
  const asked = items - add(/^Desconto +(.*)$/gm) + add(/^Taxa de entrega +(.*)$/gm)
  // Payments are read only from the block between the item count and the next dashed rule, so that
  // other lines ending in an amount are not added.
  const [, below = ''] = ticket.split(/^Qtde de itens.*$/m)
  const [payments = ''] = below.split(/^-+$/m)
  // Change counts against what was handed over: 60,00 in cash with 6,24 of `Troco` makes 53,76,
  // the total of the first sale.
  const paid = Array.from(payments.matchAll(/^(\S.*?) +([\d.]+,\d\d)$/gm), ([, name, amount]) =>
    name === 'Troco' ? -cents(amount) : cents(amount),
  )
  // A return has no payments that must match, so only its items are held against its total.
  const isPaid = ticket.includes('DEVOLUCAO') || paid.reduce((sum, amount) => sum + amount, 0) === total
  return asked === total && isPaid ? [] : [`Items ${asked}, total ${total}, paid ${paid}:\n${ticket}`]
}

/** What stands on the sheet, box by box. */
const readSheet = (html: string) =>
  html
    .replace(/<(style|svg|title).*?<\/\1>/gs, '')
    .replace(/<\/small>/g, ': ')
    .replace(/<\/t[dh]>/g, ' | ')
    .replace(/<br>|<\/tr>|<\/h\d>|<\/div>/g, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/&nbsp;/g, ' ')
    .replace(/ *\n\s*/g, '\n')
    .trim()

// Sales, a cancellation, a return and two cash movements go through the real code, while `tally`
// keeps its own account in cents beside them. Sums are compared with that account or added up from
// the paper before a snapshot is, so a wrong amount fails with a description and not just as
// changed text.
test('a shift of 75 minutes with everything in it adds up, on each of its papers', async () => {
  const { dispatch, getState, sale, fill } = await openShift()
  const tally = new Tally()
  // Turns cents into the reais of a cashier row. Methods that are not named get 0, so `{ dinheiro:
  // 10_000 }` gives 100.00 in cash and three rows of zero.
  const rows = (amounts: Partial<Record<Method, number>>) =>
    methods.map(method => ({ ...method, value: (amounts[method.idpaymentmethod as Method] ?? 0) / 100 }) as CashierRow)
  await writeOpening('shift', { iduser: 'ana', name: 'Ana Souza' } as UserRecord, rows({ dinheiro: 10_000 }))

  // An unknown id falls back to the first product. `fields` comes last, so a test line can
  // override anything taken from the product.
  const line = (idproduct: string, fields: Partial<SaleProduct>) => {
    const { name, ...product } = PRODUCTS.find(each => each.idproduct === idproduct) ?? PRODUCTS[0]
    return makeLine({
      ...product,
      product_name: name,
      product_code: idproduct,
      product_unit: product.unit ?? 'UN',
      iduserseller: 'caio',
      userseller_name: 'Caio Lima',
      ...fields,
    })
  }
  // `cents` is the part of the sale that is paid; what the customer handed over and got back goes
  // into `fields`.
  const pay = (method: keyof typeof TYPES, cents: number, fields: Partial<SalePayment> = {}) =>
    makePayment({ idpaymentmethod: method, name: METHODS[method], type: TYPES[method], value: cents / 100, ...fields })
  // Makes one complete sale, enters it in the tally and gives back its stored document. The
  // payments must cover the total exactly, fee included.
  const sell = async (
    productList: SaleProduct[],
    payments: SalePayment[],
    fields: Partial<SceneSaleState> = {},
    fee = 0,
  ) => {
    // Moving the clock before each sale gives its documents a later time than all before them,
    // which the lookup of the newest document below depends on.
    vi.advanceTimersByTime(7 * MINUTE)
    await dispatch(resetSaleState())
    await fill({ productList, userSeller: { iduser: 'caio', name: 'Caio Lima' }, ...fields })
    await dispatch(goToPayment())
    // The fee has to be in the total before the payments are filled in: 1.2 × 39.90 = 47.88, and
    // with 8.00 on top the Pix payment of 55.88 leaves nothing open.
    if (fee) await dispatch(applySaleSurcharge(fee, 'value', true, true, { skipPermission: true, keepStatus: true }))
    await fill({ paymentList: payments })
    expect(sale().totalRemaining).toBe(0)
    expect(await dispatch(finalizeSale())).toBe(true)
    await dispatch(finishSaleEarly())
    // The tally takes the value of each payment, not the cash received. Rounding is needed because
    // a decimal times 100 may miss the whole cent by a fraction.
    tally.addSale(
      payments.map(
        ({ idpaymentmethod, value }): Payment => ({
          method: idpaymentmethod as Method,
          cents: Math.round(value * 100),
        }),
      ),
    )
    // A sale with goods and a service stores two documents of one time, and just one of them comes
    // back. No later step uses the result of that sale.
    const [document] = await db.document.orderBy('created').reverse().limit(1).toArray()
    return document
  }

  // 3 × 12.90 − 1.50 = 37.20. With 0.415 kg of cheese at 39.90, rounded to 16.56, the first sale
  // comes to 53.76.
  const coffee = () => line('CAFE', { price: 12.9, quantity: 3, total_discount: 1.5, unit_discount: 0.5 })
  // Later steps pick from this list by position: the first sale is partly returned, the fourth
  // gives the DANFE and the fifth is cancelled. Insert new sales with care.
  const sold = [
    await sell(
      [coffee(), line('QUEIJO', { price: 39.9, quantity: 0.415 })],
      [pay('dinheiro', 5376, { received: 60, change: 6.24 })],
    ),
    // Goods and a service: two papers, one payment.
    await sell(
      [line('CAFE', { price: 12.9, quantity: 2 }), line('AFIACAO', { price: 15, quantity: 3, item_kind: 'service' })],
      [pay('debito', 7080, { card_nsu: '004711' })],
    ),
    await sell([line('QUEIJO', { price: 39.9, quantity: 1.2 })], [pay('pix-qr', 5588)], { preSaleType: 'delivery' }, 8),
    await sell(
      [line('MOINHO', { price: 249.9, quantity: 2 }), coffee()],
      [
        pay('credito', 30000, { card_nsu: '000815', installments: 3 }),
        pay('debito', 20000, { card_nsu: '004712' }),
        pay('dinheiro', 3700),
      ],
      { customerCpfCnpj: '11.444.777/0001-61', customerName: 'Padaria do Sol' },
    ),
    await sell([line('CAFE', { price: 12.9, quantity: 4 })], [pay('dinheiro', 5160, { received: 100, change: 48.4 })]),
  ]
  // The tally learns only payments from `sell`, so the service share is added by hand: 3 × 15.00 =
  // 45.00.
  tally.services += 4500

  vi.advanceTimersByTime(5 * MINUTE)
  await dispatch(undoFinishedDocument(sold[4].iddocument))
  tally.cancelSale([{ method: 'dinheiro', cents: 5160 }])

  vi.advanceTimersByTime(5 * MINUTE)
  await dispatch(resetSaleState())
  await dispatch(loadDocumentForReturn(sold[0]))
  // The coffee is expected as the first line. Two of its three units go back at 12.90 − 0.50 each,
  // which makes the 24.80 entered in the tally below.
  const [first, ...others] = sale().productListForReturn
  await fill({
    productListForReturn: [
      { ...first, quantity: 2, selected: true },
      ...others.map(each => ({ ...each, selected: false })),
    ],
  })
  await dispatch(confirmProductsForReturn())
  await fill({ returnType: 'cash', customerName: 'José' })
  expect(await dispatch(finalizeSale())).toBe(true)
  await dispatch(finishSaleEarly())
  tally.addReturn(2480, 'cash')

  // Writes the movement straight into the table, always in cash, and enters the same cents in the
  // tally.
  const move = async (operation: 'bleed' | 'reinforcement', cents: number, description: string) => {
    vi.advanceTimersByTime(5 * MINUTE)
    const [paymentMethod] = methods
    await db.cashiercontrolmovement.add(
      buildCashierMovement(
        { idcashiercontrol: 'shift' },
        { operation, paymentMethod, amount: cents / 100, description },
      ),
    )
    tally.moved[operation] += cents
  }
  await move('reinforcement', 5000, 'Troco')
  await move('bleed', 8000, 'Cofre')

  // The steps so far end at 08:25: five sales of 7 minutes and four steps of 5. Setting the clock
  // makes the shift 75 minutes long.
  vi.setSystemTime(new Date('2026-03-02T08:45:00-03:00'))
  const cashier = await db.cashiercontrol.get('shift')
  if (!cashier) throw new Error('no cashier')
  // The counted amounts come from the tally. `tally.drawer` is written after the spread so that it
  // replaces the cash taken in payments, since the drawer also saw the opening amount and the
  // movements.
  await writeClosing(cashier, rows({ ...tally.paid, dinheiro: tally.drawer }), '')

  const closing = (await buildCashierReport(getState(), 'shift', { reportText: true })).join('')
  expect(comparePrintout(tally, closing).flatMap(each => describeDifference(each) ?? [])).toEqual([])
  await expect(closing).toMatchFileSnapshot('./wholeShift/closing.txt')

  // The two papers of one sale have one time.
  const documents = (await db.document.orderBy('operation').toArray()).sort(
    (a, b) => Number(a.created) - Number(b.created),
  )
  // Sorting is stable, so papers of one time stay in the order of their operation and the snapshot
  // keeps its sequence.
  const tickets: string[] = []
  for (const { iddocument } of documents) {
    tickets.push(concatPrintContent((await buildDocumentPrintout(getState(), iddocument)) ?? ''))
  }
  expect(tickets.flatMap(findWrongSum)).toEqual([])
  await expect(tickets.join('')).toMatchFileSnapshot('./wholeShift/tickets.txt')

  // The fourth sale is the one to a customer with a CNPJ, and 300.00 of it was paid by credit card
  // in three instalments.
  const { sale_xml, sale_key } = sold[3]
  // What is charged later stands in the document of whoever sells on terms.
  const terms = [1, 2, 3].map(
    part => `<dup><nDup>00${part}</nDup><dVenc>2026-0${part + 3}-02</dVenc><vDup>100.00</vDup></dup>`,
  )
  // Three terms of 100.00 make up those 300.00, due from April to June. They are inserted in front
  // of the payment block of the stored XML.
  const danfe = renderDanfe((sale_xml ?? '').replace('<pag>', `<cobr>${terms.join('')}</cobr><pag>`), sale_key ?? '')
  await expect(readSheet(danfe)).toMatchFileSnapshot('./wholeShift/danfe.txt')
})
