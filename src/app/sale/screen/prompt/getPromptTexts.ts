/** What the prompt band says: what the sale waits for, what the operator typed, or what went wrong. */

import type { AppState } from '@/core/store'
import { getValueGetterDisplayValue } from '@/core/valueGetter/valueGetter'
import { formatMoney, parseNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import {
  STATUS_BLOCKED,
  STATUS_SEARCHING_PRODUCT,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_PRODUCT_PRICE,
  STATUS_WAITING_PRODUCT_WEIGHT,
} from '@/type/sale'

/** Both are markup, like the prompts and questions that they come from. */
export interface PromptTexts {
  main: string
  secondary: string
}

const BLANK = '\u00a0'

/** The text of the status is shown in capitals; what is put around it keeps its case. */
export function getPromptTexts({
  SceneSale: sale,
  HelperValueGetter: getter,
}: Pick<AppState, 'SceneSale' | 'HelperValueGetter'>): PromptTexts {
  if (getter.visible) return getValueGetterTexts(getter)
  if (sale.saleStatus === STATUS_BLOCKED) return { main: '', secondary: '' }
  if (sale.interactiveError) {
    return { main: sale.interactiveError.replace(/\.$/, '').toLocaleUpperCase('pt-BR'), secondary: '' }
  }

  const typed = sale.interactiveHumanOut
  const prompt = (typed || sale.interactiveMachine || BLANK).toLocaleUpperCase('pt-BR')
  const quantity = parseNumber(sale.productQuantity) ?? 1

  switch (sale.saleStatus) {
    case STATUS_WAITING_PRODUCT:
    case STATUS_SEARCHING_PRODUCT: {
      if ((sale.productTotalValue ?? 0) > 0)
        return putInFront(`${formatMoney(sale.productTotalValue)} EM`, typed, prompt)
      return quantity !== 0 && quantity !== 1
        ? putInFront(`${quantity} x`, typed, prompt)
        : { main: prompt, secondary: '' }
    }
    case STATUS_WAITING_PRODUCT_PRICE:
      return { main: quantity > 1 ? `${quantity} x ${prompt}` : prompt, secondary: escapeHtml(sale.product?.name) }
    case STATUS_WAITING_PRODUCT_WEIGHT:
      return { main: `${prompt} x ${formatMoney(sale.productPrice)}`, secondary: escapeHtml(sale.product?.name) }
    default:
      return { main: prompt, secondary: '' }
  }
}

/** "3 x" stands before what is typed; while nothing is, the question moves below it. */
function putInFront(prefix: string, typed: string, prompt: string): PromptTexts {
  if (typed) return { main: `${prefix} ${prompt}`, secondary: '' }
  return { main: `${prefix} `, secondary: prompt === BLANK ? '' : prompt }
}

function getValueGetterTexts(getter: AppState['HelperValueGetter']): PromptTexts {
  const { title, extraText, value, money } = getter
  const typed = `${money ? 'R$ ' : ''}${getValueGetterDisplayValue(getter)}`
  const [main, secondary] = value ? [typed, title] : [title, extraText ?? '']
  return { main: main.toLocaleUpperCase('pt-BR'), secondary: secondary.toLocaleUpperCase('pt-BR') }
}
