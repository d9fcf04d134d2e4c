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

/** With its article, and with what goes with it: "a venda 12 (NFC-e, R$ 40,00) e os serviços dela". */
export function nameCancellation(document: DocumentRecord): string {
  const { operation, document_group } = document
  const name = nameDocument(document)
  if (operation === 'budget') return `o orçamento ${name}`
  if (operation === 'sale-return') return `a devolução ${name}`
  if (!document_group) return `a venda ${name}`
  return operation === 'service'
    ? `os serviços ${name} e os produtos da mesma venda`
    : `a venda ${name} e os serviços dela`
}

/** What is left to give back of a cancelled document: "o cartão da venda 12 (R$ 40,00), já cancelada". */
export function nameOwedCard(document: DocumentRecord, operation: SaleOperation): string {
  const [ofDocument, cancelled] =
    operation === OPERATION_BUDGET ? ['do orçamento', 'cancelado'] : ['da venda', 'cancelada']
  return `o cartão ${ofDocument} ${nameDocument(document)}, já ${cancelled}`
}
