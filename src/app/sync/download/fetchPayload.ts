import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from '@/sync/client/requireAnswer'

/** What a transfer brought, and the Portal's time as the text it sent. */
export async function fetchPayload(path: string, request: PortalFields): Promise<{ time: string; payload: unknown }> {
  const { data } = requireAnswer(await server.post<{ data?: string }>(path, request))
  if (!data.data) throw new Error(INCOMPLETE_ANSWER)
  return { time: data.time, payload: await decodeSyncPayload(data.data) }
}
