// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { SettingsPatch } from '@/type/HelperSettings'
import { decodePrintout } from '../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../standins/shell/stubShell'
import { printStatement } from './printStatement'
import { printExchangeCoupons, printWithdrawalVia } from './printTickets'

/**
 * Opens a sale on a 48-column network printer and collects the trimmed lines of each raw print
 * job. The given settings are spread last, so a test can override any default, such as the
 * columns.
 */
async function openPrinter(printer: SettingsPatch['printer'], operation = 'sale') {
  const jobs: string[][] = []
  stubShell(async (name: string, { bytes }: { bytes: string }) => {
    if (name === 'print_raw') jobs.push(decodePrintout(Buffer.from(bytes, 'latin1')).lines.map(line => line.trim()))
  })
  const iddocument = 'sale'
  // Two portions of one extra: the ticket is expected to name it on two lines, not with a
  // quantity.
  const complements = JSON.stringify({ Extra: { Bacon: { quantity: 2 } } })
  const pizzasnapshot = JSON.stringify({ flavors: [{ fraction: '1/1', name: 'Calabresa' }] })
  const { dispatch } = await openTestSale({
    settings: {
      printer: { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48, ...printer },
    },
    records: {
      document: [
        {
          iddocument,
          operation,
          document_number: 12,
          withdrawal_number: 7,
          created: new Date(2026, 2, 2, 9, 5),
        },
      ],
      documentproduct: [
        { iddocumentproduct: 'a', iddocument, sequential: 2, product_name: 'QUEIJO', unit: 'KG', quantity: 1.25 },
        {
          iddocumentproduct: 'b',
          iddocument,
          sequential: 1,
          product_name: 'LANCHE',
          unit: 'UN',
          quantity: 2,
          complements,
        },
        {
          iddocumentproduct: 'c',
          iddocument,
          sequential: 3,
          product_name: 'PIZZA',
          unit: 'UN',
          quantity: 1,
          pizzasnapshot,
        },
      ],
    },
  })
  // Keeps the product lines, which contain " x ", and the complements, which start with "+". It is
  // a function because the jobs arrive after openPrinter has returned.
  return { dispatch, jobs, items: () => jobs.map(lines => lines.filter(line => / x |^\+/.test(line))) }
}

test('each piece gets a ticket, and what is weighed one for all that was paid', async () => {
  const { dispatch, jobs, items } = await openPrinter({ individualizeProductsOnWithdrawVia: true })
  await dispatch(printWithdrawalVia('sale'))
  const snack = ['1 UN x LANCHE', '+ Extra: Bacon', '+ Extra: Bacon']
  // The records are stored out of order, so this also checks the sorting by sequential. Two snacks
  // become two tickets, 1,250 KG of cheese stays on one and the pizza gets one: four jobs.
  expect(items()).toEqual([snack, snack, ['1,250 KG x QUEIJO'], ['1 UN x PIZZA']])
  // Index 2 is the cheese ticket. It shows that a later ticket repeats the password and the
  // document's number, with 7 padded to 07 and 12 to 000012.
  expect(jobs[2]).toEqual(
    expect.arrayContaining(['SENHA DE RETIRADA: 07', 'Num: 000012  Data: 02/03/2026  Hora: 09:05:00']),
  )
})

test('the withdrawal ticket of an unpaid quotation says so: no goods are handed out for it', async () => {
  const { dispatch, jobs } = await openPrinter({}, 'budget')
  await dispatch(printWithdrawalVia('sale'))
  // The heading is written with a cedilla in the source but expected without it on paper.
  expect(jobs[0]).toEqual(expect.arrayContaining(['VIA DE RETIRADA', 'ORCAMENTO']))
})

test('an exchange coupon that hides its items is one coupon', async () => {
  const { dispatch, items } = await openPrinter({
    hideProductsOnExchangeCoupon: true,
    individualizeProductsOnExchangeCoupon: true,
  })
  await dispatch(printExchangeCoupons('sale'))
  // Hiding wins over splitting: there is one job, and its item list is empty.
  expect(items()).toEqual([[]])
})

test('a statement fits narrow paper, its payments counting negative', async () => {
  // With 33 columns the document column is at its minimum of 6, which is why the payment's label
  // is expected as "Pagame".
  const { dispatch, jobs } = await openPrinter({ columns: 33 })
  const entries = [
    { date: '2026-03-02', type: 'debit', documentnumber: 'F-1', value: 80 },
    { date: '2026-03-09', type: 'credit', documentnumber: '', value: 30 },
  ]
  // The balance runs from 100: the debit of 80 makes it 180 and the credit of 30 brings it to 150,
  // which is also the final balance.
  await dispatch(printStatement({ customername: 'Joana', initialBalance: 100, entries }))
  expect(jobs[0]).toEqual(
    expect.arrayContaining([
      '02/03 F-1       +80,00     180,00',
      '09/03 Pagame    -30,00     150,00',
      'Saldo final: R$ 150,00',
    ]),
  )
})
