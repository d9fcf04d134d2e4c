/*
 * Builds key rules for card work other than a charge: the menu needs only an active TEF, while one
 * helper makes both service rules.
 */
import type { KeyRule } from '@/sale/input/keyPress'
import {
  CARD_FUNCTION_BALANCE_INQUIRY,
  CARD_FUNCTION_INVOICE_PAYMENT,
  type CardFunction,
  isCardFunctionAvailable,
  openTefMenu,
  runCardOperation,
} from '@/tef/cardOperations'
import type { KeyAction } from '@/type/keyActions'

/** What the TEF client does besides charging: its menu, and services between two sales. */
export function cardOperationRules(): KeyRule[] {
  return [
    { key: 'OPEN_TEF_MENU', when: ({ settings }) => settings.tef.active, act: openTefMenu },
    betweenSales('CARD_INVOICE_PAYMENT', CARD_FUNCTION_INVOICE_PAYMENT),
    betweenSales('CARD_BALANCE_INQUIRY', CARD_FUNCTION_BALANCE_INQUIRY),
  ]
}

function betweenSales(key: KeyAction, operation: CardFunction): KeyRule {
  return {
    key,
    // Both must hold, and the sale is looked at first: once it is initialized, the settings no
    // longer matter.
    when: ({ sale, settings }) => !sale.saleInitialized && isCardFunctionAvailable(settings, operation),
    act: () => runCardOperation(operation),
  }
}
