import type { AppThunk } from '@/core/store'
import { formatCpfCnpj, normalizeAlphanumeric } from '@/helper/Function/identifiers'
import type { SceneSaleState } from '@/type/SceneSale'
import { updateSaleReducer } from './updateSaleReducer'

/** The operator's input line: the raw text, and what is shown for it. The two are only ever written together. */
export function lineFields(
  textIn: string,
  textOut: string = textIn,
): Pick<SceneSaleState, 'interactiveHumanIn' | 'interactiveHumanOut'> {
  return { interactiveHumanIn: textIn, interactiveHumanOut: textOut }
}

/** A customer's number that is known already: Enter takes it. */
export function proposeCpfCnpj(known: string) {
  const number = normalizeAlphanumeric(known)
  return lineFields(number, formatCpfCnpj(number))
}

export function setInteractiveHuman(textIn: string, textOut?: string): AppThunk<Promise<void>> {
  return updateSaleReducer(lineFields(textIn, textOut))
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
