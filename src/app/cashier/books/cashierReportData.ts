/*
 * Gathers what the report of one cashier shift shows. The shift is loaded by its id, its documents
 * are read once and split by operation, and the ids of the active ones then select the payments
 * and product lines. A missing id or an unknown shift throws before any document is read. A shift
 * that is still open gives a partial report that ends at the current time.
 */
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isActive } from '@/payment/records/documentKinds'
import { readDocumentRows, readPayments } from '@/payment/records/readDocumentRows'
import type {
  CashierControlMovementRecord,
  CashierControlRecord,
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
  PaymentMethodRecord,
} from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { listPaymentMethodsInOrder } from './paymentMethods'
import { type CashierBalances, readCashierBalances } from './readCashierBalances'
import { readShiftDocuments } from './readShiftPayments'

/** Everything that happened in a shift, as its report reads it. */
export interface CashierReportData {
  cashier: CashierControlRecord
  isPartial: boolean
  end: Date
  /**
   * Not narrowed to active documents here, unlike the returns.
   */
  sales: DocumentRecord[]
  budgets: DocumentRecord[]
  services: DocumentRecord[]
  /** The active returns only. */
  returns: DocumentRecord[]
  /** The payments of the active sales and services. */
  payments: DocumentPaymentRecord[]
  /** The lines of the active sales, services and budgets. */
  lines: DocumentProductRecord[]
  movements: CashierControlMovementRecord[]
  methods: PaymentMethodRecord[]
  balanceOf: CashierBalances
}

export const NO_PAYMENT_METHOD = 'Sem forma de pagamento'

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
  const documents = await readShiftDocuments(cashier, enableOperatorChange === true)
  const ofOperation = (operation: string) => documents.filter(document => document.operation === operation)
  // When merged, whatever is not a return counts as a sale, and the other two lists stay empty so
  // that nothing appears twice: a sale of 50 and a budget of 30 are two sales and no budget.
  const sales = mergeSaleAndBudget ? documents.filter(row => row.operation !== 'sale-return') : ofOperation('sale')
  const services = mergeSaleAndBudget ? [] : ofOperation('service')
  const budgets = mergeSaleAndBudget ? [] : ofOperation('budget')

  const activeIdsOf = (rows: DocumentRecord[]) => rows.filter(isActive).map(row => row.iddocument)
  // Unmerged budgets are left out, so their payments are not read, though their lines are. Merged
  // ones are among the sales and bring both.
  const paidIds = activeIdsOf([...sales, ...services])
  const period = { start: cashier.opened, end: cashier.closed }
  return {
    cashier,
    isPartial: !cashier.closed,
    end: cashier.closed ?? trustedNow(),
    sales,
    budgets,
    services,
    returns: ofOperation('sale-return').filter(isActive),
    payments: await readPayments(paidIds, period),
    lines: await readDocumentRows(db.documentproduct, [...paidIds, ...activeIdsOf(budgets)], period),
    movements: await db.cashiercontrolmovement.where({ idcashiercontrol }).sortBy('created'),
    methods: await listPaymentMethodsInOrder(),
    balanceOf: await readCashierBalances(cashier, settings.cashier),
  }
}
