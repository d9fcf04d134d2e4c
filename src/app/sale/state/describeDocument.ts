import type { DocumentRecord } from '@/type/database'

const KINDS: Record<string, string | undefined> = { 'sale-return': 'Devolução', service: 'Serviços' }

/** What a list says beside the number. */
export const getDocumentMark = ({ operation }: DocumentRecord) => KINDS[operation]
