import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { DocumentRecord } from '@/type/database'
import { OPERATION_BUDGET, type SaleOperation } from '@/type/sale'

const KINDS: Record<string, string | undefined> = { 'sale-return': 'Devolução', service: 'Serviços' }

const MODELS: Record<string, string | undefined> = { 55: 'NF-e', 65: 'NFC-e' }

export const getModelName = (model: DocumentRecord['model']) => MODELS[model ?? '']

/** What a list says beside the number: both fiscal models count from 1. */
export function getDocumentMark({ operation, model, status }: DocumentRecord): string {
  const cancelled = status === 'cancelled' ? 'Cancelada' : undefined
  return [KINDS[operation], getModelName(model), cancelled].filter(Boolean).join(', ')
}

/** As a question names it: "12 (NFC-e, R$ 40,00)". */
export function nameDocument({ document_number, model, total_document }: DocumentRecord): string {
  const details = [getModelName(model), formatMoney(total_document)].filter(Boolean).join(', ')
  return `${escapeHtml(document_number ?? '')} (${details})`.trimStart()
}

/** What is left to give back of a cancelled document: "o cartão da venda 12 (R$ 40,00), já cancelada". */
export function nameOwedCard(document: DocumentRecord, operation: SaleOperation): string {
  const [ofDocument, cancelled] =
    operation === OPERATION_BUDGET ? ['do orçamento', 'cancelado'] : ['da venda', 'cancelada']
  return `o cartão ${ofDocument} ${nameDocument(document)}, já ${cancelled}`
}
