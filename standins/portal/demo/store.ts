import type { PortalState } from '../PortalState'
import type { Row } from '../tables'
import { DEMO_BACK_OFFICE } from './backOffice'
import { DEMO_CATEGORIES } from './categories'
import { DEMO_CUSTOMERS, demoReceivables } from './customers'
import { eanCode } from './eanCode'
import { manyProducts } from './manyProducts'
import { addOtherTerminals } from './otherTerminals'
import { demoPaymentMethods } from './paymentMethods'
import { DEMO_PIZZAS } from './pizzas'
import { addDemoPreSales, type Comandas } from './preSales'
import { DEMO_PRODUCTS, type DemoProduct } from './products'
import { DEMO_USERS } from './users'

/** What the installer types to register a terminal of the demo store. */
export const DEMO_REGISTRATION = { cnpj: '11.222.333/0001-81', token: '1234-5678-9012' }

/** A terminal that the demo store knows from the start, for tests that skip the registration. */
export const DEMO_DEVICE = { idcontract: 'contrato-demo', iddevice: 'caixa-demo' }

export type ResetOptions = {
  /** So many products p00001, p00002, … with one code each, in place of the demo catalogue. */
  products?: number
  /** So many of them beside the demo catalogue. */
  moreProducts?: number
  /** The open comandas, in place of the usual ones. */
  comandas?: Comandas
}

const PROMOTIONS: Row[] = [
  {
    reference: 'biscoito-menos-1',
    name: 'Biscoito Água e Sal com R$ 1,00 de desconto',
    conditions: [
      {
        rule: 'product_quantity',
        way: 'specific_product',
        inputs: { operator: '>=', value: '1', idproduct: ['biscoito-agua-sal'] },
      },
    ],
    results: [
      {
        rule: 'product_discount',
        way: 'value',
        inputs: { idproduct: ['biscoito-agua-sal'], value: '1', quantity: '0' },
        description: 'R$ 1,00 de desconto por unidade',
      },
    ],
  },
]

/** Fills the tables with the shop that the demo, the journeys and the benches sell in. */
export function fillDemoStore(state: PortalState, { products, moreProducts, comandas }: ResetOptions): void {
  state.tables.put('device', DEMO_DEVICE.iddevice, DEMO_DEVICE)
  addOtherTerminals(state, DEMO_DEVICE.idcontract)
  state.change('category', DEMO_CATEGORIES)
  state.change('user', DEMO_USERS)
  state.change('paymentmethod', demoPaymentMethods((state.besides.tef?.model as string) ?? null))
  state.change('store', [{ reference: '1', fancyname: 'Mercado Modelo' }])
  state.change('customer', DEMO_CUSTOMERS)
  state.change('receivable', demoReceivables(state.now()))
  if (products === undefined) {
    for (const product of DEMO_PRODUCTS) addDemoProduct(state, product)
    state.change('promotion', PROMOTIONS)
    state.change('pricelist', [{ reference: 'atacado', name: 'Atacado' }])
    state.change('pricelistproduct', [
      { reference: 'atacado-arroz', idpricelist: 'atacado', idproduct: 'arroz-5kg', price: 9 },
      { reference: 'atacado-cafe', idpricelist: 'atacado', idproduct: 'cafe-torrado', price: 16.9 },
    ])
    for (const [table, rows] of Object.entries({ ...DEMO_PIZZAS, ...DEMO_BACK_OFFICE })) state.change(table, rows)
    addDemoPreSales(state, comandas)
  }
  manyProducts(state, products ?? moreProducts ?? 0)
}

function addDemoProduct(state: PortalState, demo: DemoProduct): void {
  const { plu, ean13, dun14, picture, ...product } = demo
  const position = DEMO_PRODUCTS.indexOf(demo)
  const idproduct = product.reference
  // Those of the journeys have their own codes; the others get the next ones.
  const isKnown = plu ?? ean13
  const codes = [
    { codetype: 'plu', code: isKnown ? plu : String(200 + position) },
    {
      codetype: 'ean13',
      code: isKnown ? ean13 : product.unit === 'KG' ? undefined : eanCode(String(789600020000 + position)),
    },
    { codetype: 'dun14', code: dun14?.[0], quantity: dun14?.[1] ?? 1 },
  ]
  state.change('product', [{ ...product, urlphoto: picture && `${state.url}/pictures/${idproduct}.svg` }])
  state.change(
    'productcode',
    codes
      .filter(({ code }) => code)
      .map(code => ({
        reference: `${idproduct}-${code.codetype}`,
        idproduct,
        created: '2025-01-02 08:00:00',
        ...code,
      })),
  )
}
