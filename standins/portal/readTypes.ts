import type { Row } from './tables'

/** Figures of a sale line and of a payment; everything else that looks like a number is a code. */
const FIGURES =
  /^(price|quantity|value|received|change|installments|sequential|covenant_(balance|limit)|wholesale_.*|price_before_.*|total_.*|unit_(discount|surcharge|promotion)|prorated_(?!.*percent).*|promotion_applied|vip_(quantity|unit_discount)|combo(UnitPrice|Quantity|Discount|BasePrice)|paymentmethod_(discount|surcharge)|.*_(aliquota|reduction)|alcoholic|variable_weight|securityweight.*)$/

/** Form encoding makes texts of everything: a sale line that goes back to a terminal has its types again. */
export function readTypes(value: unknown, field = ''): unknown {
  if (Array.isArray(value)) return value.map(item => readTypes(item))
  if (value && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value as Row).map(([name, inner]) => [name, readTypes(inner, name)]))
  }
  if (value === 'true') return true
  if (value === 'false') return false
  if (value === '') return null
  return FIGURES.test(field) && Number.isFinite(Number(value)) ? Number(value) : value
}
