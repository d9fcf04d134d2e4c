/*
 * Changes the quantity of a sale line, by single steps or by a typed number. Each command checks
 * the line, builds a changed copy and gives it to storeLine, which writes it and has the wholesale
 * prices applied again. Where reductions are recorded, a smaller quantity first needs a
 * ReductionInfo; if that cannot be had at once, the command ends without touching the line and is
 * run again with the info. The typed path takes its quantity and its line index from the sale
 * state, so both must be there before changeLineQuantity runs.
 */
import type { AppThunk } from '@/core/store'
import { registerDiscountDenied } from '@/helper/Function/audit/registerSuspiciousAction'
import { uniqueValues } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { syncWholesalePrices, updatePreSaleProduct } from '@/order/presale/preSaleProducts'
import { isPizzaItem, PIZZA_QUANTITY_MESSAGE } from '@/order/rules/isPizzaItem'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { checkItemLimits, getItemSurchargeForQuantity, isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { changeReturnedQuantity } from '@/sale/engine/document/restoreReturnLine'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { ReductionInfo } from '@/sale/item/confirmProductQuantity'
import { findStockRefusal } from '@/sale/item/findStockRefusal'
import { refuseEntry } from '@/sale/item/refuseEntry'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  calculateGrantedDiscount,
  getMaxDiscountPercent,
  isDiscountWithinLimit,
  raisesGrantedShare,
} from '@/sale/totals/discountLimit'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_PRESALECOLLECTOR, STATUS_WAITING_PRODUCT_QUANTITY } from '@/type/sale'
import { findLineIndex } from './findLineIndex'
// biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
import { buildRemovedQuantityRecord, isQuantityReductionRecorded, requestQuantityReduction } from './quantityReduction'
import { rescaleLine, stepQuantity } from './rescaleLine'

const COMBO_LINE_TEXT = 'Este item faz parte de um combo e não pode ser editado individualmente.'

/** True, and the operator knows why, for a line whose quantity is not its own. */
function refuseQuantityChange(line: SaleProduct): AppThunk<boolean> {
  return dispatch => {
    if (dispatch(refuseServiceOrderItemChange(line))) return true
    if (!isComboItem(line)) return false
    dispatch(updateSaleReducer({ interactiveError: COMBO_LINE_TEXT }))
    return true
  }
}

/** Puts the changed line, and the piece taken out of it, into the sale, at the prices that its quantities earn. */
function storeLine(changed: SaleProduct, removed: SaleProduct | null = null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Both lists are read here, not taken from the caller, because the caller may have awaited a
    // permission or a stock answer since its own snapshot. The line is matched by internal_uuid
    // for the same reason.
    const { productList, removedProductList } = getState().SceneSale
    dispatch(
      updateSaleReducer({
        productList: productList.map(line => (line.internal_uuid === changed.internal_uuid ? changed : line)),
        ...(removed && { removedProductList: [...removedProductList, removed] }),
      }),
    )
    // Must follow the write: it is given no lines, so it works on the list that the state holds.
    await dispatch(applyWholesalePrices())
  }
}

/**
 * Gives the message for a broken limit, or null. The surcharge is worked out for the new quantity,
 * since that is the one being judged.
 */
function findLimitExcess(line: SaleProduct, quantity: number): AppThunk<string | null> {
  return (_dispatch, getState) => {
    const { general } = getState().HelperSettings
    return checkItemLimits(quantity, line.price, general, getItemSurchargeForQuantity(line, quantity))
  }
}

/** No more of a line comes back than the customer still has of it. */
function findReturnExcess({ productListForReturn }: SceneSaleState, line: SaleProduct, quantity: number) {
  // The sold line is found by its sequential number, converted because the comparison is strict.
  // With 3 sold, 3 may come back and 4 is refused; a line without a sold counterpart is not
  // limited here.
  const sold = productListForReturn.find(({ sequential }) => Number(sequential) === line.sequential_origin)
  return sold && quantity > sold.quantity ? 'Não se devolve mais do que foi vendido.' : null
}

/** What is given back keeps its share of what was paid, up and down. */
const takeStep = (line: SaleProduct, quantity: number, { productListForReturn }: SceneSaleState): SaleProduct =>
  line.sequential_origin ? changeReturnedQuantity(line, quantity, productListForReturn) : stepQuantity(line, quantity)

/** One unit less; the last one is cancelled, not taken away. */
export function decreaseProductQuantity(
  index: number | null,
  lineUuid: string | null = null,
  info: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const position = findLineIndex(sale.productList, index, lineUuid)
    const line = sale.productList[position]
    if (!line || line.cancelled || dispatch(refuseQuantityChange(line))) return
    // A quantity of 1 or less is left as it is and only the sound plays: 1.5 becomes 0.5, and the
    // next press changes nothing.
    if (line.quantity > 1) {
      // Rounding removes binary residue: 1.1 - 1 would otherwise be stored as 0.10000000000000009.
      const quantity = roundDecimals(line.quantity - 1, 6)
      let removed: SaleProduct | null = null
      if (isQuantityReductionRecorded(sale, settings.general.saleModel)) {
        const request = { kind: 'decrease', index: position, productInternalUuid: line.internal_uuid } as const
        const permission = info ?? (await dispatch(requestQuantityReduction(request)))
        // Null means that the question is still open or was handed on. Nothing may be stored now,
        // as the same decrease runs again with the info.
        if (!permission) return
        removed = buildRemovedQuantityRecord(line, line.quantity, quantity, permission)
      }
      await dispatch(storeLine(takeStep(line, quantity, sale), removed))
    }
    playSound('productPlusMinus')
  })
}

/** One unit more, as far as the terminal's limits allow it. */
export function increaseProductQuantity(index: number | null, lineUuid: string | null = null): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const line = sale.productList[findLineIndex(sale.productList, index, lineUuid)]
    if (!line || line.cancelled || dispatch(refuseQuantityChange(line))) return
    const quantity = roundDecimals(line.quantity + 1, 6)
    // The first message found wins and the later checks are skipped, so the awaited stock check
    // comes last. It is asked about the added unit, not the whole quantity.
    const interactiveError =
      findReturnExcess(sale, line, quantity) ??
      dispatch(findLimitExcess(line, quantity)) ??
      (await findStockRefusal(getState(), line, quantity - line.quantity))
    if (interactiveError) {
      dispatch(updateSaleReducer({ interactiveError }))
      return
    }
    await dispatch(storeLine(takeStep(line, quantity, sale)))
    playSound('productPlusMinus')
  })
}

/** Opens the quantity entry for a line. */
export function editLineQuantity(index: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const line = getState().SceneSale.productList[index]
    if (!line || dispatch(refuseServiceOrderItemChange(line))) return
    // The quantity is emptied so that an earlier entry is not taken for this line. Nothing changes
    // on the line until changeLineQuantity reads the new entry.
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT_QUANTITY,
        selectedProductListEditingIndex: index,
        productQuantity: null,
      }),
    )
  }
}

/** Gives the line being edited the quantity that was typed. */
export function changeLineQuantity(
  done: () => unknown = () => {},
  info: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const state = getState()
    const { SceneSale: sale, HelperSettings: settings } = state
    // An entry that gives no number counts as 0, and so gets the message that asks for a quantity
    // instead of the one about an invalid quantity.
    const typed = parseNumber(sale.productQuantity) ?? 0
    if (typed <= 0 || !isValidItemQuantity(typed)) {
      const interactiveError = typed > 0 ? 'Quantidade inválida para o produto' : 'Informe a quantidade do produto'
      dispatch(updateSaleReducer({ interactiveError }))
      return
    }

    // Without an index, -1 finds no line, and the entry is refused as an unknown product.
    const index = sale.selectedProductListEditingIndex ?? -1
    const line = sale.productList[index]
    const refuse = (message: string) => dispatch(refuseEntry(message, line?.product_name))
    if (!line) return refuse('Produto não encontrado')
    // The refusal has just put its message into the state, so it is read afresh; the sale snapshot
    // above is older than it.
    if (dispatch(refuseServiceOrderItemChange(line))) return refuse(getState().SceneSale.interactiveError)
    if (isComboItem(line)) return refuse(COMBO_LINE_TEXT)
    if (isPizzaItem(line) && !Number.isInteger(typed)) return refuse(PIZZA_QUANTITY_MESSAGE)
    const quantity = roundDecimals(typed, 3)
    // Stock is asked about the difference, which is negative for a reduction: from 5 to 2 it is
    // -3.
    const excess =
      dispatch(findLimitExcess(line, quantity)) ?? (await findStockRefusal(state, line, quantity - line.quantity))
    if (excess) return refuse(excess)

    // Unlike the plus and minus steps, a typed quantity scales the discount: 10 on one unit
    // becomes 20 on two, or 5 on half a unit, unless the line is worth less.
    const changed = rescaleLine(line, quantity)
    // A copy of the list, so the discount is judged as it would become while the state still holds
    // the old line.
    const productList = sale.productList.with(index, changed)
    const permissionUser = sale.selectedProductEditingPermissionUser
    const raisesDiscount = raisesGrantedShare(
      calculateGrantedDiscount(sale.productList),
      calculateGrantedDiscount(productList),
    )
    // The limit matters only where the change raises the granted share. With lines of 50 and 60
    // and a discount of 10 on the first, doubling it moves the share from 10 of 110 to 20 of 160,
    // or 12.5%, which a limit of 10% refuses.
    if (raisesDiscount && !isDiscountWithinLimit(state, { productList, permissionUser })) {
      registerDiscountDenied('quantidade', {
        scope: 'document',
        product: line,
        limitPercent: getMaxDiscountPercent(settings, permissionUser),
        limitSource: Number(permissionUser?.max_discount_percent) > 0 ? 'user' : 'store',
        userSynchronizedAt: settings.synchronization.userSynchronizedAt,
      })
      return refuse('Com esta quantidade, o desconto já concedido passa do máximo permitido.')
    }

    let removed: SaleProduct | null = null
    if (quantity < line.quantity && isQuantityReductionRecorded(sale, settings.general.saleModel)) {
      const stopEditing = () => dispatch(resetProduct())
      // The user who allowed the edit goes along, so that one who may also cancel items is not
      // asked for again. The request carries no quantity: the typed one has to stay in the state
      // for the second run, which is why the entry is reset only further down.
      const permission =
        info ?? (await dispatch(requestQuantityReduction({ kind: 'edit', index }, stopEditing, permissionUser)))
      if (!permission) return
      removed = buildRemovedQuantityRecord(line, line.quantity, quantity, permission)
    }
    // Read again because the checks above may have awaited; the older snapshot could drop an index
    // added meanwhile.
    const { alteredProductIndexList } = getState().SceneSale
    dispatch(
      updateSaleReducer({
        alteredProductIndexList: uniqueValues([...alteredProductIndexList, index]),
        selectedProductListIndex: null,
      }),
    )
    dispatch(resetProduct())
    await dispatch(storeLine(changed, removed))
    done()
    if (settings.general.saleModel !== SALEMODEL_PRESALECOLLECTOR) return
    // Compares the list before wholesale prices were applied with the one in the state when the
    // callback runs, so lines repriced by this change can be told apart.
    const syncPrices = () => syncWholesalePrices(productList, getState().SceneSale.productList)
    await dispatch(updatePreSaleProduct(changed, syncPrices))
  })
}
