/*
 * Prints a customer's account as a table of date, document, signed value and running balance.
 * getStatementRows works out the rows and the final balance once, when the thunk is created; the
 * lines are laid out later, when printSlip calls back with a builder whose column count sets the
 * widths.
 */
import type { AppThunk } from '@/core/store'
import { cleanPrinterText } from '@/device/print/cleanPrinterText'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateIsoToBr, dateLibrary } from '@/helper/Function/dates'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { getStatementRows } from '@/payment/records/getStatementRows'
import type { CustomerStatement } from '@/type/customerBills'
import { printSlip } from './printSlip'

/** Date, value and balance, with a blank between all four columns. */
const FIXED_COLUMNS = 27

/**
 * The text is cleaned before it is cut and padded, so the width counts the characters that go to
 * the printer.
 */
const left = (text: string, width: number) => cleanPrinterText(text).slice(0, width).padEnd(width)
const right = (text: string, width: number) => text.slice(-width).padStart(width)

/** A customer's charges and payments of a period, with the balance after each. */
export function printStatement(statement: Partial<CustomerStatement>): AppThunk<Promise<void>> {
  const { customername = '', customercpfcnpj, cutoffDate, initialBalance = 0 } = statement
  const { rows, finalBalance } = getStatementRows(statement)
  return printSlip('EXTRATO DO CLIENTE', builder => {
    // The fixed part is 5 + 9 + 10 characters plus three blanks, 27 in all. Paper of 48 columns
    // leaves 21 for the document and 33 leaves 6; below 33 the column stays at 6 and the row is
    // wider than the paper.
    const documentWidth = Math.max(6, builder.columns - FIXED_COLUMNS)
    // Five characters of a date such as 02/03/2026 keep the day and the month.
    const row = (date: string, document: string, value: string, balance: string) =>
      [left(date, 5), left(document, documentWidth), right(value, 9), right(balance, 10)].join(' ')
    const today = dateLibrary(trustedNow()).format('DD/MM/YYYY')
    return [
      builder.centered(`Periodo: ${cutoffDate ? dateIsoToBr(cutoffDate) : '-'} a ${today}`),
      builder.line(),
      builder.text(`Cliente: ${customername}`),
      customercpfcnpj ? builder.text(`CPF/CNPJ: ${customercpfcnpj}`) : '',
      builder.line(),
      builder.text(row('Data', 'Documento', 'Valor', 'Saldo'), true),
      builder.text(row('', 'Saldo inicial', '', formatNumber(initialBalance))),
      ...rows.map(({ date, document, sign, amount, balance }) =>
        builder.text(row(dateIsoToBr(date), document, sign + formatNumber(amount), formatNumber(balance))),
      ),
      builder.line(),
      builder.text(`Saldo final: ${formatMoney(finalBalance)}`, true, builder.columns, 'right'),
      builder.feed(3),
    ]
  })
}
