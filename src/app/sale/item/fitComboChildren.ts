/*
 * Turns a combo into separately priced children whose totals close on the combo's price, or into a
 * failure with one text for the log and one for the operator. The children are loaded and merged
 * by product, then their sum is compared with the combo's price in whole cents. A difference goes
 * first into the unit prices of a single combo, and the result is checked against the whole
 * quantity; cents left over go to split-off cheaper units, then to discounts. If a reduction
 * cannot be closed that way, the children keep their prices and the whole difference becomes
 * discounts.
 */
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { sumBy, sumOf } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { splitByLargestRemainder, splitByLargestRemainderByProduct, toCents } from '@/sale/totals/splitCents'
import type { ProductRecord } from '@/type/database'

/**
 * One product can come back as two children, when some of its units were made a cent cheaper, so
 * callers must not take `idproduct` as unique here.
 */
export interface FittedChild {
  product: ProductRecord
  quantity: number
  /**
   * In currency units, while `discountCents` is in cents.
   */
  price: number
  /** The part of the combo's discount that no price could take. */
  discountCents: number
}

export type ComboFitting =
  | { ok: true; children: FittedChild[] }
  | { ok: false; logSeverity: 'medium' | 'high'; logMessage: string; userMessage: string }

interface ComboItem {
  idproductchild: string
  quantity: number
  /**
   * Compared only through `isYes`; an absent flag keeps the child out of the adjustment.
   */
  applydiscount?: unknown
}

/** A child of the combo: how much of it is sold, and what it would cost alone. */
interface ComboChild {
  product: ProductRecord
  /**
   * For all combos sold together: 3 in one combo and 2 combos make 6.
   */
  quantity: number
  /** In one combo. */
  unitQuantity: number
  /** Takes part in the adjustment to the combo's price. */
  isEligible: boolean
  price: number
  /**
   * Belongs to `quantity` as loaded; `fitComboUnitPrices` works on copies in which it belongs to
   * `unitQuantity` instead.
   */
  subtotalCents: number
}

const fail = (
  logSeverity: 'medium' | 'high',
  logMessage: string,
  userMessage: string,
): ComboFitting & { ok: false } => ({
  ok: false,
  logSeverity,
  logMessage,
  userMessage,
})

const sumCents = (children: readonly { subtotalCents: number }[]) =>
  sumBy(children, ({ subtotalCents }) => subtotalCents)

/**
 * Prices the children of a combo so that they add up, to the cent, to the combo's price. The prices take the difference
 * as far as they can, a discount the rest.
 */
export async function fitComboChildren(
  combo: ProductRecord,
  quantity: number,
  comboUnitPrice: number,
  priceOverrides: ReadonlyMap<string, number> | null = null,
): Promise<ComboFitting> {
  const loaded = await loadChildren(combo, quantity, priceOverrides)
  if (!Array.isArray(loaded)) return loaded

  const children = loaded
  const eligible = children.filter(({ isEligible }) => isEligible)
  const comboCents = toCents(comboUnitPrice * quantity)
  const childrenCents = sumCents(children)
  const eligibleCents = sumCents(eligible)
  // Positive when the combo is cheaper than its children, negative when it costs more and the
  // prices must rise.
  const discountCents = childrenCents - comboCents

  if (discountCents !== 0 && eligible.length === 0) {
    return fail(
      'high',
      `Combo mal configurado: preco do pai (${comboCents} centavos) difere da soma dos filhos (${childrenCents} centavos) e nenhum filho participa do ajuste.`,
      'Este combo está mal configurado (nenhum item pode absorver a diferença entre o preço do combo e a soma dos itens) e não pode ser vendido. Contate o suporte.',
    )
  }
  // A rise is shared in proportion to the subtotals, so a base of zero gives nothing to share by.
  if (discountCents < 0 && eligibleCents <= 0) {
    return fail(
      'high',
      `Combo mal configurado: preco do pai (${comboCents} centavos) e maior que a soma dos filhos (${childrenCents} centavos), mas a base elegivel para reajuste esta zerada (nenhum filho participante tem subtotal positivo).`,
      'Este combo está mal configurado (nenhum item elegível tem valor para receber o reajuste de preço) e não pode ser vendido. Contate o suporte.',
    )
  }
  // Beyond this limit some child would have to cost less than nothing.
  if (discountCents > eligibleCents) {
    return fail(
      'high',
      `Combo mal configurado: desconto necessario (${discountCents} centavos) ultrapassa o subtotal dos itens elegiveis (${eligibleCents} centavos).`,
      'Este combo está mal configurado (o desconto necessário ultrapassa o valor dos itens que podem recebê-lo) e não pode ser vendido. Contate o suporte.',
    )
  }
  if (discountCents !== 0) {
    const fitted = fitComboUnitPrices(children, comboUnitPrice, comboCents)
    // A rise cannot be written as a discount, so its failure is final. A reduction that did not
    // fit goes on to the discounts below.
    if (fitted.ok || discountCents < 0) return fitted
  }

  // Prices stay as loaded here and only the discount closes the gap: 200 cents over eligible
  // subtotals of 1500 and 500 become 150 and 50. Children were merged by product, so none receives
  // its share twice.
  const discounts = splitByLargestRemainderByProduct(discountCents, eligible, eligibleCents)
  return {
    ok: true,
    children: children.map(({ product, quantity, price }) => ({
      product,
      quantity,
      price,
      discountCents: discounts.get(product.idproduct) ?? 0,
    })),
  }
}

async function loadChildren(
  combo: ProductRecord,
  comboQuantity: number,
  priceOverrides: ReadonlyMap<string, number> | null,
): Promise<ComboChild[] | (ComboFitting & { ok: false })> {
  const items = parseJson<ComboItem[]>(combo.comboitems)
  if (!Array.isArray(items) || items.length === 0) {
    return fail('high', 'Combo sem itens configurados.', 'Este combo não possui itens configurados.')
  }
  const ids = items.map(item => String(item.idproductchild))
  // `bulkGet` answers in the order of the ids, with undefined for a missing row, so one index
  // links item, product and pizza size.
  const [products, pizzaSizes] = await Promise.all([db.product.bulkGet(ids), db.pizzasize.bulkGet(ids)])

  const children = new Map<string, ComboChild>()
  for (const [index, item] of items.entries()) {
    const id = ids[index] ?? ''
    const product = products[index]
    const unitQuantity = Number(item.quantity)
    const quantity = roundDecimals(unitQuantity * comboQuantity, 6)
    if (!product) {
      return fail(
        'high',
        `Produto filho do combo nao encontrado no banco local (idproductchild: ${id}).`,
        'Este combo possui um item que não foi encontrado. Verifique a sincronização e tente novamente.',
      )
    }
    if (pizzaSizes[index]) {
      return fail(
        'medium',
        `Produto filho do combo e tamanho de pizza (idproductchild: ${id}).`,
        'Este combo possui uma pizza e não pode ser vendido. Pizza não pode fazer parte de combo.',
      )
    }
    // Written as a negation so that NaN, from a quantity that is no number, fails too, as does one
    // that rounds to zero at six decimals.
    if (!(quantity > 0)) {
      return fail(
        'high',
        `Produto filho do combo com quantidade invalida (idproductchild: ${id}, quantity: ${item.quantity}).`,
        'Este combo possui um item com quantidade inválida e não pode ser vendido. Contate o suporte.',
      )
    }
    // Shares go by product, so a child that is listed twice counts as one.
    const twin = children.get(id)
    // The subtotal is computed again from the merged quantity, so it is rounded once and not per
    // listing. Setting an existing key keeps its place in the map, so the children stay in the
    // order of their first listing.
    const totalQuantity = roundDecimals(quantity + (twin?.quantity ?? 0), 6)
    const price = priceOverrides?.get(id) ?? product.price
    children.set(id, {
      product,
      quantity: totalQuantity,
      unitQuantity: roundDecimals(unitQuantity + (twin?.unitQuantity ?? 0), 6),
      isEligible: isYes(item.applydiscount) || twin?.isEligible === true,
      price,
      subtotalCents: toCents(price * totalQuantity),
    })
  }
  return [...children.values()]
}

/** The Portal writes flags as true, 1 or their text. */
const isYes = (flag: unknown) => flag === true || flag === 1 || flag === '1' || flag === 'true'

/** A child at a price in cents, on its way to a line. */
interface PricedLine {
  product: ProductRecord
  quantity: number
  priceCents: number
  discountCents: number
}

/** What the sale charges for the line, with half cents rounded the way the sale rounds them. */
const getLineCents = ({ priceCents, quantity }: Pick<PricedLine, 'priceCents' | 'quantity'>) =>
  toCents((priceCents / 100) * quantity)

/** Fits the prices of one combo, then lets single units take the cents that the whole quantity leaves over. */
function fitComboUnitPrices(children: readonly ComboChild[], comboUnitPrice: number, comboCents: number): ComboFitting {
  // Example: A at 5.00 comes three times and B at 4.00 once, for a combo of 17.00. The subtotals
  // are 1500 and 400, the adjustment is -200 and the shares are 158 and 42. A becomes 1342 / 3,
  // rounded up to 448, and B 358. That makes 1702, so `takeOffRounding` lowers B to 356 and one
  // combo closes at 1700.
  const units = children.map(child => ({ ...child, subtotalCents: toCents(child.price * child.unitQuantity) }))
  const eligible = units.filter(({ isEligible }) => isEligible)
  const adjustmentCents = toCents(comboUnitPrice) - sumCents(units)
  const sign = Math.sign(adjustmentCents)
  const shares = splitByLargestRemainderByProduct(Math.abs(adjustmentCents), eligible, sumCents(eligible))

  const priceCents = units.map(({ product, price, unitQuantity, subtotalCents }) => {
    const share = shares.get(product.idproduct) ?? 0
    // Children outside the adjustment, or with a share of zero, keep their own price, rounded to
    // the cent.
    if (share <= 0) return toCents(price)
    const adjusted = subtotalCents + sign * share
    // Rounding up leaves a surplus, which later steps can take off, rather than a shortage, which
    // they cannot add. Rounding to six decimals first keeps division noise from pushing a whole
    // result up by a cent.
    const perUnit = unitQuantity === 1 ? adjusted : Math.ceil(roundDecimals(adjusted / unitQuantity, 6))
    // No unit price falls below one cent; a larger reduction is left to the discounts.
    return Math.max(1, perUnit)
  })
  takeOffRounding(units, priceCents, shares, toCents(comboUnitPrice))

  const lines = units.map(
    ({ product, quantity }, index): PricedLine => ({
      product,
      quantity,
      priceCents: priceCents[index] ?? 0,
      discountCents: 0,
    }),
  )
  const eligibleIds = new Set(eligible.map(({ product }) => product.idproduct))
  // Closing one combo is not enough, since its rounding repeats with the quantity. A lone child
  // that comes three times in a combo of 14.00 is priced at 467, so two combos make 2802 against
  // 2800, an excess of 2.
  const excessCents = sumBy(lines, line => getLineCents(line)) - comboCents
  // A negative excess must not get in: it would produce lines with negative units. It skips both
  // steps and is reported as the leftover below.
  const split = splitOneCentLines(lines, eligibleIds, Math.max(0, excessCents))
  const leftoverCents = excessCents > 0 ? discountLines(split.lines, eligibleIds, split.leftoverCents) : excessCents
  if (leftoverCents !== 0) {
    const childrenCents = sumCents(children)
    return fail(
      'high',
      `Combo: nao foi possivel fechar o preco do pai (${comboCents} centavos) com o reajuste dos filhos (soma no varejo: ${childrenCents} centavos, sobra: ${leftoverCents} centavos).`,
      'Não foi possível ajustar os itens deste combo para fechar no preço cadastrado e ele não pode ser vendido. Contate o suporte.',
    )
  }
  return {
    ok: true,
    children: split.lines.map(({ priceCents, ...line }) => ({ ...line, price: priceCents / 100 })),
  }
}

/** Prices per unit are rounded up; children that come once in a combo give the surplus back. */
function takeOffRounding(
  units: readonly ComboChild[],
  priceCents: number[],
  shares: ReadonlyMap<string, number>,
  comboUnitCents: number,
): void {
  // Must run after every unit price is set, because it measures their rounded sum; it then changes
  // `priceCents` in place.
  const unitsCents = units.reduce(
    (sum, { unitQuantity }, index) =>
      sum + getLineCents({ priceCents: priceCents[index] ?? 0, quantity: unitQuantity }),
    0,
  )
  // Only a child that comes once can give back a single cent; a cent off the price of one that
  // comes three times would move the combo by three.
  const single = units.flatMap((unit, index) =>
    unit.unitQuantity === 1 && (shares.get(unit.product.idproduct) ?? 0) > 0 ? [index] : [],
  )
  const singleCents = single.map(index => priceCents[index] ?? 0)
  // All that these children can give while each keeps one cent.
  const room = sumOf(singleCents) - single.length
  const surplus = Math.min(unitsCents - comboUnitCents, room)
  if (surplus <= 0) return
  const reductions = splitByLargestRemainder(surplus, singleCents)
  for (const [position, index] of single.entries()) {
    priceCents[index] = Math.max(1, (priceCents[index] ?? 0) - (reductions[position] ?? 0))
  }
}

/** Takes one cent off unit by unit: those units move to a line of their own. The largest lines go first. */
export function splitOneCentLines(
  lines: readonly PricedLine[],
  eligibleIds: ReadonlySet<string>,
  excessCents: number,
): { lines: PricedLine[]; leftoverCents: number } {
  let leftoverCents = excessCents
  const cheaperUnits = new Map<PricedLine, number>()
  // A unit at one cent would become free, and a fractional quantity has no single units to move,
  // so both stay out. `filter` makes a new array, so sorting leaves the order of `lines` alone.
  const candidates = lines
    .filter(line => eligibleIds.has(line.product.idproduct) && Number.isInteger(line.quantity) && line.priceCents >= 2)
    .sort((a, b) => getLineCents(b) - getLineCents(a))
  for (const line of candidates) {
    // Each unit gives one cent at most. With an excess of 2, a line of 6 at 467 becomes 4 at 467
    // and 2 at 466: 1868 + 932 = 2800.
    const units = Math.min(leftoverCents, line.quantity)
    cheaperUnits.set(line, units)
    leftoverCents -= units
  }
  // The map is keyed by the line objects themselves, so this must walk the same objects that were
  // sorted above. When all units get cheaper, the line is replaced and not split.
  const splitLines = lines.flatMap(line => {
    const units = cheaperUnits.get(line) ?? 0
    if (units === 0) return [line]
    const cheaper = { ...line, quantity: units, priceCents: line.priceCents - 1 }
    return units === line.quantity ? [cheaper] : [{ ...line, quantity: line.quantity - units }, cheaper]
  })
  return { lines: splitLines, leftoverCents }
}

/** Gives what is left as a discount, to the largest lines first; answers what no line could take. */
function discountLines(lines: PricedLine[], eligibleIds: ReadonlySet<string>, cents: number): number {
  let leftoverCents = cents
  const candidates = lines
    .filter(line => eligibleIds.has(line.product.idproduct))
    .sort((a, b) => getLineCents(b) - getLineCents(a))
  for (const line of candidates) {
    // Writes into the line objects it was given. The cap keeps a line from going below zero, so
    // the rest moves on to the next line.
    line.discountCents = Math.min(leftoverCents, getLineCents(line))
    leftoverCents -= line.discountCents
  }
  // Zero means the combo closes; anything else makes the caller fail.
  return leftoverCents
}
