/** The calls that several steps of a presale share. Each throws when the Portal did not do it. */

import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { type PortalFields, type PortalOptions, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSale } from '@/type/SceneSale'
import { type PreSaleItems, readNewStamp, readPreSaleItems, readPreSaleList } from './readPreSaleAnswers'

/** Somebody waits for nearly all of them. */
export const ONE_SHORT_ATTEMPT: PortalOptions = { timeout: 8_000 }

/** For what must not get lost in a moment without Wi-Fi, and does no harm when it is done twice. */
export const REPEATEDLY: PortalOptions = { ...ONE_SHORT_ATTEMPT, redundance: true }

/** For calls that run beside those of the bill's other presales and of the next guest's: neither may end the other. */
export const IN_BACKGROUND: PortalOptions = { ...ONE_SHORT_ATTEMPT, abortOnRepeat: false }

/** The presale as the Portal lists it now; undefined when it is gone. A newer call ends this one with "aborted", unless told not to. */
export async function fetchPreSale(
  { idpresale, presaletype }: Pick<PreSale, 'idpresale' | 'presaletype'>,
  options = ONE_SHORT_ATTEMPT,
): Promise<PreSale | undefined> {
  const answer = await server.get('/presale/list', { idpresale, presaletype }, { abortOnRepeat: true, ...options })
  return readPreSaleList(requireAnswer(answer).data).find(preSale => preSale.idpresale === idpresale)
}

/** The lines and payments of a presale. A newer call ends this one with "aborted", unless told not to. */
export async function fetchPreSaleItems(
  { idpresale, presaletype }: Pick<PreSale, 'idpresale' | 'presaletype'>,
  options = ONE_SHORT_ATTEMPT,
): Promise<PreSaleItems> {
  const query = { idpresale, presaletype }
  const answer = await server.get('/presale/product/list', query, { abortOnRepeat: true, ...options })
  return readPreSaleItems(answer === true ? null : answer.data)
}

/**
 * A presale with its lines and payments as the Portal has it now; undefined when it is gone. The stamp is read first: what
 * others write after it refuses a write under that stamp.
 */
export async function fetchComanda(preSale: Pick<PreSale, 'idpresale' | 'presaletype'>, options?: PortalOptions) {
  const listed = await fetchPreSale(preSale, options)
  if (!listed) return undefined
  const { productList: lines, paymentList: payments } = await fetchPreSaleItems(preSale, options)
  return { lastUpdate: getUpdateStamp(listed), listed, lines, payments }
}

/** Writes to a presale, and answers its new stamp when the Portal gave one. */
export async function postPreSaleChange(path: string, fields: PortalFields, options = ONE_SHORT_ATTEMPT) {
  return readNewStamp(requireAnswer(await server.post(path, fields, options)).data)
}
