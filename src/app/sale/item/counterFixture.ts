import { db } from '@/helper/Database/database'
import { openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import type { ProductRecord } from '@/type/database'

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
  { idproduct: 'areia', name: 'AREIA', price: 129.9, unit: 'M3', fractional_sale: 1, codes: [['plu', '210']] },
]

/** Labels of the demo shop: the product at 2, length 6; the weight at 8, length 5; then the check digit. */
const LABEL_SETTINGS = { codeQuantityLength: 5 }

const toRecords = (products: readonly CatalogueProduct[]) => ({
  product: products.map(({ codes: _codes, ...product }) => ({ active: 1, unit: 'UN', price: 1, ...product })),
  productcode: products.flatMap(({ idproduct, codes = [] }) =>
    codes.map(([codetype, code, quantity]) => ({
      idproductcode: `${idproduct}-${code}`,
      idproduct,
      codetype,
      code,
      normalizedcode: code.match(/^0*(\d+)/)?.[1] ?? 'NaN',
      quantity,
    })),
  ),
})

/** Adds products to the catalogue, or changes those of the same id. */
export async function putProducts(products: readonly CatalogueProduct[]) {
  const { product, productcode } = toRecords(products)
  await db.product.bulkPut(product)
  await db.productcode.bulkPut(productcode)
}

/** The counter of the demo shop with the heart of its catalogue. */
export async function openCounter({ settings = {}, operator }: Omit<TestSaleOptions, 'records'> = {}) {
  const counter = await openTestSale({
    settings: { sound: { active: false }, ...settings, balance: { ...LABEL_SETTINGS, ...settings.balance } },
    operator,
    records: toRecords(CATALOGUE),
  })
  const { getState, sale } = counter
  return {
    ...counter,
    /** Quantity, price and name of each line, as the receipt shows them. */
    lines: () => sale().productList.map(line => `${line.quantity} x ${line.price} ${line.product_name}`),
    dialog: () => getState().HelperDialog.dialogs[0],
    permission: () => getState().HelperAskPermission,
  }
}
