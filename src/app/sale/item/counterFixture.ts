import { createAppStore, storage } from '@/core'
import { db } from '@/helper/Database'
import { mergeSettings } from '@/helper/Function'
import { createSaleMiddleware, resetSaleState } from '@/sale/engine'
import type { ProductCodeRecord, ProductRecord, UserRecord } from '@/type/database'
import { DEFAULT_SETTINGS, type SettingsPatch } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'

/** A traditional counter for tests: the real store over a small catalogue, with the network down. */

type CatalogueProduct = Partial<ProductRecord> & {
  idproduct: string
  name: string
  /** Type, code, and the units that one reading stands for. */
  codes?: [codetype: string, code: string, quantity?: number][]
}

export const CATALOGUE: CatalogueProduct[] = [
  {
    idproduct: 'lata',
    name: 'REFRIGERANTE LATA',
    price: 4.5,
    codes: [
      ['plu', '101'],
      ['ean13', '7891000000106'],
      ['dun14', '17891000000103', 12],
    ],
  },
  { idproduct: 'queijo', name: 'QUEIJO PRATO', price: 39.9, unit: 'KG', weight_balance: 1, codes: [['plu', '45']] },
  {
    idproduct: 'arroz',
    name: 'ARROZ 5KG',
    price: 10,
    codes: [
      ['plu', '103'],
      ['ean13', '7891000000304'],
      ['dun14', '37891000000206', 3],
    ],
  },
  {
    idproduct: 'diversos',
    name: 'DIVERSOS',
    price: 0,
    variable_price: 1,
    codes: [
      ['plu', '104'],
      ['dun14', '47891000000401', 12],
    ],
  },
  { idproduct: 'bala', name: 'BALA ANTIGA', price: 0.5, active: 0, codes: [['plu', '105']] },
  {
    idproduct: 'lanche',
    name: 'COMBO LANCHE',
    price: 20,
    product_type: 'combo',
    comboitems: JSON.stringify([
      { idproductchild: 'hamburguer', quantity: 1, applydiscount: true },
      { idproductchild: 'suco', quantity: 1, applydiscount: true },
    ]),
    codes: [['plu', '106']],
  },
  { idproduct: 'hamburguer', name: 'HAMBURGUER', price: 12, codes: [['plu', '107']] },
  { idproduct: 'suco', name: 'SUCO', price: 10, codes: [['plu', '108']] },
]

const OPERATOR: Partial<UserRecord> = {
  iduser: 'ana',
  name: 'Ana Souza',
  can_proceed_not_found_product: 1,
  can_multiply_product: 1,
  can_sell_variable_price_product: 1,
  can_consult_price: 1,
  can_release_security_balance: 1,
}

/** Labels of the demo shop: the product at 2, length 6; the weight at 8, length 5; then the check digit. */
const SETTINGS: SettingsPatch = {
  general: { saleModel: 'SALEMODEL_TRADITIONAL' },
  sound: { active: false },
  balance: { codeQuantityLength: 5 },
}

export async function fillCatalogue(products: readonly CatalogueProduct[]) {
  const codes = products.flatMap(({ idproduct, codes = [] }) =>
    codes.map(
      ([codetype, code, quantity]): ProductCodeRecord => ({
        idproductcode: `${idproduct}-${code}`,
        idproduct,
        codetype,
        code,
        normalizedcode: code.match(/^0*(\d+)/)?.[1] ?? 'NaN',
        quantity,
      }),
    ),
  )
  await db.product.bulkPut(
    products.map(({ codes: _codes, ...product }) => ({ active: 1, unit: 'UN', price: 1, ...product })),
  )
  await db.productcode.bulkPut(codes)
  await db.productname.bulkPut(
    products.flatMap(({ idproduct, name }) =>
      [...new Set(name.toUpperCase().split(' '))].map(partname => ({ idproduct, partname, name })),
    ),
  )
}

export async function openCounter({
  settings = {},
  operator = {},
}: {
  settings?: SettingsPatch
  operator?: Partial<UserRecord>
} = {}) {
  Object.defineProperty(navigator, 'onLine', { value: false, configurable: true })
  storage.clear()
  storage.setItem('loggedUser', JSON.stringify({ ...OPERATOR, ...operator }))
  await Promise.all(db.tables.map(table => table.clear()))
  await fillCatalogue(CATALOGUE)

  const store = createAppStore([createSaleMiddleware()])
  store.dispatch({
    type: 'HELPER_SETTINGS',
    data: mergeSettings(mergeSettings(DEFAULT_SETTINGS, SETTINGS), settings),
  })
  await store.dispatch(resetSaleState())
  const sale = (): SceneSaleState => store.getState().SceneSale
  return {
    store,
    dispatch: store.dispatch,
    sale,
    /** Quantity, price and name of each line, as the receipt shows them. */
    lines: () => sale().productList.map(line => `${line.quantity} x ${line.price} ${line.product_name}`),
    dialog: () => store.getState().HelperDialog.dialogs[0],
    permission: () => store.getState().HelperAskPermission,
  }
}
