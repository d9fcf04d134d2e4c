import { server } from '@/sync/client/PortalClient'

const CANCELLATION_LIMIT_MS = 25_000

export interface FiscalCancellation {
  /** Null when the Portal never transmitted the document. */
  key: string | null
  protocol: string | null
}

/** Has the tax authority cancel a document, later if the Portal can't reach it now. A refusal of the Portal reaches the caller with its status. */
export async function cancelFiscalDocument(iddocument: string): Promise<FiscalCancellation> {
  const answer = await server.post<{
    cancellationstatus?: string
    cancellationkey?: string
    cancellationprotocol?: string
  }>('/fiscal/cancel', { iddocument, allow_deferred: true }, { timeout: CANCELLATION_LIMIT_MS })
  if (answer === true || !answer.data || typeof answer.data !== 'object')
    throw new Error('Resposta inválida do portal.')
  const { cancellationstatus, cancellationkey, cancellationprotocol } = answer.data
  if (cancellationstatus === 'not_transmitted') return { key: null, protocol: null }
  if (!cancellationkey || !cancellationprotocol) {
    throw new Error('Resposta do portal sem os dados fiscais mínimos.')
  }
  return { key: cancellationkey, protocol: cancellationprotocol }
}
