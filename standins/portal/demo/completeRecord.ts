import type { Row } from '../tables'

/** What a record holds unless it says otherwise. */
const DEFAULTS: Record<string, Row> = {
  category: { active: 1 },
  product: { active: 1, unit: 'UN', statuscatalog: 'active' },
  productcode: { quantity: 1 },
  pricelist: { status: 'active' },
  paymentmethod: { active: 1, enablesale: 1 },
  user: { active: 1, can_login_terminal: 1 },
  promotion: { status: 'active', priority: 0 },
  documenttrigger: { status: 'active' },
}

/** A record as the terminals store it: flags as 1 and 0, lists as JSON text, the id in `reference`. */
export function completeRecord(table: string, id: string, row: Row, known: Row = {}): Row {
  const { [`id${table}`]: _id, ...fields } = row
  const complete: Row = { ...DEFAULTS[table], ...known }
  for (const [field, value] of Object.entries(fields)) complete[field] = storedValue(value)
  return { ...complete, reference: id }
}

function storedValue(value: unknown): unknown {
  if (typeof value === 'boolean') return value ? 1 : 0
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : value
}
