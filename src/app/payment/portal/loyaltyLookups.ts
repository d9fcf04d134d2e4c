/*
 * Puts three questions about one CPF/CNPJ to the Portal and shapes the answers for the sale. They
 * share one request helper, which checks the answer against the schema it is given. Two of them
 * return a patch of sale state that also carries the number asked about, the third a bare record;
 * nothing is stored here, so the caller has to apply the patch.
 */
import * as v from 'valibot'
import { parseNumber } from '@/helper/Function/numbers'
import { OptionalText, readAnswer, Text } from '@/sync/client/answerShapes'
import { type PortalOptions, server } from '@/sync/client/PortalClient'
import type { SceneSaleState } from '@/type/SceneSale'

/** What the Portal knows of a customer's prices. Each look-up throws when it gets no usable answer. */

export const LOOKUP_FAILURE = 'Houve uma falha ao consultar o cliente'
/** The queue waits for these answers. */
const AT_THE_COUNTER: PortalOptions = { timeout: 8000, redundance: false }

/**
 * A missing or malformed name reads as null instead of failing the look-up.
 */
const Name = v.fallback(v.nullish(v.string(), null), null)
const Fidelity = v.object({
  idpricelist: v.array(Text),
  participant: v.optional(v.unknown()),
  idfidelity: v.optional(v.unknown()),
  customername: Name,
})
/**
 * The fallback wraps the whole list of limits, so one malformed entry empties it.
 */
const Vip = v.object({
  vip: v.boolean(),
  customername: Name,
  idvipmember: OptionalText,
  limits: v.fallback(v.array(v.object({ idvippromotion: Text, remaining: v.optional(v.unknown()) })), []),
})
const Customers = v.object({ customer: v.array(v.looseObject({})) })

async function ask<Shape extends v.GenericSchema>(path: string, cpfcnpj: string, shape: Shape) {
  return readAnswer(shape, await server.get(path, { cpfcnpj }, AT_THE_COUNTER), LOOKUP_FAILURE)
}

export async function fetchFidelity(cpfcnpj: string) {
  const { idpricelist, participant, idfidelity, customername } = await ask('/customer/fidelity/list', cpfcnpj, Fidelity)
  // A boolean participant decides alone; without one, a non-empty idfidelity list counts as taking
  // part.
  return {
    availablePriceListIds: idpricelist,
    fidelityParticipant:
      typeof participant === 'boolean' ? participant : Array.isArray(idfidelity) && idfidelity.length > 0,
    fidelityCustomerName: customername,
    fidelityCpfCnpj: cpfcnpj,
  } satisfies Partial<SceneSaleState>
}

export async function fetchVip(cpfcnpj: string) {
  const { vip, customername, idvipmember, limits } = await ask('/customer/vip', cpfcnpj, Vip)
  // Without VIP status no member id or limits are passed on; an unreadable remaining counts as 0.
  return {
    vipCustomer: vip,
    vipCustomerName: customername,
    vipCpfCnpj: cpfcnpj,
    idVipMember: vip ? idvipmember : null,
    vipLimits: vip ? limits.map(limit => ({ ...limit, remaining: parseNumber(limit.remaining) ?? 0 })) : [],
  } satisfies Partial<SceneSaleState>
}

/**
 * Takes the first match, or null when the list is empty.
 */
export async function fetchPriceListHolder(cpfcnpj: string) {
  const { customer } = await ask('/customer/search', cpfcnpj, Customers)
  return customer[0] ?? null
}
