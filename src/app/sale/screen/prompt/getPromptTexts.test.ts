/*
 * Checks the two texts of the prompt band from plain state, without drawing anything. Each table
 * lays a few fields over the store's initial state and names the texts expected: the first for the
 * sale's own prompts, the second for an open window, which takes the place of the sale's prompt.
 */
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getPromptTexts } from './getPromptTexts'

test('the band says what is asked, and around it what the operator has set already', () => {
  const { SceneSale, HelperValueGetter } = createAppStore([]).getState()
  const product = { name: 'Banana Prata' } as SceneSaleState['product']
  const ask = { interactiveMachine: 'Informe o produto', interactiveHumanOut: '' }
  // With a quantity of 3 and nothing typed, the prefix keeps its trailing space and the question
  // moves to the second line; once something is typed, the question goes. Typed text turns to
  // capitals, but the 'x' around it does not, and an error loses its final full stop.
  const CASES: [Partial<SceneSaleState>, main: string, secondary: string][] = [
    [ask, 'INFORME O PRODUTO', ''],
    [{ ...ask, productQuantity: '3' }, '3 x ', 'INFORME O PRODUTO'],
    [{ ...ask, productQuantity: '1.5', interactiveHumanOut: '12a' }, '1.5 x 12A', ''],
    [{ ...ask, productTotalValue: 20 }, 'R$ 20,00 EM ', 'INFORME O PRODUTO'],
    [{ ...ask, interactiveError: 'Produto não encontrado: 9.' }, 'PRODUTO NÃO ENCONTRADO: 9', ''],
    [
      { saleStatus: is.STATUS_WAITING_PRODUCT_WEIGHT, interactiveHumanOut: '1,234', productPrice: 5.99, product },
      '1,234 x R$ 5,99',
      'Banana Prata',
    ],
  ]
  for (const [sale, main, secondary] of CASES) {
    // The case is spread last, so the weight case can replace the status that the others share.
    const state: SceneSaleState = { ...SceneSale, saleStatus: is.STATUS_WAITING_PRODUCT, ...sale }
    expect(getPromptTexts({ SceneSale: state, HelperValueGetter })).toEqual({ main, secondary })
  }
})

test('behind a window the band reads as the window does', () => {
  const { SceneSale, HelperValueGetter } = createAppStore([]).getState()
  // Without a value the title is shown, and with one the value as the window formats it: hidden,
  // as money, or filled into a mask.
  const CASES: [Partial<typeof HelperValueGetter>, main: string][] = [
    [{}, 'QUANTIDADE'],
    [{ value: '61.000', decimal: 3 }, '61,000'],
    [{ value: '1250.50', decimal: 2, money: true }, 'R$ 1.250,50'],
    [{ value: '12', password: true }, '**'],
    [{ value: '11222', mask: '000.000' }, '112.22'],
  ]
  for (const [getter, main] of CASES) {
    const state = { ...HelperValueGetter, visible: true, title: 'Quantidade', ...getter }
    expect(getPromptTexts({ SceneSale, HelperValueGetter: state }).main).toBe(main)
  }
})
