import type { TaxFields } from '@/type/database'
import type { Row } from '../tables'

/** Common goods of a shop in the ordinary tax regime. */
const TAXES: TaxFields = {
  ncm: '21069090',
  origin: '0',
  cfop: '5102',
  cest: null,
  csosn: null,
  ccs: null,
  icms_cst: '00',
  icms_aliquota: 18,
  icms_reduction: 0,
  pis_cst: '01',
  pis_aliquota: 1.65,
  cofins_cst: '01',
  cofins_aliquota: 7.6,
  ibs_cst: '000',
  ibs_est_aliquota: 0.1,
  ibs_est_reduction: 0,
  ibs_mun_aliquota: 0,
  ibs_mun_reduction: 0,
  cbs_cst: '000',
  cbs_aliquota: 0.9,
  cbs_reduction: 0,
  cclasstrib: '000001',
  is_cst: null,
  is_cclasstrib: null,
  is_aliquota: null,
  is_aliquota_specific: null,
  cbenef: null,
}

/** What a record holds unless it says otherwise. */
const DEFAULTS: Record<string, Row> = {
  category: { active: 1 },
  product: { active: 1, unit: 'UN', price: 0, statuscatalog: 'active', item_kind: 'product', ...TAXES },
  productcode: { quantity: 1 },
  pricelist: { status: 'active' },
  paymentmethod: { active: 1, enablesale: 1, installments: 1 },
  user: { active: 1, can_login_terminal: 1 },
  promotion: { status: 'active', priority: 0, limitpersale: 0 },
  documenttrigger: { status: 'active' },
}

/** A record as the terminals store it: flags as 1 and 0, lists as JSON text, the id in `reference`. */
export function completeRecord(table: string, id: string, row: Row, known?: Row): Row {
  const { [`id${table}`]: _id, ...fields } = row
  const complete: Row = { ...(known ?? DEFAULTS[table]) }
  for (const [field, value] of Object.entries(fields)) complete[field] = storedValue(value)
  return { ...complete, reference: id }
}

function storedValue(value: unknown): unknown {
  if (typeof value === 'boolean') return value ? 1 : 0
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : value
}
