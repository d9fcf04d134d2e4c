/** The Portal's books of what customers owe. */

import * as v from 'valibot'
import { filledText, number, numeric, text } from '@/helper/Function/lenientFields'
import { read } from '@/sync/client/answerShapes'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { CustomerBills, CustomerStatement } from '@/type/customerBills'

const READ_LIMIT_MS = 15_000
/**
 * A settlement may take twice as long as a read. Running out of time does not tell whether the
 * Portal settled the bills.
 */
const SETTLE_LIMIT_MS = 30_000

/**
 * Keeps the first ten characters, so '2030-05-31T00:00:00' becomes '2030-05-31'; a value that is
 * no string reads as an empty one.
 */
const day = v.fallback(
  v.pipe(
    v.string(),
    v.transform(date => date.slice(0, 10)),
  ),
  '',
)

/**
 * v.object drops keys that are not listed, so a further field of the answer has to be added here
 * before a caller can see it.
 */
const BILLS = v.object({
  idcustomer: filledText,
  customername: text,
  customercpfcnpj: text,
  totalpending: numeric,
  installments: v.array(
    v.object({
      ...v.entriesFromList(['financecode', 'documentnumber', 'installment', 'installments'], text),
      issuedate: day,
      duedate: day,
      totalinstallment: numeric,
    }),
  ),
})

const STATEMENT = v.object({
  customername: text,
  customercpfcnpj: text,
  cutoffDate: day,
  initialBalance: number,
  entries: v.array(v.object({ date: day, type: text, documentnumber: text, value: numeric })),
})

/**
 * An absent value reads as null, so a settlement whose answer names no value still succeeds.
 */
const SETTLEMENT = v.object({ settledValue: v.nullish(numeric, null) })

export async function fetchCustomerBills(cpfcnpj: string): Promise<CustomerBills> {
  const answer = await server.get('customer/finance/list', { cpfcnpj }, { timeout: READ_LIMIT_MS })
  return read(BILLS, requireAnswer(answer).data)
}

export async function fetchCustomerStatement(question: {
  idcustomer?: string
  cpfcnpj?: string
  periodDays: number
}): Promise<CustomerStatement> {
  const answer = await server.get('customer/finance/statement', question, { timeout: READ_LIMIT_MS })
  // The schema does not read the period from the answer, so the one asked for is put back beside
  // the entries.
  return { ...read(STATEMENT, requireAnswer(answer).data), periodDays: question.periodDays }
}

/** Answers the value that the Portal settled, where it says so. Sent once: a repeated request would settle again. */
export async function settleCustomerBills(payment: PortalFields): Promise<number | null> {
  const answer = await server.post('customer/finance/pay', payment, { redundance: false, timeout: SETTLE_LIMIT_MS })
  return read(SETTLEMENT, requireAnswer(answer).data).settledValue
}
