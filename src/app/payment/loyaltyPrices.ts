import { type AppThunk, showFastMessage } from '@/core'
import { roundDecimals } from '@/helper/Function'
import { isFromServiceOrder, isPizzaItem } from '@/order'
import { calculateSaleTotals, goToPayment, runSaleCommand, updateSaleReducer } from '@/sale/engine'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { isComboItem } from './comboLines'
import { getComplementsPrice } from './getComplementsPrice'
import { isMarketplaceSale } from './isMarketplaceSale'
import { getLowestPrice, getSalePriceListIds } from './priceLists'
import { applyWholesalePrices, removeWholesalePrice } from './wholesalePrices'

/** The prices of the customer whom the sale knows: price lists, fidelity and VIP. */

/** Gives a VIP customer's lines their price. This terminal identifies no VIP customer yet, so no line has one. */
export function applyVipPrices(): AppThunk<Promise<boolean>> {
  return async () => false
}

/** Looks the customer up in the fidelity club and among the VIP customers; neither answers this terminal yet. */
export function identifyLoyaltyCustomer(_cpfCnpj: string): AppThunk<Promise<void>> {
  return async () => {}
}

/** Takes the CPF/CNPJ typed for fidelity and VIP prices; the sale goes on without them here. */
export function confirmFidelityCpfCnpj(cpfCnpj: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!cpfCnpj) return
    done()
    await dispatch(skipFidelityCpfCnpj())
    showFastMessage('Este caixa ainda não consulta a fidelidade e os preços VIP.', 'warning')
  }
}

/** Goes on without identifying the customer, back to the payment when the question came from there. */
export function skipFidelityCpfCnpj(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isPaymentNext = getState().SceneSale.nextSaleStatus === STATUS_WAITING_PAYMENT_METHOD
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveHumanIn: '', interactiveHumanOut: '' }))
    if (isPaymentNext) await dispatch(goToPayment())
  }
}

export function identifyVipCustomer(_cpfCnpj: string | null): AppThunk<Promise<void>> {
  return async () => {}
}

/** Takes the price list that the customer's record names; customers aren't registered at this terminal yet. */
export function applyPriceListByCpfCnpj(_cpfCnpj: string): AppThunk<Promise<void>> {
  return async () => {}
}

/** Prices the lines by the price lists that are open to the customer, or takes those prices back. */
export function applyPriceListsToSale(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { operation, productList, ...sale } = getState().SceneSale
    const priceListIds = getSalePriceListIds(sale)
    const hasPriceListPrices = productList.some(line => line.price_before_price_list)
    const isPriceFixed = operation === OPERATION_SALE_RETURN || isMarketplaceSale(sale)
    if (isPriceFixed || (priceListIds.length === 0 && !hasPriceListPrices)) return

    const priced = new Map<SaleProduct, SaleProduct>()
    for (const line of productList) priced.set(line, await priceByLists(line, priceListIds))
    // What was cancelled or changed while the prices were read stays so.
    const current = getState().SceneSale.productList
    dispatch(updateSaleReducer({ productList: current.map(line => priced.get(line) ?? line) }))
    await dispatch(calculateSaleTotals())
    await dispatch(applyWholesalePrices())
    await dispatch(applyVipPrices())
  })
}

async function priceByLists(current: SaleProduct, priceListIds: readonly string[]): Promise<SaleProduct> {
  const line = removeWholesalePrice(current)
  const keepsPrice =
    isComboItem(line) || isFromServiceOrder(line) || isPizzaItem(line) || Boolean(line.price_before_manual_edit)
  if (keepsPrice) return line

  const base = line.price_before_price_list || line.price
  const complementsPrice = getComplementsPrice(line.complements)
  const product = { idproduct: line.idproduct, price: base - complementsPrice }
  const price = roundDecimals(((await getLowestPrice(product, priceListIds)) ?? product.price) + complementsPrice, 2)
  if (price < base) return { ...line, price, price_before_price_list: base }
  return line.price_before_price_list ? { ...line, price: base, price_before_price_list: null } : line
}
