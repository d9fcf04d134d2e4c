import type { AppState, AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { buildAssembledPizza, showPizzaError } from '@/order/pizza/pizzaAssembly'
import { joinChoices } from '@/order/rules/complementGroups'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getProductEntryMethod } from '@/sale/state/getProductEntryMethod'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import type { ProductRecord } from '@/type/database'
import type { SaleEntry } from '@/type/SaleProduct'
import {
  type SaleStatus,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_LABEL_WEIGHT_CHECK,
  STATUS_WAITING_PRODUCT_WEIGHT,
} from '@/type/sale'
import { addProduct } from './addProduct'
import { askForEntry } from './askForEntry'
// biome-ignore lint/suspicious/noImportCycles: a weight or a combo's next child confirms the product again
import { enterCombo, getComboFields, processComboQueue } from './enterCombo'
import { finishEntry } from './finishEntry'
import { getEntryQuantity, getMissingData } from './getMissingData'
import { getNewestCode, readProductCodes } from './productCodes'
import { resetProduct } from './resetProduct'
// biome-ignore lint/suspicious/noImportCycles: a weight or a combo's next child confirms the product again
import { checkLabelWeight, readProductWeightFromScale } from './scaleReadings'

/**
 * Completes the product being entered. It asks for what is still missing, one thing at a time, and each answer calls it
 * again from the top; then it adds the product to the sale.
 */
export function confirmProduct(askQuantity = false): AppThunk<Promise<void>> {
  const confirm: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { SceneSale } = getState()
    const { product } = SceneSale
    sendScanDiagnostic('confirm-start', { idproduct: product?.idproduct, saleStatus: SceneSale.saleStatus })
    if (!product?.idproduct) {
      dispatch(resetProduct())
      return
    }

    const missing = getMissingData(getState(), product, askQuantity)
    if (missing) {
      await dispatch(askForMissingData(missing))
      return
    }
    const priced = await priceWithChoices(getState())
    if ('refusal' in priced) {
      dispatch(showPizzaError(priced.refusal))
      return
    }
    const quantity = getEntryQuantity(SceneSale)
    const isCombo = product.product_type === 'combo' && !SceneSale.comboCurrentItem
    await dispatch(isCombo ? enterCombo(product, quantity, priced.price) : enterProduct(product, quantity, priced))
  }
  return runSaleCommand(confirm, { joinAs: 'confirmProduct' })
}

function askForMissingData(missing: SaleStatus): AppThunk<Promise<void>> {
  return async dispatch => {
    const isOnScale = missing === STATUS_WAITING_FOR_BALANCE_READING
    // The 1 that stands for "no quantity given" is no weight: a second Enter would sell a whole kilogram.
    const isWeight = isOnScale || missing === STATUS_WAITING_PRODUCT_WEIGHT
    dispatch(askForEntry(missing, isWeight ? { productQuantity: null } : {}))
    if (isOnScale) await dispatch(readProductWeightFromScale())
    if (missing === STATUS_WAITING_LABEL_WEIGHT_CHECK) await dispatch(checkLabelWeight())
  }
}

/** Puts the completed product into the sale, an amount of money perhaps on two lines. */
function enterProduct(product: ProductRecord, quantity: number, priced: PricedEntry): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale } = getState()
    const { comboCurrentItem, productSplitQuantity } = SceneSale
    const entry: SaleEntry = {
      product,
      code: await getLineCode(product, SceneSale.productCode),
      entryMethod: getProductEntryMethod(SceneSale),
      quantity,
      ...priced,
      price_before_manual_edit: SceneSale.productPriceBeforeManualEdit,
      note: SceneSale.productNote,
      complements: joinChoices(comboCurrentItem?.complements ?? null, SceneSale.productComplements),
      customer_name: SceneSale.productCustomerName ?? (SceneSale.selectedPreSale && SceneSale.customerName),
      ...getComboFields(comboCurrentItem),
    }
    sendScanDiagnostic('confirm-adding', { idproduct: product.idproduct, quantity, price: priced.price })

    const splitEntry = comboCurrentItem || !productSplitQuantity ? null : getSplitEntry(entry, productSplitQuantity)
    if (splitEntry) entry.stockCheckQuantity = quantity + splitEntry.quantity
    const isFirstEntry = SceneSale.productList.length === 0
    const outcome = await dispatch(addProduct(entry))
    if (!outcome.added) return
    if (splitEntry) await dispatch(addProduct(splitEntry))
    await dispatch(comboCurrentItem ? processComboQueue() : finishEntry(isFirstEntry))
  }
}

type PricedEntry = { price: number; pizzasnapshot: object | null }

/** The unit price with everything that was chosen for it; written back to the entry it would count twice. */
async function priceWithChoices(state: AppState): Promise<PricedEntry | { refusal: string }> {
  const { productPrice, productComplements, pizzaDraft } = state.SceneSale
  if (pizzaDraft) {
    const pizza = await buildAssembledPizza(state, productComplements)
    return pizza.ok ? { price: pizza.unitPrice, pizzasnapshot: pizza.snapshot } : { refusal: pizza.message }
  }
  return { price: (productPrice ?? 0) + getComplementsPrice(productComplements), pizzasnapshot: null }
}

const SHORTEST_LINE_CODE = 7

/** A line carries the product's EAN rather than the short code that the counter types. */
async function getLineCode(product: ProductRecord, code: string | null): Promise<string | null> {
  if (code && code.length >= SHORTEST_LINE_CODE) return code
  const eans = (await readProductCodes(product)).filter(({ codetype }) => codetype === 'ean13')
  return getNewestCode(eans)?.code ?? code
}

/** The units of an amount of money that cost one cent less. */
function getSplitEntry(entry: SaleEntry, quantity: number) {
  return { ...entry, quantity, price: roundDecimals((entry.price ?? 0) - 0.01, 2), stockCheckQuantity: 0 }
}
