import { askPermission } from '@/core/permission/askPermission'
import { hasPermission, isPermissionWithheld } from '@/core/permission/hasPermission'
import type { AppState, AppThunk } from '@/core/store'
import { isParsableBalanceLabel } from '@/device/scale/scaleLabel'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { openPizzaAssembly } from '@/order/pizza/pizzaAssembly'
import { askPriceList } from '@/payment/customer/askPriceList'
import { getChargedPrice, isPriceListAsked } from '@/payment/pricing/getChargedPrice'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { ProductRecord } from '@/type/database'
import type { SaleChange } from '@/type/SceneSale'
import { SALEMODEL_CATALOG, SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PRODUCT_PRICE } from '@/type/sale'
import { askForEntry } from './askForEntry'
import { confirmProduct } from './confirmProduct'
import { isSoldByWeight } from './isSoldByWeight'
import { priceByTotalValue } from './priceByTotalValue'
import { readProductsWithCodes } from './productCodes'
import { refuseEntry } from './refuseEntry'
import { resetProduct } from './resetProduct'
import { notifyStaleScanDiscarded, requestScanHold } from './scanQueue'

const UNAVAILABLE = 'Produto indisponível para venda'

/** Everything that a second pass, after an answer of the operator, needs to begin again. */
interface Selection {
  product: ProductRecord
  code: string | null
  askQuantity: boolean
  permissionGranted: boolean
  isSameSale: () => boolean
}

/**
 * Decides whether the product may be sold here and now, fixes its price for this sale and goes on to `confirmProduct`.
 * Without a code the product is entered by touch.
 */
export function selectProduct(
  product: ProductRecord | null,
  code: string | null = null,
  askQuantity = false,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!product) return
    const isSameSale = watchSale(getState)
    await dispatch(selectInTurn({ product, code, askQuantity, permissionGranted: false, isSameSale }))
  }
}

const selectInTurn = (selection: Selection) => runSaleCommand(select(selection))

function select(asked: Selection): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const current = await readAfresh(asked)
    if (!current) {
      dispatch(refuseEntry(UNAVAILABLE, asked.product.name))
      return
    }
    const selection = { ...asked, product: current }
    const { product, code } = selection
    const { idproduct } = product
    sendScanDiagnostic('select-start', { idproduct, code })
    if (isOutlived(selection, 'selecao do produto')) return

    if (dispatch(refuseToGuest(selection))) return
    if (await dispatch(openPizzaAssembly(product))) return
    if (dispatch(askSupervisor(selection)) || (await dispatch(askForPriceList(selection)))) return
    const price = await getChargedPrice(getState(), product)
    if (isOutlived(selection, 'consulta do preco')) return

    const isSoldByValue = parsePositiveNumber(getState().SceneSale.productTotalValue) !== null
    const purchase = isSoldByValue ? priceByTotalValue(getState(), product, price ?? 0) : null
    if (purchase && 'refusal' in purchase) {
      dispatch(refuseEntry(purchase.refusal, product.name))
      return
    }
    const { general } = getState().HelperSettings
    const entry: SaleChange = {
      product,
      productPrice: price,
      ...(code === null ? { productEntryMethod: null } : { productCode: code }),
      ...(purchase && {
        productPrice: purchase.price,
        productQuantity: purchase.quantity,
        productQuantityInformed: true,
        productPriceBeforeManualEdit: purchase.priceBeforeManualEdit,
        productSplitQuantity: purchase.splitQuantity,
      }),
    }
    sendScanDiagnostic('select-state-written', { idproduct, price: entry.productPrice })

    const askQuantity = selection.askQuantity && general.saleModel !== SALEMODEL_SELFCHECKOUT && mayMultiply()
    if (product.variable_price && !purchase) {
      dispatch(askForEntry(STATUS_WAITING_PRODUCT_PRICE, { ...entry, askQuantity }))
      return
    }
    dispatch(updateSaleReducer(entry))
    await dispatch(confirmProduct(askQuantity))
  }
}

/**
 * A button shows what was known when its category was opened. The store may have changed the price since, or sell the
 * product no more: null.
 */
async function readAfresh({ product, code }: Selection): Promise<ProductRecord | null> {
  if (code !== null) return product
  const [current] = await readProductsWithCodes([product.idproduct])
  return current?.active ? current : null
}

/** The sale for which the product was chosen has ended: the operator hears of it, and nothing more is written. */
function isOutlived({ product, isSameSale }: Selection, stage: string): boolean {
  if (isSameSale()) return false
  sendScanDiagnostic('select-stale-abort', { idproduct: product.idproduct, stage })
  notifyStaleScanDiscarded(product.name, stage)
  return true
}

/** Customers type no prices and have no scale, unless the shop gave them one. */
function refuseToGuest({ product, code }: Selection): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { general, balance } = HelperSettings
    const isTable = general.saleModel === SALEMODEL_CATALOG
    const isWithoutScale = general.saleModel === SALEMODEL_SELFCHECKOUT && !general.enableBalanceProductOnSelfCheckout
    if (!isTable && !isWithoutScale) return false
    const needsWeighing =
      isWithoutScale && isSoldByWeight(product) && !isParsableBalanceLabel(code ?? SceneSale.productCode, balance)
    if (!product.variable_price && !needsWeighing) return false
    dispatch(refuseEntry(UNAVAILABLE))
    return true
  }
}

/** True when a supervisor has to allow the sale first; the selection then begins again. */
function askSupervisor(selection: Selection): AppThunk<boolean> {
  return (dispatch, getState) => {
    const supervisedAs = selection.permissionGranted ? null : getSupervisedKind(getState(), selection.product)
    if (!supervisedAs) return false
    dispatch(
      askPermission(
        'can_sell_variable_price_product',
        () => dispatch(selectInTurn({ ...selection, permissionGranted: true })),
        () => dispatch(resetProduct()),
        `${supervisedAs}: ${escapeHtml(selection.product.name)}`,
      ),
    )
    return true
  }
}

/** True when this shop chooses a price list for every sale and this one has none yet. */
function askForPriceList(selection: Selection): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    if (!isPriceListAsked(HelperSettings) || SceneSale.selectedPriceList) return false
    requestScanHold()
    dispatch(askPriceList(() => dispatch(selectInTurn(selection))))
    return true
  }
}

/** What the supervisor reads when this operator may not sell the product alone; null when he may. */
function getSupervisedKind({ HelperSettings }: AppState, product: ProductRecord): string | null {
  if (HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT) return null
  if (!isPermissionWithheld('can_sell_variable_price_product')) return null
  const miscProductIds = (HelperSettings.general.miscProductIds ?? []).map(String)
  if (miscProductIds.length) return miscProductIds.includes(product.idproduct) ? 'Produto diversos' : null
  return product.variable_price ? 'Produto de preço variável' : null
}

function mayMultiply(): boolean {
  const user = getLoggedUser()
  return !user || hasPermission(user, 'can_multiply_product')
}
