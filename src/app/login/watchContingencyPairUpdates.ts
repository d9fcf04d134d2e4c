import { isSaleKeyConsistent } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { reportError } from '@/helper/Function/report/reportError'
import type { DocumentRecord } from '@/type/database'

const PAIR_FIELDS = ['model', 'document_number', 'document_series', 'sale_key'] as const

const describePair = (document: Partial<DocumentRecord>) =>
  `${document.model || '-'}/${document.document_series ?? '-'}/${document.document_number ?? '-'} chave ${document.sale_key || '-'}`

/** What is wrong when a contingency document would keep a key that no longer matches its number; else null. */
export function describeBrokenContingencyPair(before: DocumentRecord, changes: Partial<DocumentRecord>): string | null {
  const changed = PAIR_FIELDS.filter(field => field in changes)
  const after = { ...before, ...changes }
  const waitsInContingency = Number(after.contingency) === 1 && !after.sale_protocol && after.sale_key
  if (!changed.length || !waitsInContingency || isSaleKeyConsistent(after)) return null
  return (
    `Par fiscal de contingência gravado inconsistente: documento ${before.iddocument}; campos ${changed.join(', ')}; ` +
    `antes ${describePair(before)}; depois ${describePair(after)}`
  )
}

/** Reports, once per document, an update that separates a contingency number from its access key. Blocks nothing. */
export function watchContingencyPairUpdates(): void {
  const reported = new Set<string>()
  db.document.hook('updating', (changes, _key, document) => {
    try {
      const problem = describeBrokenContingencyPair(document, changes as Partial<DocumentRecord>)
      if (!problem || reported.has(document.iddocument)) return
      reported.add(document.iddocument)
      reportError('high', 'contingency-pair-mutation', problem, { stacktrace: new Error(problem).stack })
    } catch (error) {
      console.error('Não foi possível conferir o par fiscal da contingência:', error)
    }
  })
}
