/** What a customer owes the shop, as the Portal tells it. Dates are YYYY-MM-DD, amounts in reais. */

export interface CustomerBills {
  idcustomer: string
  customername: string
  customercpfcnpj: string
  totalpending: number
  installments: {
    financecode: string
    documentnumber: string
    installment: string
    installments: string
    issuedate: string
    duedate: string
    totalinstallment: number
  }[]
}

export interface CustomerStatement {
  customername: string
  customercpfcnpj: string
  /** The first day of the period. */
  cutoffDate: string
  periodDays: number
  initialBalance: number
  /** Of type "credit" for a payment; any other is a charge. */
  entries: { date: string; type: string; documentnumber: string; value: number }[]
}

/** In the order in which the arrows step through them. */
export const CUSTOMER_STATEMENT_PERIODS = [
  { value: 0, label: 'Tudo (completo)' },
  { value: 30, label: 'Últimos 30 dias' },
  { value: 180, label: 'Últimos 6 meses' },
  { value: 365, label: 'Últimos 12 meses' },
  { value: 1825, label: 'Últimos 5 anos' },
] as const

export const FIRST_STATEMENT_PERIOD = 365
