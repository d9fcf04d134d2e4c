import { sumBy } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { isCounter } from '@/type/saleModels'

/** What tells who gave a line's discount: of a line in the sale, or of a stored one. */
export type DiscountedLine = Partial<
  Pick<
    SaleProduct,
    | 'comboInstanceUuid'
    | 'idproductcombo'
    | 'cancelled'
    | 'quantity'
    | 'unit_discount'
    | 'total_discount'
    | 'prorated_discount'
    | 'comboDiscount'
    | 'clubDiscount'
    | 'clubSaleDiscount'
    | 'returnableDiscount'
    | 'marketplaceDiscount'
  >
>

/** The lines of a sold combo that are still in the sale. */
export function isComboItem(line: DiscountedLine): boolean {
  return Boolean(line.comboInstanceUuid || line.idproductcombo) && !line.cancelled
}

/** The part of a line's discount that the combo itself gives, in reais. */
export function getComboItemDiscount(line: DiscountedLine): number {
  if (!isComboItem(line)) return 0
  if (line.comboDiscount !== null && line.comboDiscount !== undefined)
    return Math.max(0, Number(line.comboDiscount) || 0)
  const ofOthers = toCents(line.prorated_discount) + toCents(line.clubDiscount)
  return Math.max(0, toCents(line.total_discount) - ofOthers) / 100
}

export function getDiscountWithoutCombo(line: Partial<SaleProduct>, discount: number): number {
  return Math.max(0, toCents(discount) - toCents(getComboItemDiscount(line))) / 100
}

export function sumComboDiscounts(lines: readonly Partial<SaleProduct>[]): number {
  return sumBy(lines, line => toCents(getComboItemDiscount(line))) / 100
}

/** These sale models treat the lines of a combo as one. */
export function isComboGroupingModel(general: { saleModel?: string }): boolean {
  return isCounter(general)
}

export function isComboParentShown(general: { saleModel?: string; showComboParentOnSale?: boolean }): boolean {
  return general.showComboParentOnSale === true && isComboGroupingModel(general)
}

/** The positions of the lines sold as one combo with the line at `index`. */
export function getComboGroupIndexes(lines: readonly Partial<SaleProduct>[], index: number): number[] {
  const line = lines[index]
  if (!line || !isComboItem(line)) return []
  if (!line.comboInstanceUuid) return getAdjacentComboRun(lines, index)
  return lines.flatMap((other, position) =>
    isComboItem(other) && other.comboInstanceUuid === line.comboInstanceUuid ? [position] : [],
  )
}

/** Lines of older sales carry no instance: a product that comes again begins the next combo. */
function getAdjacentComboRun(lines: readonly Partial<SaleProduct>[], index: number): number[] {
  const idproductcombo = lines[index]?.idproductcombo
  let run: number[] = []
  let runProducts = new Set<string | undefined>()
  let splitProducts = new Set<string | undefined>()
  const startRun = () => {
    run = []
    runProducts = new Set()
    splitProducts = new Set()
  }
  for (const [position, line] of lines.entries()) {
    const belongs = isComboItem(line) && !line.comboInstanceUuid && line.idproductcombo === idproductcombo
    if (!belongs) {
      if (run.includes(index)) return run
      startRun()
      continue
    }
    const previous = lines[position - 1]
    // One product of a combo may lie on two lines, one cent apart.
    const isCentSplit =
      run.at(-1) === position - 1 &&
      previous?.idproduct === line.idproduct &&
      !splitProducts.has(line.idproduct) &&
      toCents((previous?.price ?? 0) - (line.price ?? 0)) === 1
    if (isCentSplit) splitProducts.add(line.idproduct)
    else if (runProducts.has(line.idproduct)) {
      if (run.includes(index)) return run
      startRun()
    }
    runProducts.add(line.idproduct)
    run.push(position)
  }
  return run.includes(index) ? run : [index]
}

export type ComboRow<Line extends Partial<SaleProduct>> =
  | { type: 'single'; product: Line; index: number }
  | { type: 'combo-group'; comboInstanceUuid: string; items: { product: Line; index: number }[] }

/** The rows of the line list: the lines of one combo together, when the shop wants them so. */
export function groupComboRows<Line extends Partial<SaleProduct>>(
  lines: readonly Line[],
  grouped: boolean,
): ComboRow<Line>[] {
  const rows: ComboRow<Line>[] = []
  for (const [index, product] of lines.entries()) {
    const { comboInstanceUuid } = product
    if (!grouped || !comboInstanceUuid || product.cancelled) {
      rows.push({ type: 'single', product, index })
      continue
    }
    const last = rows.at(-1)
    if (last?.type === 'combo-group' && last.comboInstanceUuid === comboInstanceUuid)
      last.items.push({ product, index })
    else rows.push({ type: 'combo-group', comboInstanceUuid, items: [{ product, index }] })
  }
  return rows
}
