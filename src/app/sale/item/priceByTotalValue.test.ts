// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SettingsPatch } from '@/type/HelperSettings'
import { openCounter } from './counterFixture'
import { searchProductByCode } from './searchProductByCode'

/**
 * The test fills in what a case leaves out: no quantity, no lines, a total of 0 and no error. A
 * refusal therefore names only its text, and still proves that nothing was sold.
 */
interface Case {
  name: string
  value: number
  code: string
  quantity?: number
  settings?: SettingsPatch
  lines?: string[]
  total?: number
  error?: string
}

/**
 * In the first case 1000 cents over three units give 333 each and one left over, hence one unit at
 * 3.34. Goods sold in parts are rounded in quantity, so the total may miss the amount: 0.125 x
 * 39.9 is 4.99 for 5, and 0.77 x 129.9 is 100.02 for 100.
 */
const CASES: Case[] = [
  {
    name: 'three units for 10,00 are one dearer and two cheaper by a cent',
    value: 10,
    code: '37891000000206',
    lines: ['1 x 3.34 ARROZ 5KG', '2 x 3.33 ARROZ 5KG'],
    total: 10,
  },
  {
    name: 'four units for 10,00 are equal',
    value: 10,
    code: '103',
    quantity: 4,
    lines: ['4 x 2.5 ARROZ 5KG'],
    total: 10,
  },
  {
    name: 'what is weighed changes its weight, not its price',
    value: 5,
    code: '45',
    lines: ['0.125 x 39.9 QUEIJO PRATO'],
    total: 4.99,
  },
  {
    name: 'R$ 100 of sand are a part of a cubic metre, not a whole one for less than it costs',
    value: 100,
    code: '210',
    lines: ['0.77 x 129.9 AREIA'],
    total: 100.02,
  },
  {
    name: 'a product without a price takes the amount',
    value: 7.5,
    code: '104',
    lines: ['1 x 7.5 DIVERSOS'],
    total: 7.5,
  },
  {
    name: 'the amount may not hide a discount',
    value: 10,
    code: '37891000000206',
    settings: { store: { maxDiscountPercent: 10 } },
    error: 'Valor abaixo do desconto máximo permitido para este item.',
  },
  {
    name: 'a cent buys no three units',
    value: 0.01,
    code: '37891000000206',
    error: 'Valor insuficiente para ARROZ 5KG.',
  },
  { name: 'a combo has a price of its own', value: 10, code: '106', error: 'Combo não pode ser vendido por valor.' },
]

test.each(CASES)(
  '$name',
  async ({ value, code, quantity = null, settings, lines: expected = [], total = 0, error = '' }) => {
    const { dispatch, sale, lines } = await openCounter({ settings })
    // Amount and quantity must be in the state before the search, which prices the product from
    // them.
    dispatch(updateSaleReducer({ productTotalValue: value, productQuantity: quantity }))
    await dispatch(searchProductByCode(code))
    expect(lines()).toEqual(expected)
    // Both entries are cleared after a sale and after a refusal alike, so they cannot act on the
    // next product.
    expect(sale()).toMatchObject({
      totalFinal: total,
      interactiveError: error,
      productTotalValue: null,
      productQuantity: null,
    })
  },
)
