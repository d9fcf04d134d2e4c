/*
 * Puts an operator's surcharge on the chosen line, or takes it off, while keeping apart what the
 * line bears of the whole sale or of a payment. The typed value becomes reais and is checked
 * against the highest total for an item before permission is asked. Once allowed, the line is
 * looked up again by uuid and its own surcharge takes the place of the sale's. The line's total
 * includes all these parts, so each change rebuilds it from them.
 */
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { roundDecimals } from '@/helper/Function/numbers'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { checkItemLimits } from '@/payment/pricing/itemLimits'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { perUnit } from '@/sale/totals/perUnit'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION } from '@/type/sale'
import { toReais } from './discountCaps'

/** What of its surcharge comes from the whole sale, such as a delivery fee, or from a payment. */
function getSaleSurcharge(line: SaleProduct): number {
  const { prorated_surcharge = 0, prorated_delivery_fee = 0, prorated_service_fee = 0 } = line
  // The largest is taken, not the sum, because one fee may stand in two fields: a delivery fee of
  // 4 that is also the prorated surcharge counts as 4, not 8. The part of a payment is separate
  // and is added.
  return Math.max(prorated_surcharge, prorated_delivery_fee, prorated_service_fee) + getPaymentSurcharge(line)
}

const getPaymentSurcharge = (line: SaleProduct) => line.prorated_paymentmethod_surcharge ?? 0

const setTotal = (line: SaleProduct, total: number): SaleProduct => {
  // The unit value is derived from the rounded total, so that both fields describe the same
  // amount.
  const total_surcharge = roundDecimals(total, 4)
  return { ...line, total_surcharge, unit_surcharge: perUnit(total_surcharge, line.quantity) }
}

/**
 * The prorated fields are left alone, as they still explain what remains. A surcharge of 3 with no
 * prorated part becomes 0, while a delivery fee of 4 stays 4.
 */
const withoutOwnSurcharge = (line: SaleProduct) => setTotal(line, getSaleSurcharge(line))

/** A line has one kind of surcharge at a time, besides that of a payment: its own takes the place of the sale's. */
const withOwnSurcharge = (line: SaleProduct, surcharge: number): SaleProduct => ({
  ...setTotal(line, surcharge + getPaymentSurcharge(line)),
  prorated_surcharge: 0,
  prorated_delivery_fee: 0,
  prorated_service_fee: 0,
})

/** The lines with a surcharge on the selected one; 0 takes off what operators put there. */
export function withItemSurcharge(sale: SceneSaleState, value: number): SaleProduct[] {
  const { productList, selectedProductListIndex } = sale
  const index = selectedProductListIndex ?? -1
  const line = productList[index]
  // This must come before the replacement below, since with throws a RangeError for an index
  // outside the list.
  if (!line) return productList
  const surcharge = toReais(sale, value, line.price * line.quantity)
  // A new list is returned and the one in the state is not altered.
  return productList.with(index, surcharge > 0 ? withOwnSurcharge(line, surcharge) : withoutOwnSurcharge(line))
}

/**
 * Gives the selected line an operator surcharge; without a value, it keeps the one that stands on it, and so it does
 * until the new one is granted.
 */
export function applyItemSurcharge(value: number | null, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const index = sale.selectedProductListIndex ?? -1
    const line = sale.productList[index]
    // The selection is dropped only if it points at no line. In the other refusals the line stays
    // chosen.
    const refuse = (interactiveError: string) => {
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PRODUCT,
          interactiveError,
          ...(line === undefined && { selectedProductListIndex: null }),
        }),
      )
    }
    dispatch(setInteractiveHuman(''))
    if (!line) return refuse('Produto não encontrado')
    if (isComboItem(line)) return refuse('Este item faz parte de um combo e não pode receber acréscimo individual.')
    if (dispatch(refuseServiceOrderItemChange(line))) return

    // Null keeps the lines as they are, while zero or less takes off the operator's part. Neither
    // asks for permission or calls done.
    if (value === null || value <= 0) {
      const productList = value === null ? sale.productList : withItemSurcharge(sale, 0)
      dispatch(updateSaleReducer({ productList, selectedProductListIndex: null, saleStatus: STATUS_WAITING_PRODUCT }))
      return
    }
    const surcharge = toReais(sale, value, line.price * line.quantity)
    const { maxItemTotal } = settings.general
    // Only the new surcharge is counted, as it will replace the old one. With a maximum of 120, a
    // line of 100 takes 20 but not 20,01.
    const excess = checkItemLimits(line.quantity, line.price, { maxItemTotal }, surcharge)
    if (excess) {
      // Goes back to choosing the line first; the text follows as a change of its own, since the
      // cancelling thunk takes none.
      await dispatch(cancelItemSurchargeEntry())
      dispatch(updateSaleReducer({ interactiveError: excess }))
      return
    }

    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const grant = async (iduserpermission: string) => {
      // The callback is skipped when the line has disappeared while permission was asked, as
      // nothing was written then.
      if (await dispatch(grantSurcharge(line.internal_uuid, surcharge, iduserpermission))) done()
    }
    dispatch(
      askPermission(
        'can_apply_discount_item',
        user => grant(user.iduser),
        () => dispatch(cancelItemSurchargeEntry()),
      ),
    )
  }
}

/** False when the line is gone meanwhile. */
function grantSurcharge(lineUuid: string, value: number, iduserpermission: string): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Read anew and searched by uuid, because the list may have changed since the value was typed.
    const { productList } = getState().SceneSale
    const index = productList.findIndex(line => line.internal_uuid === lineUuid)
    const line = productList[index]
    if (!line) return false
    // A delivery or service fee that lay on this line is replaced here, but the surcharge of a
    // payment is carried over into the new total.
    const product = withOwnSurcharge(line, value)
    registerSuspiciousAction('apply-surcharge-item', { product, value, iduserpermission })
    dispatch(updateSaleReducer({ productList: productList.with(index, product), selectedProductListIndex: null }))
    return true
  }
}

/** Back to choosing the line, which keeps what it was granted. */
export function cancelItemSurchargeEntry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, selectedProductListIndex } = getState().SceneSale
    const index = selectedProductListIndex ?? -1
    const line = productList[index]
    // Without a line there is nothing to go back to, so the status becomes that of waiting for a
    // product and the stale index is cleared.
    if (!line) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, selectedProductListIndex: null }))
      return
    }
    if (dispatch(refuseServiceOrderItemChange(line))) return
    dispatch(setInteractiveHuman(''))
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
      }),
    )
  }
}
