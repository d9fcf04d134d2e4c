import { toCents } from '@/sale/totals/splitCents'
import type { CustomerStatement } from '@/type/customerBills'

/** The entries of a statement with the balance after each; what the customer paid counts negative. */
export function getStatementRows({ initialBalance = 0, entries = [] }: Partial<CustomerStatement>) {
  let balance = toCents(initialBalance)
  const rows = entries.map(({ date, type, documentnumber, value }) => {
    const isCredit = type === 'credit'
    const cents = isCredit ? -toCents(value) : toCents(value)
    balance += cents
    return {
      date,
      isCredit,
      document: isCredit ? 'Pagamento de contas' : documentnumber,
      sign: cents < 0 ? '-' : '+',
      amount: Math.abs(cents) / 100,
      balance: balance / 100,
    }
  })
  return { rows, finalBalance: balance / 100 }
}
