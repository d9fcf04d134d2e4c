/** A combo and what operators give on it, from the keyboard and by touch: the same cents at both counters. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const COMBO = '901' // 24,90

let terminal: Terminal
const sale = () => terminal.state('SceneSale')
const reachTotal = (total: number) => terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === total)
const lines = async () =>
  (await sale()).productList.map(({ quantity, price, total_discount }) => [quantity, price, total_discount])

async function chooseForDiscount(line: string): Promise<void> {
  await terminal.action('PRODUCT_DISCOUNT')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION')
  await terminal.type(line)
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_DISCOUNT_VALUE')
}

beforeAll(async () => {
  const child = (idproductchild: string, applydiscount: boolean) => ({ idproductchild, quantity: 1, applydiscount })
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    settings: { general: { selectProductBySequential: true } },
    records: {
      product: [
        { reference: 'burger', name: 'Hambúrguer Artesanal', price: 18.9 },
        { reference: 'fries', name: 'Batata Rústica', price: 7.5 },
        { reference: 'juice', name: 'Suco de Uva', price: 6 },
        {
          reference: 'house-combo',
          name: 'Combo da Casa',
          price: 24.9,
          product_type: 'combo',
          comboitems: [child('burger', true), child('fries', true), child('juice', false)],
        },
      ],
      productcode: [{ reference: 'house-combo', idproduct: 'house-combo', codetype: 'plu', code: COMBO }],
    },
  })
}, 120_000)
afterAll(() => terminal?.close())

test('a discount typed for one line of a combo lies on all of them', async () => {
  await terminal.type('2')
  await terminal.press('NumpadMultiply')
  await terminal.type(COMBO)
  await terminal.press('Enter')
  await reachTotal(49.8)
  expect(await lines()).toEqual([
    [2, 13.53, 0],
    [2, 5.37, 0],
    [2, 6, 0],
  ])
  await chooseForDiscount('2')
  await terminal.type('500')
  await terminal.see('DESCONTO R$ 5,00')
  // The summary follows the typing.
  await terminal.see('44,80')
  // A touch on another line does not take the discount there.
  await terminal.click('Suco de Uva')
  expect(await sale()).toMatchObject({ selectedProductListIndex: 1 })
  await terminal.press('Enter')
  await reachTotal(44.8)
  expect((await lines()).map(([, , discount]) => discount)).toEqual([2.72, 1.08, 1.2])
})

test('at the touch counter the combo is one row, whose buttons sell one more and one less', async () => {
  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_CATEGORIZED', showComboParentOnSale: true } })
  await terminal.synchronize()
  await terminal.see('Combo · 3 itens')
  await terminal.click('Aumentar')
  await reachTotal(67.2)
  expect(await lines()).toEqual([
    [3, 13.53, 4.07],
    [3, 5.37, 1.62],
    [3, 6, 1.81],
  ])
  await terminal.see('67,20')
  await terminal.click('Diminuir')
  await reachTotal(44.8)
})

test('more than the combo costs is refused, and corrected on the spot', async () => {
  await terminal.click('Desconto por item')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION')
  await terminal.click('Combo da Casa')
  await terminal.click('Confirmar ação')
  await terminal.type('4981')
  await terminal.press('Enter')
  await terminal.see('DESCONTO MAIOR QUE O VALOR TOTAL DO COMBO')
  await terminal.click('Ok')
  for (const _digit of '4981') await terminal.press('Backspace')
  await terminal.type('980')
  await terminal.press('Enter')
  await reachTotal(40)
  await terminal.see('9,80')
})

test('a discount on the whole sale goes with the way back to the products', async () => {
  await terminal.click('Finalizar')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('Aplicar desconto')
  await terminal.reachStatus('STATUS_WAITING_SALE_DISCOUNT')
  await terminal.type('1500')
  await terminal.press('Enter')
  await reachTotal(34.8)
  await terminal.click('Voltar aos produtos')
  await reachTotal(40)
})
