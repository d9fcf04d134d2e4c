/*
 * Carries each request to the club, with address and credentials from the settings, and logs the
 * request and then its answer or error. A status of 200 hands back the raw body, which callers
 * must check against their own schema. Other statuses become an error whose message can be shown
 * to the operator and whose cause holds the status.
 */
import * as v from 'valibot'
import type { AppState } from '@/core/store'
import { toError } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { type ClubAnswer, callClub, getClubUrl } from '@/payment/club/callClub'

/** For a store whose settings name no address of the club. */
const DEFAULT_ADDRESS = 'https://api.crescevendas.example'

const Refusal = v.object({ response: v.object({ errors: v.array(v.object({ message: v.string() })) }) })

export type SettingsState = Pick<AppState, 'HelperSettings'>

const log = (key: string, record: object) => writeLocalLog('CresceVendas', key, safeStringify(record))

/** The one call to CresceVendas. Answers the body of a 200; `failure` begins the message for any other status. */
export async function cresceVendasService(
  { HelperSettings: { crescevendas: club } }: SettingsState,
  path: string,
  body: object,
  failure: string,
): Promise<unknown> {
  const url = getClubUrl(club?.serverUrl || DEFAULT_ADDRESS, path)
  const credentials = { 'X-AdminUser-Email': club?.authEmail ?? '', 'X-AdminUser-Token': club?.authToken ?? '' }
  log('service-request', { url, body })
  // Logs and throws the same error on, so that its cause still reaches callers that tell a network
  // failure by it. Message and stack are picked out because plain JSON skips these fields of an
  // Error.
  const answer = await callClub(url, credentials, body).catch(error => {
    const { message, stack } = toError(error)
    log('service-error', { message, stack })
    throw error
  })
  log('service-response', answer)
  if (answer.status === 200) return answer.data
  throw new Error(describeRefusal(answer) ?? `${failure} [${answer.status}]`, { cause: `http-${answer.status}` })
}

function describeRefusal({ status, data }: ClubAnswer): string | null {
  if (status === 401) return 'Erro de autenticação. Verifique as credenciais do CresceVendas.'
  if (status === 404) return 'Endpoint não encontrado. Verifique a URL e as configurações do CresceVendas.'
  if (status !== 422) return null
  // A 422 with a body of another shape still gives the heading, just without reasons below it.
  const reasons = v.is(Refusal, data) ? data.response.errors.map(error => error.message) : []
  return ['Erro na requisição:', ...reasons].join('\n')
}
