/*
 * Decides which question the operator must answer next before a product entry can become a line,
 * and how much of the product is being sold. The checks run in a fixed order and the first open
 * one wins, so a caller can ask again after each answer until null comes back. For price,
 * complements, note and customer name, null in the state means not answered yet. Quantity works
 * differently: it is recognised by a flag or by its value. The state is only read here.
 */
import type { AppState } from '@/core/store'
import { isParsableBalanceLabel } from '@/device/scale/scaleLabel'
import { parseJson } from '@/helper/Function/json'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { hasScale } from '@/helper/Function/product/hasScale'
import { isFractionalProduct } from '@/helper/Function/product/units'
import type { ProductRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { isSoldByWeight } from './isSoldByWeight'

type EntryState = Pick<AppState, 'SceneSale' | 'HelperSettings'>

/** The first thing that the operator still has to tell about the product being entered; null when it can be sold. */
export function getMissingData(state: EntryState, product: ProductRecord, askQuantity: boolean): is.SaleStatus | null {
  const { SceneSale, HelperSettings } = state
  const { general, presale } = HelperSettings
  if (SceneSale.productPrice === null) return is.STATUS_WAITING_PRODUCT_PRICE
  // A unit product may need no question at all, in which case the checks below still run.
  if (!isQuantityGiven(SceneSale)) {
    const status = getQuantityQuestion(state, product, askQuantity)
    if (status) return status
  }
  // Comes after the quantity step, so an entry without a quantity is first asked for its weight.
  if (isLabelWeightToCheck(state, product)) return is.STATUS_WAITING_LABEL_WEIGHT_CHECK
  if (SceneSale.productComplements === null && hasComplements(product)) return is.STATUS_WAITING_PRODUCT_COMPLEMENTS
  if (SceneSale.productNote === null && (general.askForProductNote || product.add_note_on_sale)) {
    return is.STATUS_WAITING_PRODUCT_NOTE
  }
  // An empty name is an answer too.
  if (SceneSale.selectedPreSale && presale.askCustomerName === 'product' && SceneSale.productCustomerName === null) {
    return is.STATUS_WAITING_CUSTOMER_NAME
  }
  return null
}

/** What is being sold of the product: one, unless a quantity came with it. */
export function getEntryQuantity(entry: Pick<SceneSaleState, 'productQuantity' | 'productQuantityInformed'>): number {
  // The flag matters here too: a typed 0 that was marked as informed yields 0, while an unmarked 0
  // yields 1.
  return isQuantityGiven(entry) ? roundDecimals(parseNumber(entry.productQuantity), 6) : 1
}

function isQuantityGiven({
  productQuantity,
  productQuantityInformed,
}: Pick<SceneSaleState, 'productQuantity' | 'productQuantityInformed'>): boolean {
  // A bare 0 or 1 counts as given only when the flag says so; 3 or 0.5 counts by itself. A value
  // that cannot be parsed is treated as 0.
  return productQuantityInformed || ![0, 1].includes(parseNumber(productQuantity) ?? 0)
}

function getQuantityQuestion(
  { SceneSale, HelperSettings }: EntryState,
  product: ProductRecord,
  askQuantity: boolean,
): is.SaleStatus | null {
  const { balance } = HelperSettings
  if (isSoldByWeight(product)) {
    // The scale is read only when one is set up and the code is not itself a readable label;
    // otherwise the weight is asked from the operator.
    return hasScale(HelperSettings) && !isParsableBalanceLabel(SceneSale.productCode, balance)
      ? is.STATUS_WAITING_FOR_BALANCE_READING
      : is.STATUS_WAITING_PRODUCT_WEIGHT
  }
  if (isFractionalProduct(product)) return is.STATUS_WAITING_PRODUCT_WEIGHT
  return askQuantity ? is.STATUS_WAITING_PRODUCT_QUANTITY : null
}

/**
 * All conditions must hold at once. A missing label weight counts as 0, which leaves nothing to
 * compare.
 */
function isLabelWeightToCheck({ SceneSale, HelperSettings }: EntryState, product: ProductRecord): boolean {
  const { general } = HelperSettings
  return (
    !SceneSale.labelWeightChecked &&
    !SceneSale.comboCurrentItem &&
    general.enableBalanceLabelWeightCheck &&
    hasScale(HelperSettings) &&
    general.saleModel !== is.SALEMODEL_SELFCHECKOUT &&
    isSoldByWeight(product) &&
    (SceneSale.labelWeight ?? 0) > 0
  )
}

function hasComplements({ complementgroups }: ProductRecord): boolean {
  const groups = parseJson(complementgroups)
  // Anything that does not parse to a non-empty array means that there is nothing to choose.
  return Array.isArray(groups) && groups.length > 0
}
