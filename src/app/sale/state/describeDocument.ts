import type { DocumentRecord } from '@/type/database'

const KINDS: Record<string, string | undefined> = { 'sale-return': 'Devolução', service: 'Serviços' }

const MODELS: Record<string, string | undefined> = { 55: 'NF-e', 65: 'NFC-e' }

export const getModelName = (model: DocumentRecord['model']) => MODELS[model ?? '']

/** What a list says beside the number: both fiscal models count from 1. */
export function getDocumentMark({ operation, model, status }: DocumentRecord): string {
  const cancelled = status === 'cancelled' ? 'Cancelada' : undefined
  return [KINDS[operation], getModelName(model), cancelled].filter(Boolean).join(', ')
}
