/*
 * Changes how often a combo is sold by fitting its children anew for the new quantity and
 * exchanging all its lines at once. The old lines stay the source of what the fitting does not
 * know: base prices, surcharges, promotions and discounts given by the operator. A reduction may
 * first need a reason, and an increase must pass the item limits and the stock. Up to the single
 * update at the end nothing is written but an error text, so a refusal leaves the combo as it was.
 * Amounts are shared out in cents, so that their parts add up again.
 */
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { escapeHtml } from '@/helper/Function/text'
import { getComboItemDiscount } from '@/payment/pricing/comboLines'
import { checkItemLimits, getItemSurchargeForQuantity } from '@/payment/pricing/itemLimits'
import { applyComboGroupDiscount, getComboGroupDiscountCap } from '@/sale/engine/discount/discountCaps'
import {
  buildRemovedQuantityRecord,
  isQuantityReductionRecorded,
  requestQuantityReduction,
  // biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
} from '@/sale/engine/line/quantityReduction'
import { rescaleLine } from '@/sale/engine/line/rescaleLine'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { perUnit } from '@/sale/totals/perUnit'
import { splitWithinCaps, toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import type { ReductionInfo } from './confirmProductQuantity'
import { reportComboFailure } from './enterCombo'
import { findStockRefusal } from './findStockRefusal'
import { type FittedChild, fitComboChildren } from './fitComboChildren'

/** Sells more or fewer of a combo: its children are priced again, and operator discounts grow or shrink with it. */
export function changeComboQuantity(
  comboInstanceUuid: string,
  delta: number,
  permission: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const refuse = (interactiveError: string) => dispatch(updateSaleReducer({ interactiveError }))
    const oldLines = getInstanceLines(getState(), comboInstanceUuid)
    const [first] = oldLines
    if (!first?.idproductcombo) return
    const oldQuantity = first.comboQuantity ?? 1
    // The combo never falls below one: 2 with a delta of -5 becomes 1, and 1 with -1 stays 1,
    // which ends the command on the next line.
    const quantity = Math.max(1, oldQuantity + delta)
    if (quantity === oldQuantity) return

    const { SceneSale, HelperSettings } = getState()
    const isRecorded =
      quantity < oldQuantity && isQuantityReductionRecorded(SceneSale, HelperSettings.general.saleModel)
    // A permission that was passed in is used as it is; otherwise it is asked for, and without an
    // answer nothing changes.
    const info = isRecorded
      ? (permission ?? (await dispatch(requestQuantityReduction({ kind: 'combo', comboInstanceUuid, delta }))))
      : null
    if (isRecorded && !info) return

    const combo = await db.product.get(first.idproductcombo)
    if (!combo) return refuse('Não foi possível alterar a quantidade: produto do combo não encontrado.')
    // The price at which the combo was sold goes before today's catalogue price, so that a new
    // quantity does not reprice it unasked.
    const fitting = await fitComboChildren(
      combo,
      quantity,
      first.comboUnitPrice ?? combo.price,
      getBasePrices(oldLines),
    )
    if (!fitting.ok) {
      reportComboFailure(fitting, combo)
      return refuse(fitting.userMessage)
    }
    const { children } = fitting
    // Needed before the lines are built: `buildInstanceLines` drops a child that has no old line,
    // and the combo would lose it silently.
    if (!isSameComposition(children, oldLines)) {
      return refuse(
        `A composição deste combo (${escapeHtml(first.comboName)}) mudou desde que foi incluído na venda. Remova e inclua novamente para alterar a quantidade.`,
      )
    }

    const refittedLines = buildInstanceLines(children, oldLines, quantity)
    // A reduction skips both checks, so neither limits nor missing stock can hold it back.
    if (quantity > oldQuantity) {
      for (const line of refittedLines) {
        const surcharge = getItemSurchargeForQuantity(line, line.quantity)
        const message = checkItemLimits(line.quantity, line.price, HelperSettings.general, surcharge)
        if (message) return refuse(message)
      }
      for (const { idproduct, item_kind } of refittedLines) {
        const count = (lines: readonly SaleProduct[]) => mergeLines(lines, idproduct)?.quantity ?? 0
        // Counted over all lines of the product, and only what is new: from 2 to lines of 3 and 1
        // it is 2, for either line.
        const added = count(refittedLines) - count(oldLines)
        const message = await findStockRefusal(getState(), { idproduct, item_kind }, added)
        if (message) return refuse(message)
      }
    }
    // The operator's discount follows the quantity: 300 cents on 2 combos become 450 on 3, or 150
    // on 1.
    const newLines = carryOperatorDiscount(refittedLines, oldLines, cents =>
      Math.round((cents * quantity) / oldQuantity),
    )
    const removed = info ? buildRemovedRecords(oldLines, newLines, info) : []

    // The state is read again, because the sale may have changed during the waits above.
    dispatch(updateSaleReducer(replaceInstanceLines(getState(), oldLines, newLines, removed)))
    playSound('productPlusMinus')
  })
}

function getInstanceLines({ SceneSale }: AppState, comboInstanceUuid: string): SaleProduct[] {
  return SceneSale.productList.filter(line => !line.cancelled && line.comboInstanceUuid === comboInstanceUuid)
}

/** What each child cost before the combo's adjustment of single units. */
function getBasePrices(lines: readonly SaleProduct[]): Map<string, number> {
  const prices = new Map<string, number>()
  for (const { idproduct, comboBasePrice, price } of lines) {
    // Lines of one product can differ in price after the adjustment, so the highest counts: 9.99
    // and 10.00 give 10.00.
    prices.set(idproduct, Math.max(prices.get(idproduct) ?? 0, comboBasePrice ?? price))
  }
  return prices
}

function isSameComposition(children: readonly FittedChild[], lines: readonly SaleProduct[]): boolean {
  // Sets, because one product may lie on several lines; quantities are not compared. Without the
  // equal size a child that has left the combo would go unnoticed.
  const fitted = new Set(children.map(({ product }) => product.idproduct))
  const sold = new Set(lines.map(({ idproduct }) => idproduct))
  return fitted.size === sold.size && [...fitted].every(id => sold.has(id))
}

function buildInstanceLines(
  children: readonly FittedChild[],
  oldLines: readonly SaleProduct[],
  comboQuantity: number,
): SaleProduct[] {
  // The fitting may split a product into several children. The first keeps the identity of the old
  // line and all it carried, the others get a new one.
  const keptUuids = new Set<string>()
  return children.flatMap(child => {
    const whole = mergeLines(oldLines, child.product.idproduct)
    if (!whole) return []
    const isFirstOfProduct = !keptUuids.has(whole.internal_uuid)
    keptUuids.add(whole.internal_uuid)
    const ofProduct = children.filter(({ product }) => product.idproduct === whole.idproduct)
    const soldQuantity = sumBy(ofProduct, ({ quantity }) => quantity)
    const discount = child.discountCents / 100
    // What the line cost above or below its base is kept: sold at 12.00 on a base of 10.00, a
    // child now fitted at 9.50 costs 11.50.
    const ownDifference = whole.price - (whole.comboBasePrice ?? whole.price)
    // The order matters: the merged line comes first, then the carried amounts, then the fitted
    // values, each overwriting the one before. The discount is the combo's alone here;
    // `carryOperatorDiscount` adds the operator's afterwards.
    return {
      ...whole,
      ...carryOver(whole, soldQuantity, isFirstOfProduct, child.quantity),
      internal_uuid: isFirstOfProduct ? whole.internal_uuid : crypto.randomUUID(),
      quantity: child.quantity,
      price: roundDecimals(child.price + ownDifference, 6),
      comboBasePrice: child.price,
      comboDiscount: discount,
      total_discount: discount,
      unit_discount: roundDecimals(discount / child.quantity, 8),
      prorated_discount: 0,
      comboQuantity,
    }
  })
}

/** What a line carries besides its price and its discount. */
const CARRIED = [
  'total_surcharge',
  'prorated_surcharge',
  'prorated_delivery_fee',
  'prorated_service_fee',
  'prorated_paymentmethod_surcharge',
  'total_promotion',
  'prorated_paymentmethod_discount',
] as const satisfies readonly (keyof SaleProduct)[]

/** One product of the combo as if it lay on a single line; null when it lies on none. */
function mergeLines(lines: readonly SaleProduct[], idproduct: string): SaleProduct | null {
  const ofProduct = lines.filter(line => line.idproduct === idproduct)
  const [first] = ofProduct
  if (!first) return null
  // Only these fields are summed, a missing one as 0; everything else, the price included, is that
  // of the first line. Rounding removes the remainders of binary fractions.
  const sums = (['quantity', 'total_discount', ...CARRIED] as const).map(field => {
    const sum = sumBy(ofProduct, line => line[field] ?? 0)
    return [field, roundDecimals(sum, 6)]
  })
  return { ...first, ...Object.fromEntries(sums) }
}

/** The first line of a product takes over what its lines carried; fewer units have less of a percentage. */
function carryOver(whole: SaleProduct, soldQuantity: number, isFirstOfProduct: boolean, quantity: number) {
  // The units of all children of the product are compared, not those of one line, as a mere split
  // would otherwise look like a reduction. When more is sold, the amounts stay as they were.
  const left = soldQuantity < whole.quantity ? rescaleLine(whole, soldQuantity) : whole
  // Zero on the further lines, or the same surcharge would count once for each of them.
  const carried = (field: (typeof CARRIED)[number]) => (isFirstOfProduct ? (left[field] ?? 0) : 0)
  return {
    ...Object.fromEntries(CARRIED.map(field => [field, carried(field)])),
    unit_surcharge: perUnit(carried('total_surcharge'), quantity),
    unit_promotion: perUnit(carried('total_promotion'), quantity),
  }
}

/** Operator discounts of the instance, in proportion to its new quantity and within what the lines are worth. */
function carryOperatorDiscount(
  newLines: SaleProduct[],
  oldLines: readonly SaleProduct[],
  scale: (cents: number) => number,
): SaleProduct[] {
  let operatorCents = 0
  let proratedCents = 0
  for (const line of oldLines) {
    // The operator's part is what exceeds the combo's own discount: 5.00 in total with 3.00 from
    // the combo leaves 200 cents.
    const cents = Math.max(0, toCents(line.total_discount) - toCents(getComboItemDiscount(line)))
    operatorCents += cents
    proratedCents += Math.min(cents, toCents(line.prorated_discount))
  }
  // The prorated part is capped by the operator's, so it is zero here as well.
  if (operatorCents === 0) return newLines

  const indexes = newLines.map((_line, index) => index)
  const { capsCents } = getComboGroupDiscountCap(newLines, indexes)
  const shares = splitWithinCaps(scale(operatorCents), capsCents)
  // The shares just given serve as caps, so that no line has more prorated discount than operator
  // discount.
  const proratedShares = splitWithinCaps(scale(proratedCents), shares)
  return applyComboGroupDiscount(newLines, indexes, shares).map((line, index) => ({
    ...line,
    prorated_discount: (proratedShares[index] ?? 0) / 100,
  }))
}

/** One record for each product of which less is sold now. */
function buildRemovedRecords(
  oldLines: readonly SaleProduct[],
  newLines: readonly SaleProduct[],
  info: ReductionInfo,
): SaleProduct[] {
  return [...new Set(oldLines.map(({ idproduct }) => idproduct))].flatMap(idproduct => {
    const before = mergeLines(oldLines, idproduct)
    const quantity = mergeLines(newLines, idproduct)?.quantity ?? 0
    // Totals are compared, so a product that only moved between lines leaves no record; lines of 3
    // and 1 that become 2 give a single one, from 4 to 2.
    if (!before || quantity >= before.quantity) return []
    return [buildRemovedQuantityRecord(before, before.quantity, quantity, info)]
  })
}

/** The new lines stand where the first of the old ones stood; what pointed at a line still points at it. */
function replaceInstanceLines(
  { SceneSale }: AppState,
  oldLines: readonly SaleProduct[],
  newLines: readonly SaleProduct[],
  removed: readonly SaleProduct[],
) {
  const { productList, removedProductList, alteredProductIndexList } = SceneSale
  const { selectedProductListIndex, selectedProductListEditingIndex } = SceneSale
  const isOld = (line: SaleProduct | undefined) =>
    oldLines.some(({ internal_uuid }) => internal_uuid === line?.internal_uuid)
  // No old line stands before this one, so the position is the same in the list without them.
  const position = productList.findIndex(isOld)
  const others = productList.filter(line => !isOld(line))
  const nextList = others.toSpliced(position, 0, ...newLines)

  // In A, B1, B2, C, where the B lines become three, C moves from 3 to 4, while B1 and B2 both
  // lead to 1. An index without a line goes there too.
  const moveIndex = (index: number) => {
    const line = productList[index]
    return isOld(line) || !line ? position : nextList.indexOf(line)
  }
  const moveSelection = (index: number | null) => (index === null ? null : moveIndex(index))
  // Several altered indexes may now meet at the same position, hence the set around them.
  return {
    productList: nextList,
    removedProductList: [...removedProductList, ...removed],
    selectedProductListIndex: moveSelection(selectedProductListIndex),
    selectedProductListEditingIndex: moveSelection(selectedProductListEditingIndex),
    alteredProductIndexList: [...new Set(alteredProductIndexList.map(moveIndex))],
  }
}
