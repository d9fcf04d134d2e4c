// @vitest-environment jsdom
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { getAvailableAmount } from '@/cashier/books/getAvailableAmount'
import { readCashierBalances } from '@/cashier/books/readCashierBalances'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { formatNumber } from '@/helper/Function/numbers'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { openTestSale } from '@/sale/engine/openTestSale'
import {
  generateCashierClosingText,
  generatePaymentsReport,
  generateSalesSummary,
  readLastPaymentMethods,
} from './generateReports'
import { ReportText } from './ReportText'
import { listCashierChoices, listPaymentMethodChoices } from './reportChoices'

const DAY = '2026-03-02'
/**
 * The fixed offset keeps the tests independent of the computer's time zone: 08:00 here is 11:00
 * UTC.
 */
const at = (time: string, day = DAY) => new Date(`${day}T${time}-03:00`)
const NAMES = ['Dinheiro', 'Pix', 'Vale']
/**
 * The name doubles as the id, so one string finds a method both in the database and in the printed
 * text.
 */
const METHODS = NAMES.map((name, sequence) => ({ idpaymentmethod: name, name, sequence, active: 1, cashierclose: 1 }))
/**
 * Documents are stored one minute apart from the opening on, so even the 25th, at 08:24, falls
 * well within these hours.
 */
const CASHIER = {
  idcashiercontrol: 'C',
  created: at('08:00:00'),
  opened: at('08:00:00'),
  closed: at('20:00:00'),
  user_name: 'Ana',
  synchronization: 2,
}

/**
 * The given records come last in the spread, so a test can replace the methods or the cashier, not
 * add to them.
 */
async function openReports(records = {}) {
  const terminal = await openTestSale({
    settings: { saleReturn: { active: true } },
    records: { paymentmethod: METHODS, cashiercontrol: [CASHIER], ...records },
  })
  // Without the print flag a report lands in the scene's box, and its text is read from there.
  const read = async (report: AppThunk<Promise<void>>) => {
    await terminal.dispatch(report)
    return terminal.getState().SceneReport.outputContent ?? ''
  }
  return { ...terminal, read }
}

/** The figure at the end of the first line with this label. */
const figure = (text: string, label: string) =>
  text.match(new RegExp(`^${label}:? +(?:R\\$ )?(\\S+)$`, 'm'))?.[1] ?? '0,00'
/**
 * Expected figures stay whole cents until they are shown, so adding them up brings no rounding
 * error.
 */
const reais = (cents: number) => formatNumber(cents / 100, 2)
const sum = (rows: { cents: number }[]) => rows.reduce((total, row) => total + row.cents, 0)

const share = { method: fc.constantFrom(...NAMES), cents: fc.integer({ min: 1, max: 300_000 }) }
/**
 * 'sale' and 'active' are listed twice to be drawn more often: two times in five and two in four.
 * The size 'max' lets the list really grow to 25 documents, where the default size would keep it
 * shorter.
 */
const randomDay = fc.record({
  merges: fc.boolean(),
  documents: fc.array(
    fc.record({
      operation: fc.constantFrom('sale', 'sale', 'service', 'budget', 'sale-return'),
      // A sale that a power cut left without a number is open still.
      status: fc.constantFrom('active', 'active', 'cancelled', 'open'),
      shares: fc.array(fc.record(share), { minLength: 1, maxLength: 3 }),
    }),
    { maxLength: 25, size: 'max' },
  ),
  movements: fc.array(
    fc.record({ ...share, operation: fc.constantFrom('income', 'reinforcement', 'expense', 'bleed', 'cash-refund') }),
  ),
})
type Day = typeof randomDay extends fc.Arbitrary<infer Value> ? Value : never
/**
 * The one rule for the direction of a movement, used for the stored rows and for the expected sums
 * alike. Expenses, bleeds and cash refunds go out.
 */
const comesIn = ({ operation }: { operation: string }) => operation === 'income' || operation === 'reinforcement'

/**
 * The runs of the property share one database, so the rows of the day before must go first or they
 * would add to the next figures. The cashier and the methods stay.
 */
async function storeDay({ documents, movements }: Day) {
  await Promise.all([db.document.clear(), db.documentpayment.clear(), db.cashiercontrolmovement.clear()])
  for (const [index, { operation, status, shares }] of documents.entries()) {
    const row = { iddocument: `d${index}`, created: new Date(Number(CASHIER.opened) + index * 60_000) }
    // 'open' is no status in the database: such a sale is stored as active and differs only by its
    // synchronization of 0.
    const state = status === 'open' ? { status: 'active', synchronization: 0 } : { status }
    await db.table('document').add({ ...row, operation, ...state, total_document: sum(shares) / 100 })
    // A return is paid out by a movement or a voucher.
    if (operation === 'sale-return') continue
    // Cancelled and open sales get payments too, so a report that sums payments without looking at
    // their documents would fail the test.
    const payments = shares.map(({ method, cents }) => ({
      ...row,
      iddocumentpayment: crypto.randomUUID(),
      idpaymentmethod: method,
      paymentmethod_name: method,
      total_payment: cents / 100,
    }))
    await db.table('documentpayment').bulkAdd(payments)
  }
  // Amounts are stored without a sign; movetype tells whether they enter or leave the drawer.
  await db.table('cashiercontrolmovement').bulkAdd(
    movements.map(row => ({
      ...{ idcashiercontrolmovement: crypto.randomUUID(), idcashiercontrol: 'C', created: CASHIER.opened },
      ...{
        idpaymentmethod: row.method,
        operation: row.operation,
        movetype: comesIn(row) ? 'in' : 'out',
        amount: row.cents / 100,
      },
    })),
  )
}

// For each random day the balance, the available amount, the closing, the summary and the payments
// report are all compared with sums made directly from the generated shares, so no tested code
// helps to work out the expected values.
test('balance, closing and reports tell the same figures as a plain sum, whatever the day brought', async () => {
  const { dispatch, read } = await openReports()
  await fc.assert(
    fc.asyncProperty(randomDay, async day => {
      // The flag takes two ways: it is saved for the reports that read the store and handed
      // directly to the functions that take it as an argument.
      const settings = { mergeSaleAndBudget: day.merges }
      await dispatch(saveSettings({ cashier: settings }))
      await storeDay(day)
      // Cancelled and open documents drop out here, which is what the reports have to do as well.
      const sharesOf = (...operations: string[]) =>
        day.documents
          .filter(row => row.status === 'active' && operations.includes(row.operation))
          .flatMap(row => row.shares)
      const paid = sharesOf('sale', 'service', 'budget')
      // The drawer counts budgets only when they are merged with sales, while the two sales
      // reports count them either way.
      const counted = day.merges ? paid : sharesOf('sale', 'service')

      const balanceOf = await readCashierBalances(CASHIER, settings)
      const closing = await read(generateCashierClosingText({ idcashiercontrol: 'C' }))
      const summary = await read(generateSalesSummary({ date1: DAY, date2: DAY, iduser: null }))
      const payments = await read(generatePaymentsReport({ date: DAY, idpaymentmethod: [] }))
      // Returns are taken off here, and services and budgets count only when merged. Sales of
      // 100.00, services of 30.00 and returns of 20.00 make 80.00, or 110.00 when merged.
      expect(figure(closing, 'Total final')).toBe(
        reais(sum(day.merges ? paid : sharesOf('sale')) - sum(sharesOf('sale-return'))),
      )
      expect([figure(summary, 'Total'), figure(payments, 'TOTAL')]).toEqual([reais(sum(paid)), reais(sum(paid))])
      for (const name of NAMES) {
        const own = <Row extends { method: string }>(rows: Row[]) => rows.filter(row => row.method === name)
        const moved = own(day.movements).map(row => ({ cents: comesIn(row) ? row.cents : -row.cents }))
        // Sales of 50.00 in Pix, a reinforcement of 10.00 and a bleed of 25.00 leave 35.00 for
        // that method.
        const expected = sum(own(counted)) + sum(moved)
        // Comparing the text with two decimals ignores the tiny binary remainders of summed
        // fractions.
        expect(reais(balanceOf({ idpaymentmethod: name }).current * 100)).toBe(reais(expected))
        expect(reais((await getAvailableAmount(CASHIER, name, day.merges)) * 100)).toBe(reais(expected))
        // The split puts this method's section first, so the label found is its own. A missing
        // section reads as 0,00 and passes only where nothing was expected.
        expect(figure(closing.split(`Resumo: ${name}`)[1] ?? '', 'Total em caixa')).toBe(reais(expected))
        expect(figure(summary, name)).toBe(reais(sum(own(paid))))
        expect(figure(payments.split('Total por meio')[1], name)).toBe(reais(sum(own(paid))))
      }
    }),
    { numRuns: 25 },
  )
})

test('a day ends with its last millisecond; what lacks a number or a name is still told', async () => {
  // The last millisecond of the day before, the last of the day itself and the first moment of the
  // next: only the middle one may count, so the total is 5,00 and not 15,00.
  const times = [at('23:59:59.999', '2026-03-01'), at('23:59:59.999'), at('00:00:00', '2026-03-03')]
  const rows = times.map((created, index) => ({ iddocument: `d${index}`, created }))
  // The documents have no number, the payments name no method and their id is not in the table.
  // The amount is a text with a comma and must still be summed.
  const { read } = await openReports({
    document: rows.map(row => ({ ...row, operation: 'sale', status: 'active', total_document: 5 })),
    documentpayment: rows.map(row => ({
      ...row,
      iddocumentpayment: row.iddocument,
      idpaymentmethod: 'gone',
      total_payment: '5,00',
    })),
  })
  const summary = await read(generateSalesSummary({ date1: DAY, date2: DAY, iduser: null }))
  expect([figure(summary, 'Total'), figure(summary, 'Sem forma de pagamento')]).toEqual(['5,00', '5,00'])
  // Eighteen blanks before the 13 characters of the title leave 17 after it on a line of 48, so it
  // stands in the middle.
  expect(summary).toMatch(/^ {18}RESUMO DIARIO\n/)
  expect(await read(generatePaymentsReport({ date: DAY, idpaymentmethod: [] }))).toMatch(
    /Cupom: sem numeração +02\/03\/2026 23:59:59/,
  )
  // An empty list above meant every method; a list that names only Pix must leave out the payment
  // made with another.
  expect(await read(generatePaymentsReport({ date: DAY, idpaymentmethod: ['Pix'] }))).not.toContain('Cupom')
})

test('the methods chosen last are found again where the Portal numbers them', async () => {
  const { read } = await openReports({ paymentmethod: [{ idpaymentmethod: 5, name: 'Pix', active: 1 }] })
  const [pix] = await listPaymentMethodChoices()
  await read(generatePaymentsReport({ date: DAY, idpaymentmethod: [pix?.value ?? ''] }))
  // The comparison tells 5 from '5', so an id has to return from storage in the type the list gave
  // it, or a form could not match it to its choice.
  expect(readLastPaymentMethods()).toEqual([pix?.value])
})

test('paper gets plain letters, and its lines keep their width', () => {
  // One ellipsis becomes three dots on paper, so letters must be replaced before the blanks are
  // counted. Both lines come to 20: 11 + 5 + 4 and 9 + 7 + 4.
  const write = (isForPaper: boolean) => String(new ReportText(20, isForPaper).sides('“Débito”…', '1,00'))
  expect([write(true), write(false)]).toEqual(['\n"Debito"...     1,00', '“Débito”…       1,00'])
})

test('a day lists the cashiers closed on it, and those opened on it that are still open', async () => {
  const yesterday = at('22:00:00', '2026-03-01')
  const cashiercontrol = [
    { idcashiercontrol: 'night', opened: yesterday, closed: at('06:00:00') },
    { idcashiercontrol: 'forgotten', opened: yesterday },
    { idcashiercontrol: 'open', opened: at('08:30:00'), user_name: 'Ana' },
  ]
  await openReports({ cashiercontrol })
  // The array must match in length too, which proves that 'forgotten' is left out: it was opened
  // the day before and never closed. \s also matches the no-break spaces of the label.
  expect(await listCashierChoices(DAY)).toMatchObject([
    { value: 'night' },
    { value: 'open', label: expect.stringMatching(/^Ana\s{5}Abertura: 08h30\s{5}Em aberto \(parcial\)$/) },
  ])
})
