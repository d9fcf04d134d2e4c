import * as v from 'valibot'
import { readAnswer, Text } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'

const SalesAnswer = v.object({
  documents: v.nullish(v.array(v.object({ document_number: v.nullish(Text, '') })), () => []),
})

const LIMIT_MS = 5_000

/** The numbers of the store's sales that begin like this, twenty at most. */
export async function searchSaleNumbers(documentnumber: string): Promise<string[]> {
  const answer = await server.get('/document/search', { documentnumber, limit: 20 }, { timeout: LIMIT_MS })
  return readAnswer(SalesAnswer, answer).documents.map(({ document_number }) => document_number)
}
