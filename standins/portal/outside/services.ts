import type { Answer } from '../answer'
import type { PortalState } from '../PortalState'
import { answerCresceVendas, answerMercafacil } from './clubs'
import { answerIFood } from './ifood'
import { answerPixProvider } from './pixProvider'

/** A request that the terminal sent through the relay. */
export type OutsideCall = {
  state: PortalState
  method: string
  /** Where it was going, without the relay's prefix. */
  address: URL
  headers: Record<string, string>
  /** The body as it came. */
  text: string
}

/** The partners behind the relay, by their host. One that refuses throws a `Refusal`. */
export const OUTSIDE_SERVICES: Record<string, ((call: OutsideCall) => Answer) | undefined> = {
  'api.crescevendas.example': answerCresceVendas,
  'api.mercafacil.example': answerMercafacil,
  'merchant-api.ifood.com.br': answerIFood,
  'pix.example': answerPixProvider,
}
