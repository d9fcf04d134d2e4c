/*
 * Turns a map of comandas into open pre-sales and adds one closed order of type 'erp', all through
 * storePreSale. The comanda lines copy name, price, unit and tax fields from the tables at that
 * moment, so products and their codes have to be stored first. The ERP order brings its own line
 * and looks nothing up.
 */
import { formatTime, type PortalState } from '../PortalState'
import { storePreSale } from '../paths/presales'
import type { Row } from '../tables'

/** Identificator, and what was served: product and quantity. */
export type Comandas = Record<string, Record<string, number>>

/**
 * Quantities are in the product's own unit, so 0.5 of queijo-prato is half a kilogram. Comanda 21
 * is open with nothing on it.
 */
const COMANDAS: Comandas = {
  7: { suco: 1 },
  12: { 'refrigerante-lata': 2, 'arroz-5kg': 1 },
  15: { 'queijo-prato': 0.5 },
  21: {},
}

/** The comandas that are open in the demo store, and an order of its ERP. */
export function addDemoPreSales(state: PortalState, comandas = COMANDAS): void {
  for (const [identificator, served] of Object.entries(comandas)) addComanda(state, identificator, served)
  const products = [
    { idpresaleproduct: 'erp-900-1', product_code: '103', product_name: 'ARROZ 5KG', quantity: 2, price: 10 },
  ]
  const order = { idpresale: 'erp-900', identificator: '900', presaletype: 'erp', status: 'closed' }
  storePreSale(state, { ...order, creation: formatTime(state.now()), products, payments: [] })
}

function addComanda(state: PortalState, identificator: string, served: Record<string, number>): void {
  const idpresale = `comanda-${identificator}`
  const creation = formatTime(state.now())
  const products = Object.entries(served).map(([idproduct, quantity]) => ({
    ...describeProduct(state, idproduct),
    idpresaleproduct: `${idpresale}-${idproduct}`,
    internal_uuid: `${idpresale}-${idproduct}`,
    quantity,
    creation,
    printedquantity: quantity,
  }))
  storePreSale(state, {
    idpresale,
    identificator,
    presaletype: 'default',
    status: 'open',
    creation,
    products,
    payments: [],
  })
}

function describeProduct(state: PortalState, idproduct: string): Row {
  // An unknown product doesn't fail: its line is still built, with name and price undefined.
  const product = state.tables.get('product', idproduct) ?? {}
  // store.ts names code rows this way: 'suco-plu' holds '108'. Without such a row both code fields
  // are null.
  const plu = state.tables.get('productcode', `${idproduct}-plu`)?.code ?? null
  // The pattern must match the whole field name.
  const taxes = Object.entries(product).filter(([field]) =>
    /^(ncm|origin|cfop|cest|csosn|(icms|pis|cofins|ibs|cbs)_.*)$/.test(field),
  )
  return {
    ...Object.fromEntries(taxes),
    idproduct,
    idcategory: product.idcategory,
    product_name: product.name,
    product_code: plu,
    product_plu: plu,
    product_unit: product.unit,
    unit: product.unit,
    item_kind: 'product',
    price: product.price,
    cancelled: false,
    entry_method: 'manual',
    registered_at: state.now().toISOString(),
  }
}
