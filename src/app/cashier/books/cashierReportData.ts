import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { sumBy } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type {
  CashierControlMovementRecord,
  CashierControlRecord,
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
  PaymentMethodRecord,
} from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

/** Everything that happened in a shift, as its report reads it. */
export interface CashierReportData {
  cashier: CashierControlRecord
  isPartial: boolean
  end: Date
  sales: DocumentRecord[]
  budgets: DocumentRecord[]
  services: DocumentRecord[]
  returns: DocumentRecord[]
  /** Of the sales and services in force. */
  payments: DocumentPaymentRecord[]
  /** Those of the budgets too. */
  lines: DocumentProductRecord[]
  movements: CashierControlMovementRecord[]
  methods: PaymentMethodRecord[]
}

export const sumAmounts = <Row>(rows: readonly Row[], amountOf: (row: Row) => unknown): number =>
  roundDecimals(
    sumBy(rows, row => parseNumber(amountOf(row) as string | number | null) ?? 0),
    3,
  )

export async function readCashierReportData(
  settings: HelperSettings,
  idcashiercontrol: string,
): Promise<CashierReportData> {
  if (!idcashiercontrol) {
    throw new Error('Não foi possível identificar a chave de controle do fechamento de caixa.')
  }
  const cashier = await db.cashiercontrol.get(idcashiercontrol)
  if (!cashier) throw new Error('Registro de controle de caixa não encontrado para impressão.')

  const { enableOperatorChange, mergeSaleAndBudget } = settings.cashier
  const end = cashier.closed ?? trustedNow()
  const inShift = await db.document.where('created').between(cashier.opened, end, true, false).toArray()
  const documents = enableOperatorChange ? inShift.filter(document => document.iduser === cashier.iduser) : inShift
  const ofOperation = (operation: string) => documents.filter(document => document.operation === operation)

  const sales = mergeSaleAndBudget ? documents : ofOperation('sale')
  const services = mergeSaleAndBudget ? [] : ofOperation('service')
  const budgets = mergeSaleAndBudget ? [] : ofOperation('budget')
  const activeIdsOf = (rows: DocumentRecord[]) => rows.filter(row => row.status === 'active').map(row => row.iddocument)
  const paidIds = activeIdsOf([...sales, ...services])
  const movements = await db.cashiercontrolmovement.where({ idcashiercontrol }).toArray()
  return {
    cashier,
    isPartial: !cashier.closed,
    end,
    sales,
    budgets,
    services,
    returns: ofOperation('sale-return'),
    payments: await db.documentpayment.where('iddocument').anyOf(paidIds).toArray(),
    lines: await db.documentproduct
      .where('iddocument')
      .anyOf([...paidIds, ...activeIdsOf(budgets)])
      .toArray(),
    movements: movements.sort((a, b) => Number(a.created) - Number(b.created)),
    methods: (await db.paymentmethod.toArray()).sort((a, b) => Number(a.sequence ?? 0) - Number(b.sequence ?? 0)),
  }
}

/** What a payment method brought, took and should hold. */
export interface MethodFigures {
  opening: number
  closing: number
  income: number
  expense: number
  reinforcement: number
  bleed: number
  cashRefund: number
  sales: number
  saleCount: number
  expected: number
  difference: number
}

export async function readMethodFigures(
  { cashier, movements, payments }: CashierReportData,
  { idpaymentmethod }: PaymentMethodRecord,
): Promise<MethodFigures> {
  const { idcashiercontrol } = cashier
  const stated = (await db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray()).filter(
    row => row.idpaymentmethod === idpaymentmethod,
  )
  const ownPayments = payments.filter(payment => payment.idpaymentmethod === idpaymentmethod)
  const amounts = (rows: { amount: number }[]) =>
    roundDecimals(
      sumAmounts(rows, row => row.amount),
      2,
    )
  const moved = (operation: string) =>
    amounts(movements.filter(row => row.idpaymentmethod === idpaymentmethod && row.operation === operation))
  const figures = {
    opening: amounts(stated.filter(row => row.operation === 'open')),
    closing: amounts(stated.filter(row => row.operation === 'close')),
    income: moved('income'),
    expense: moved('expense'),
    reinforcement: moved('reinforcement'),
    bleed: moved('bleed'),
    cashRefund: moved('cash-refund'),
    sales: roundDecimals(
      sumAmounts(ownPayments, payment => payment.total_payment),
      2,
    ),
    saleCount: ownPayments.length,
  }
  const received = figures.opening + figures.sales + figures.income + figures.reinforcement
  const expected = roundDecimals(received - figures.expense - figures.bleed - figures.cashRefund, 2)
  return { ...figures, expected, difference: roundDecimals(figures.closing - expected, 2) }
}
