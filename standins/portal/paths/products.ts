import type { Paths } from '../answer'
import type { PortalState } from '../PortalState'

const TYPE_ORDER = { plu: ['plu', 'ean13', 'dun14'], ean13: ['ean13', 'dun14', 'plu'] }

export const products: Paths = {
  /** Products without a `stock` record are not counted: the answer has no quantity. */
  'GET /product/stock': (state, { fields }) => ({ quantity: stockOf(state, fields.idproduct) }),

  'POST /product/stock-list': (state, { fields }) => {
    const asked: { idproduct: string }[] = JSON.parse(String(fields.products ?? '[]'))
    return { products: asked.map(({ idproduct }) => ({ idproduct, stock: stockOf(state, idproduct) ?? 0 })) }
  },

  /** Why a code that the terminal does not find is not sold there. */
  'GET /product/code-status': (state, { fields }) => {
    const order = TYPE_ORDER[fields.prefer === 'ean13' ? 'ean13' : 'plu']
    const code = state.tables
      .list('productcode')
      .filter(row => row.code === fields.code)
      .sort((a, b) => order.indexOf(String(a.codetype)) - order.indexOf(String(b.codetype)))[0]
    const product = code && state.tables.get('product', code.idproduct)
    if (!product) {
      const known = state.tables.get('codestatus', fields.code)
      return known ? { reason: known.reason, name: known.name } : {}
    }
    const isPriced = Number(product.price) > 0 || product.variable_price === 1
    return { reason: !product.active ? 'inactive' : isPriced ? 'eligible' : 'no-price', name: product.name }
  },

  'POST /ie-by-cnpj': (state, { fields }) => {
    const digits = (value: unknown) => String(value ?? '').replace(/\D/g, '')
    const { store = {} } = state.settings.of('').settings
    return { ie: digits(fields.cnpj) === digits(store.cnpj) ? store.ie : '222222222222' }
  },
}

function stockOf(state: PortalState, idproduct: unknown): number | undefined {
  const stock = state.tables.get('stock', idproduct)
  return stock && Number(stock.quantity)
}
