import type { AppThunk } from '@/core/store'
import { sumOf } from '@/helper/Function/lists'
import { formatMoney, parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PaymentMethodRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PaymentMethodAdjustment, PromotionSummary } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD } from '@/type/sale'
import { perUnit } from './perUnit'
import { getLineNetCents, splitByLargestRemainder, toCents } from './splitCents'
import { takesSharedPromotion } from './spreadPromotionValue'

const takesAdjustment = {
  discount: takesSharedPromotion,
  surcharge: (line: SaleProduct) => !line.cancelled && !isFromServiceOrder(line),
}

/**
 * Works out the discount or surcharge of the chosen method on what remains to pay, and puts it on the lines. An order of a
 * marketplace has been charged there already.
 */
export function computePaymentMethodAdjustment(paymentMethod: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(clearPaymentMethodAdjustment())
    const terms = getAdjustmentTerms(paymentMethod)
    const { SceneSale } = getState()
    const { productList } = SceneSale
    const remaining = toCents(SceneSale.totalRemaining)
    if (!terms || remaining <= 0 || isMarketplaceSale(SceneSale)) return

    const lines = productList.filter(line => !line.cancelled)
    const total = sumOf(lines.map(getLineNetCents))
    const touched = sumOf(lines.filter(takesAdjustment[terms.type]).map(getLineNetCents))
    const fraction = total === 0 ? 0 : (terms.rate / 100) * (touched / total)
    const cents = Math.round(remaining * fraction)
    if (cents <= 0) return

    const { idpaymentmethod, name } = paymentMethod
    const line = describePaymentMethodAdjustment({ ...terms, cents, name })
    await dispatch(setPaymentMethodAdjustment({ idpaymentmethod, name, ...terms, fraction, cents, line }))
  }
}

function getAdjustmentTerms({
  discountpercentage,
  surchargepercentage,
}: PaymentMethodRecord): Pick<PaymentMethodAdjustment, 'type' | 'rate'> | null {
  const discount = parseNumber(discountpercentage) ?? 0
  if (discount > 0 && discount < 100) return { type: 'discount', rate: discount }
  const surcharge = parseNumber(surchargepercentage) ?? 0
  return surcharge > 0 && surcharge <= 100 ? { type: 'surcharge', rate: surcharge } : null
}

/** The text of an adjustment in the promotion summary. */
export function describePaymentMethodAdjustment({
  type,
  rate,
  cents,
  name,
}: Pick<PaymentMethodAdjustment, 'type' | 'rate' | 'cents' | 'name'>): string {
  const word = type === 'discount' ? 'Desconto' : 'Acréscimo'
  const percent = String(roundDecimals(rate, 2)).replace('.', ',')
  return `${word} de ${percent}% (${formatMoney(cents / 100)}) no pagamento com ${name}.`
}

/** Takes one line out of the method's summary, as often as it was put in once, and adds another. */
export function replaceSummaryLine(
  summary: PromotionSummary,
  previousLine: string | null | undefined,
  line: string | null = null,
): PromotionSummary {
  const lines = [...summary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]]
  const position = previousLine ? lines.indexOf(previousLine) : -1
  if (position >= 0) lines.splice(position, 1)
  if (line) lines.push(line)
  return { ...summary, [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: lines }
}

/** Holds an adjustment until its payment is added, with its text in the summary in place of the previous one. */
export function setPaymentMethodAdjustment(
  adjustment: PaymentMethodAdjustment,
  previousLine: string | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const promotionSumary = replaceSummaryLine(getState().SceneSale.promotionSumary, previousLine, adjustment.line)
    dispatch(updateSaleReducer({ paymentMethodAdjustment: adjustment, promotionSumary }))
    await dispatch(spreadPaymentMethodAdjustments(adjustment))
  }
}

export function clearPaymentMethodAdjustment(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodAdjustment: held, promotionSumary } = getState().SceneSale
    if (!held) return
    dispatch(
      updateSaleReducer({
        paymentMethodAdjustment: null,
        promotionSumary: replaceSummaryLine(promotionSumary, held.line),
      }),
    )
    await dispatch(spreadPaymentMethodAdjustments(null))
  }
}

/** Spreads the adjustments that the payments earned, and the one held, over the lines: always all of them afresh. */
export function spreadPaymentMethodAdjustments(adjustment: PaymentMethodAdjustment | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, paymentList } = getState().SceneSale
    const held = (type: PaymentMethodAdjustment['type']) => (adjustment?.type === type ? adjustment.cents : 0)
    const discount = sumOf(paymentList.map(payment => toCents(payment.paymentmethod_discount))) + held('discount')
    const surcharge = sumOf(paymentList.map(payment => toCents(payment.paymentmethod_surcharge))) + held('surcharge')

    // The share of a discount that a line already carries is room for the new one.
    const room = productList.map(line =>
      takesAdjustment.discount(line) ? getLineNetCents(line) + toCents(line.prorated_paymentmethod_discount) : 0,
    )
    const discounted = carryShares(productList, 'discount', splitOverWeights(Math.min(discount, sumOf(room)), room))
    // The surcharge goes by what the discount leaves of the lines.
    const weights = discounted.map(line => (takesAdjustment.surcharge(line) ? getLineNetCents(line) : 0))
    dispatch(
      updateSaleReducer({ productList: carryShares(discounted, 'surcharge', splitOverWeights(surcharge, weights)) }),
    )
  }
}

/** A discount is a part of the line's promotion, and a surcharge of its surcharge. */
const FIELDS = {
  discount: ['total_promotion', 'unit_promotion', 'prorated_paymentmethod_discount'],
  surcharge: ['total_surcharge', 'unit_surcharge', 'prorated_paymentmethod_surcharge'],
} as const

/** The lines with these shares in place of those that they carry. */
function carryShares(
  lines: readonly SaleProduct[],
  type: PaymentMethodAdjustment['type'],
  shares: readonly number[],
): SaleProduct[] {
  const [total, unit, share] = FIELDS[type]
  return lines.map((line, index) => {
    const cents = shares[index] ?? 0
    const carried = line[share] ?? 0
    if (cents === 0 && carried === 0) return line
    const sum = roundDecimals((line[total] ?? 0) - carried + cents / 100, 4)
    return { ...line, [total]: sum, [unit]: perUnit(sum, line.quantity), [share]: cents / 100 }
  })
}

/** A line without weight takes nothing, not even when there is no other. */
const splitOverWeights = (amount: number, weights: readonly number[]) =>
  sumOf(weights) === 0 ? weights.map(() => 0) : splitByLargestRemainder(amount, weights)
