/*
 * Checks a sale and puts its amounts in order before it is stored. Discounts too large for their
 * line are spread over the others, the operation to store is settled, and money paid beyond the
 * total becomes change. The two thunks write to the sale in the store, while the validation only
 * reads it. Whatever can't be put right is thrown as an error with a message for the cashier.
 */
import type { AppThunk } from '@/core/store'
import { shouldIssueNfeOnSaleReturn } from '@/fiscal/rules/returnNfe'
import { db } from '@/helper/Database/database'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { applyDocumentDiscount } from '@/payment/pricing/applyDocumentDiscount'
import { sumKeptDiscounts } from '@/payment/pricing/keptDiscounts'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import { isTefPayment, isTefReversed } from '@/tef/tefPayments'
import type { PaymentMethodRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_BUDGET, OPERATION_SALE, OPERATION_SALE_RETURN, type SaleOperation } from '@/type/sale'
import { isExchangeCreditPayment } from './splitPaymentsByKind'

const activeLines = (lines: SaleProduct[]) => lines.filter(line => !line.cancelled)
/**
 * The line's total wins over unit times quantity, even when it is 0, as in netLineTotals.
 */
const discountOf = (line: SaleProduct) => line.total_discount ?? (line.unit_discount ?? 0) * line.quantity
const promotionOf = (line: SaleProduct) => line.total_promotion ?? (line.unit_promotion ?? 0) * line.quantity
/**
 * A discount equal to the price still passes: 10.00 off a line of 10.00 is fine, 10.01 is not.
 * Surcharges are not counted in its favour.
 */
const isOverDiscounted = (line: SaleProduct) =>
  roundDecimals(discountOf(line) + promotionOf(line), 2) > roundDecimals(line.price * line.quantity, 2)
const sumDiscounts = (lines: SaleProduct[]) =>
  roundDecimals(
    sumBy(activeLines(lines), line => discountOf(line)),
    2,
  )

/** A line can't cost less than nothing: what is too much on one goes to the others, and the total stays. */
export function repairDiscounts(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList } = getState().SceneSale
    if (!activeLines(productList).some(isOverDiscounted)) return
    // Taken before the discount is applied again, to compare with the sum afterwards.
    const total = sumDiscounts(productList)
    // Kept discounts are not shared out: of 30 in total with 10 kept, 20 is spread.
    const shared = Math.max(0, roundDecimals(total - sumKeptDiscounts(productList), 2))
    await dispatch(applyDocumentDiscount(shared, true))
    // Read again, because productList above still holds the lines from before the change.
    const repaired = getState().SceneSale.productList
    if (activeLines(repaired).some(isOverDiscounted) || sumDiscounts(repaired) !== total) {
      throw new Error(
        'Não foi possível redistribuir o desconto entre os itens sem alterar o total da venda. Revise os descontos dos produtos antes de finalizar.',
      )
    }
  }
}

/**
 * With fiscal documents off this is false, even if the cashier asked for an NF-e.
 */
export function isReturnWithNfe(sale: SceneSaleState, settings: HelperSettings): boolean {
  return (
    sale.operation === OPERATION_SALE_RETURN &&
    settings.fiscal.active === true &&
    shouldIssueNfeOnSaleReturn(sale.returnOriginDocument, settings, sale.returnNfeRequested)
  )
}

/** The operation that the sale is stored under; throws the first reason why it can't be finished. */
export function validateSaleForFinalization(sale: SceneSaleState, settings: HelperSettings): SaleOperation {
  // The first check that fails is the message shown, so the order of the checks decides what the
  // cashier is told. Cancelled lines count for none of them.
  const lines = activeLines(sale.productList)
  if (sale.totalFinal <= 0) throw new Error('O total deve ser maior zero.')
  if (!lines.length) throw new Error('Deve haver ao menos 1 produto ativo.')

  // With budgets switched off, a budget is stored as a sale and so has to pass the payment checks
  // below.
  const isBudgetOff = sale.operation === OPERATION_BUDGET && !settings.budget.active
  const operation = isBudgetOff ? OPERATION_SALE : sale.operation
  // A return, or a budget without a service order, may go through unpaid.
  if (operation === OPERATION_SALE || (operation === OPERATION_BUDGET && sale.serviceOrder)) {
    if (!sale.paymentList.length) throw new Error('Deve haver ao menos 1 pagamento.')
    if (sale.totalRemaining > 0) throw new Error('Ainda existe valor restante a ser pago.')
  }
  // A cancellation that stopped halfway leaves its reversed cards in the sale.
  const reversed = sale.paymentList.find(isTefReversed)
  if (reversed) throw new Error(`O pagamento em ${reversed.name} já foi estornado. Cancele-o e cobre de novo.`)
  // Only a return that issues an NF-e needs the tax id; other returns pass without it.
  if (isReturnWithNfe(sale, settings) && !normalizeAlphanumeric(sale.customerCpfCnpj ?? '')) {
    throw new Error('A NF-e de devolução exige o CPF/CNPJ do cliente. Informe o cliente antes de finalizar.')
  }
  // One letter, accented ones included, or one digit is enough: "Pão" passes, "---" does not.
  const isNameless = (line: SaleProduct) => !/[a-z0-9à-ÿ]/i.test(line.product_name ?? '')
  if (settings.fiscal.active && operation !== OPERATION_BUDGET && lines.some(isNameless)) {
    throw new Error(
      'Há um produto sem nome válido cadastrado na venda. Corrija o cadastro do produto antes de finalizar - nome vazio ou sem letras/números impede a autorização fiscal.',
    )
  }
  return operation
}

/** Whether the shop hands money back from this payment. A card is charged anew instead, and so is what earned a discount. */
function givesChange(payment: SalePayment, method: PaymentMethodRecord | undefined): boolean {
  const isFixed = isTefPayment(payment) || isExchangeCreditPayment(payment) || Boolean(payment.paymentmethod_discount)
  // A method that isn't found gives NaN here, which counts as no change allowed.
  return Boolean(Number(method?.allowchange)) && !isFixed
}

/** What was paid beyond the total goes back as change, from the last payment that can give any. */
export function moveExcessToChange(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { operation, paymentList, totalFinal } = getState().SceneSale
    // Counted in whole cents, so the subtraction is exact: 8.00 paid on 5.00 leaves 300. A return
    // never has an excess.
    const paid = sumBy(paymentList, payment => toCents(payment.value))
    let excess = operation === OPERATION_SALE_RETURN ? 0 : paid - toCents(totalFinal)
    if (excess <= 0) return

    // bulkGet answers in the order of the keys, with undefined for a missing one, so
    // methods[index] belongs to payments[index].
    const methods = await db.paymentmethod.bulkGet(paymentList.map(payment => payment.idpaymentmethod))
    const payments = [...paymentList]
    // Goes from the last payment back and stops once the excess is used up. With debit 4 and then
    // cash 4 on a total of 5, the cash keeps 1 and gives 3 back.
    for (let index = payments.length - 1; index >= 0 && excess > 0; index -= 1) {
      const payment = payments[index]
      if (!payment || !givesChange(payment, methods[index])) continue
      // No payment gives back more than its own value, so none falls below zero.
      const moved = Math.min(excess, toCents(payment.value))
      // Value and change move by the same amount, so the change grows by exactly what the payment
      // loses. A new object is made because the one in the store must not be altered.
      payments[index] = {
        ...payment,
        value: (toCents(payment.value) - moved) / 100,
        change: (toCents(payment.change) + moved) / 100,
      }
      excess -= moved
    }
    // A payment that went back entirely as change leaves the list.
    const left = payments.filter(payment => toCents(payment.value) > 0)
    // Thrown before the dispatch, so a refused sale keeps its payments untouched. The message
    // names the last payment still holding value.
    if (excess > 0) {
      throw new Error(
        `Os pagamentos lançados passam do total da venda (${formatMoney(excess / 100)}). ` +
          `Cancele o pagamento em ${left.at(-1)?.name} e cobre o valor correto.`,
      )
    }
    dispatch(updateSaleReducer({ paymentList: left }))
  }
}
