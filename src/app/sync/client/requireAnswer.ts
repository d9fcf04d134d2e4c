import type { PortalAnswer, PortalResponse } from './PortalClient'

export const INCOMPLETE_ANSWER = 'Houve uma falha ao receber os dados do servidor.'

type Timed<Data> = PortalResponse<Data> & { data: { time: string } }

/**
 * The answer of a transfer, which always carries the Portal's time. Without it (a request identical to one in flight, or
 * a page that some box on the way put in) nothing is known to have arrived.
 */
export function requireAnswer<Data>(answer: PortalAnswer<Data>, failure = INCOMPLETE_ANSWER): Timed<Data> {
  if (answer === true || !answer.data?.time) throw new Error(failure)
  return answer as Timed<Data>
}
