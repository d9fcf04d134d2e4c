/** What a pizza costs, and the snapshot that freezes it. */

import { sumBy, sumOf } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import type { PizzaOption, PizzaPriceRule, PizzaSnapshot, PricedFlavor } from '@/type/pizza'
import type { ProductComplementSelection } from '@/type/SaleProduct'

export const PIZZA_FLAVOR_NOTE_MAX_LENGTH = 60
export const PIZZA_NOTE_MAX_LENGTH = 120

/**
 * Only the exact text "highest" selects that rule; null and unknown values fall to the average, so
 * there is a rule for whatever was stored.
 */
export function normalizePizzaPriceRule(rule: unknown): PizzaPriceRule {
  return rule === 'highest' ? 'highest' : 'average'
}

export function getPizzaPriceRuleLabel(rule: PizzaPriceRule, flavorCount: number): string {
  // With one flavour both rules give the same price, so neither is named.
  if (flavorCount <= 1) return 'preço do sabor'
  return rule === 'highest' ? 'sabor mais caro' : 'média dos sabores'
}

/** The dearest flavour, or the mean with half a cent rounded up; null unless every flavour has a price. */
export function computePizzaBaseCents(cents: readonly number[], rule: PizzaPriceRule): number | null {
  // The empty list needs its own check, since every() is true for it and the mean would divide by
  // zero.
  if (cents.length === 0 || !cents.every(value => Number.isInteger(value) && value > 0)) return null
  // Both sides are doubled so that the half added for rounding stays a whole number: 3000 and 3501
  // give floor((13002 + 2) / 4) = 3251.
  return rule === 'highest' ? Math.max(...cents) : Math.floor((2 * sumOf(cents) + cents.length) / (2 * cents.length))
}

/**
 * The selection is keyed by group name and then by item name, and both keys become fields here.
 * Quantities of zero pass through; buildPizzaSnapshot drops them.
 */
export function flattenPizzaComplements(complements: ProductComplementSelection | null): PizzaOption[] {
  return Object.entries(complements ?? {}).flatMap(([group, items]) =>
    Object.entries(items).map(([name, item]) => ({
      idcomplementgroup: item.idcomplementgroup ?? null,
      group,
      idcomplement: item.idcomplement ?? null,
      name,
      quantity: Number(item.quantity),
      price_cents: toCents(item.price),
      idproduct: item.idproduct ?? null,
    })),
  )
}

function cleanNote(text: string | null | undefined, maxLength: number): string | null {
  // Spaces are collapsed and trimmed before the cut, so they don't use up the length; a note of
  // nothing but spaces becomes null.
  return (text ?? '').replace(/\s+/g, ' ').trim().slice(0, maxLength) || null
}

export const cleanPizzaFlavorNote = (text?: string | null) => cleanNote(text, PIZZA_FLAVOR_NOTE_MAX_LENGTH)
export const cleanPizzaNote = (text?: string | null) => cleanNote(text, PIZZA_NOTE_MAX_LENGTH)

interface PizzaParts {
  size: { idproduct: string; name: string; maxflavors: number }
  flavors: readonly PricedFlavor[]
  options: readonly PizzaOption[]
  /**
   * Taken as it comes, since buildPizzaSnapshot normalizes it.
   */
  rule: unknown
  idpricelist?: string | null
  note?: string | null
}

/** Null when the parts make no pizza: no flavour, too many, one twice, or one without a price. */
export function buildPizzaSnapshot({ size, flavors, idpricelist = null, note, ...parts }: PizzaParts) {
  const distinct = new Set(flavors.map(({ idpizzaflavor }) => idpizzaflavor))
  // An empty choice passes this line, as zero flavours are neither too many nor repeated;
  // computePizzaBaseCents then refuses it with null.
  if (!size.idproduct || flavors.length > size.maxflavors || distinct.size < flavors.length) return null
  const rule = normalizePizzaPriceRule(parts.rule)
  const prices = flavors.map(({ price_cents }) => price_cents)
  const base_cents = computePizzaBaseCents(prices, rule)
  if (base_cents === null) return null
  const options = parts.options.filter(({ quantity }) => quantity > 0)
  // Each flavour keeps its full price for this size, not its fraction of it; only base_cents
  // applies the rule. The options are added once per pizza, whatever the number of flavours.
  return {
    version: 1,
    idpricelist,
    rule,
    size: { idproduct: size.idproduct, name: size.name, max_flavors: size.maxflavors },
    flavor_count: flavors.length,
    flavors: flavors.map(flavor => ({
      idpizzaflavor: flavor.idpizzaflavor,
      name: flavor.name,
      fraction: `1/${flavors.length}`,
      price_cents: flavor.price_cents,
      note: cleanPizzaFlavorNote(flavor.note),
    })),
    base_cents,
    options,
    unit_cents: base_cents + sumBy(options, ({ price_cents, quantity }) => price_cents * quantity),
    note: cleanPizzaNote(note),
  } satisfies PizzaSnapshot
}
