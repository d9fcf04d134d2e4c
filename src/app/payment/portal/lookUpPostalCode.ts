import * as v from 'valibot'
import { filledText, text } from '@/helper/Function/lenientFields'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { CUSTOMER_LIMIT_MS } from './searchCustomers'

const POSTAL_ADDRESS = v.looseObject({
  cityname: filledText,
  ...v.entriesFromList(['statename', 'neighborhood', 'address', 'addressNumber', 'addressComplement'], text),
})

/** The address's other fields, such as the city's code, go back to the Portal with the customer's record. */
export type PostalAddress = v.InferOutput<typeof POSTAL_ADDRESS>

export async function lookUpPostalCode(cep: string): Promise<PostalAddress> {
  const { time: _time, ...answer } = requireAnswer(
    await server.post('/cep', { cep }, { timeout: CUSTOMER_LIMIT_MS }),
  ).data
  const address = v.safeParse(POSTAL_ADDRESS, answer)
  if (!address.success) throw new Error('CEP não encontrado.')
  return address.output
}
