/*
 * Turns an amount in reais or a percentage into cents, splits it over the lines by their net
 * price, and writes the new lines and the sale's status in one update. The thunk handles refusal,
 * permission and the audit record, while the split itself is a pure function of the lines. The
 * lines are read from the store only when the surcharge is applied, so a wait for a permission
 * does not bring back old ones.
 */
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { sumOf } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { refuseSaleAdjustmentWithServiceOrder } from '@/order/rules/refuseSaleAdjustmentWithServiceOrder'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange } from '@/type/SceneSale'
import { STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { perUnit } from './perUnit'
import { splitByLargestRemainder, takePercent, toCents } from './splitCents'

export interface SaleSurchargeOptions {
  skipPermission?: boolean
  keepStatus?: boolean
  serviceFee?: boolean
}

/** The cents of a line by which it gets its part of a surcharge. */
function getSurchargeWeight({ price, quantity, total_discount, total_promotion }: SaleProduct): number {
  // Two units at 10 with a discount of 3 and a promotion of 1 weigh 1600 cents. Surcharges already
  // on the line are left out, so a new one is not charged on top of them. A line given away beyond
  // its price weighs 0, not less.
  return Math.max(0, toCents(price * quantity - total_discount - total_promotion))
}

/**
 * The value is in reais for 'value' and in percent of the summed weights for 'percent'.
 */
interface Surcharge {
  value: number
  type: 'value' | 'percent'
  isDeliveryFee: boolean
  serviceFee?: boolean
}

/** The lines with the surcharge, in place of the one before. */
export function spreadSurcharge(
  productList: SaleProduct[],
  { value, type, isDeliveryFee, serviceFee = false }: Surcharge,
): SaleProduct[] {
  const lines = productList.filter(line => !line.cancelled)
  const weights = lines.map(getSurchargeWeight)
  // Ten percent on weights of 3000 and 1000 gives 400 cents, which split into 300 and 100.
  const amount = type === 'percent' ? takePercent(sumOf(weights), value) : toCents(value)
  const shares = splitByLargestRemainder(amount, weights)
  // Keyed by the line object itself, so the lookup below must go over the same objects; cancelled
  // lines have no entry and come back untouched.
  const shareOf = new Map(lines.map((line, index) => [line, (shares[index] ?? 0) / 100]))
  return productList.map(line => {
    const share = shareOf.get(line)
    if (share === undefined) return line
    // The old total is not read, so a second call replaces the first. The payment method's part is
    // added back because carryShares later subtracts it from this total.
    const total = roundDecimals(share + (line.prorated_paymentmethod_surcharge ?? 0), 4)
    // The percent flag decides what happens on a cancellation: moveSurchargeOffCancelledLines
    // hands on only shares without it. A service fee counts as a percentage even when given in
    // reais.
    return {
      ...line,
      total_surcharge: total,
      unit_surcharge: perUnit(total, line.quantity),
      prorated_surcharge: share,
      prorated_delivery_fee: isDeliveryFee ? share : 0,
      prorated_service_fee: serviceFee ? share : 0,
      prorated_surcharge_percent: type === 'percent' || serviceFee,
    }
  })
}

/** Spreads a surcharge, a delivery fee or a service fee over the lines, in place of the one before. */
export function applySaleSurcharge(
  value: number,
  valueType?: 'value' | 'percent',
  silent = false,
  isDeliveryFee = false,
  { skipPermission = false, keepStatus = false, serviceFee = false }: SaleSurchargeOptions = {},
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setInteractiveHuman(''))
    if (dispatch(refuseSaleAdjustmentWithServiceOrder())) return
    const type = valueType ?? getState().SceneSale.typeOfValueEntered

    // Also handed to askPermission, where it changes nothing but the status.
    const leave = (change: SaleChange = {}) => {
      const { saleStatus, lastSaleStatus } = getState().SceneSale
      const statusBefore =
        lastSaleStatus === STATUS_WAITING_PRODUCT ? STATUS_WAITING_PRODUCT : STATUS_WAITING_PAYMENT_METHOD
      dispatch(updateSaleReducer({ ...change, saleStatus: keepStatus ? saleStatus : statusBefore }))
    }
    const apply = (iduserpermission: string | null) => {
      if (!silent) {
        const action = isDeliveryFee ? 'apply-delivery-fee-document' : 'apply-surcharge-document'
        registerSuspiciousAction(action, { value, iduserpermission })
      }
      const { productList } = getState().SceneSale
      leave({ productList: spreadSurcharge(productList, { value, type, isDeliveryFee, serviceFee }) })
    }

    // Without a permission the store is changed before the promise resolves; otherwise the promise
    // does not wait for the answer.
    if (skipPermission) apply(null)
    else dispatch(askPermission('can_apply_surcharge_document', user => apply(user.iduser), leave))
  }
}
