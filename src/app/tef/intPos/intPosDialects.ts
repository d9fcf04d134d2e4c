/** Where the three IntPos clients differ. */

import { escapeHtml } from '@/helper/Function/text'
import { readIntPosField } from './intPosMessage'

export type IntPosModel = 'elgin' | 'paygo' | 'scope'
export type IntPosOperation = 'venda' | 'cancelamento' | 'administrativo'

interface IntPosDialect {
  name: string
  logCategory: string
  /** How long the client may take to acknowledge a request. */
  statusLimitMs: number
  /**
   * The names of acquirers that the client wants in place of the Portal's: applied in this order, each to the result
   * of the one before.
   */
  acquirers: [from: string, to: string][]
  /** Where local storage keeps how far the last charge came. */
  recordKey: string | null
}

export const INTPOS_DIALECTS: Record<IntPosModel, IntPosDialect> = {
  elgin: {
    name: 'Elgin',
    logCategory: 'elgintef',
    statusLimitMs: 120_000,
    acquirers: [
      ['REDE', 'REDECARD'],
      ['ITAU', 'PIX'],
      ['SHIPAY', 'PIX'],
    ],
    recordKey: null,
  },
  scope: {
    name: 'Scope',
    logCategory: 'Scope',
    statusLimitMs: 120_000,
    acquirers: [
      ['REDE', 'REDECARD'],
      ['ITI', 'ITAU'],
      ['ITAU', 'PIX ITAU'],
      ['SHIPAY', 'PIX SHIPAY'],
    ],
    recordKey: 'ScopeLastTransactionData',
  },
  paygo: {
    name: 'PayGo',
    logCategory: 'paygo',
    statusLimitMs: 7_000,
    acquirers: [
      ['REDE', 'REDECARD'],
      ['ITI', 'ITAU'],
      ['ITAU', 'PIX ITAU'],
    ],
    recordKey: 'payGoLastTransactionData',
  },
}

export function mapIntPosAcquirer(model: IntPosModel, acquirer: unknown): string {
  const name = String(acquirer ?? '').toUpperCase()
  return INTPOS_DIALECTS[model].acquirers.reduce((mapped, [from, to]) => (mapped === from ? to : mapped), name)
}

export function readReplyMessage(model: IntPosModel, reply: string): string {
  return readIntPosField(reply, '030-000') || (model === 'elgin' ? readIntPosField(reply, '375-001') : '')
}

/** What the operator reads of a reply that is no approval, as markup. */
export function describeRefusal(model: IntPosModel, operation: IntPosOperation, reply: string): string {
  const status = escapeHtml(readIntPosField(reply, '009-000') || 'resposta ilegível')
  const message = escapeHtml(readReplyMessage(model, reply))
  if (model === 'elgin') return message || `Erro retornado pelo TEF Elgin: ${status}`
  const opening = `Erro retornado pela ${model === 'scope' ? 'Scope' : 'PayGO'}:`
  if (operation === 'venda') return `${opening}<br/>${message}<br/>(Status: ${status})`
  return model === 'scope' && operation === 'cancelamento' && status === '77'
    ? 'Operaçao cancelada'
    : `${opening} ${status}`
}
