import type { AppThunk } from '@/core'
import { updateSaleReducer } from '@/sale/engine'

/** Writes the operator's input line: the raw text, and what is shown for it. */
export function setInteractiveHuman(textIn: string, textOut: string = textIn): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ interactiveHumanIn: textIn, interactiveHumanOut: textOut }))
  }
}

/** What this shop calls a presale of that type. */
export function getPreSaleTerm(
  preSaleType: string | null | undefined,
  configuredTerm: string | null | undefined,
): string {
  const terms: Record<string, string | null | undefined> = {
    default: configuredTerm,
    erp: 'pré-venda',
    wait: 'venda',
  }
  return terms[preSaleType ?? ''] || 'pedido'
}
