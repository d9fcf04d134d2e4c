import * as v from 'valibot'
import { getErrorMessage } from '@/helper/Function/errors'
import { corsRelayUrl } from '@/helper/Function/lookup/corsRelayUrl'
import { parseNumber } from '@/helper/Function/numbers'
import { read } from '@/sync/client/answerShapes'
import { requestWithinLimit } from '@/sync/client/requestWithinLimit'

/** A silent club must not hold the queue. */
const LIMIT_MS = 10_000

export interface ClubAnswer {
  status: number
  data: unknown
}

/** An amount as clubs write it, a number or a text; none, and what is below 0, is 0. */
export const ClubAmount = v.pipe(
  v.nullish(v.union([v.number(), v.string()]), 0),
  v.transform(amount => Math.max(0, parseNumber(amount) ?? 0)),
)

export const getClubUrl = (baseAddress: string, path: string) =>
  corsRelayUrl(`${baseAddress.replace(/\/+$/, '')}/${path.replace(/^\//, '')}`)

/** Posts JSON to a club. Every status is an answer; it throws only when none came. */
export async function callClub(url: string, credentials: Record<string, string>, body: object): Promise<ClubAnswer> {
  try {
    const { status, data } = await requestWithinLimit({
      method: 'post',
      url,
      headers: { accept: 'application/json', 'Content-Type': 'application/json', ...credentials },
      data: JSON.stringify(body),
      timeout: LIMIT_MS,
      validateStatus: () => true,
    })
    return { status, data }
  } catch (error) {
    // The original carries the request's headers, and with them the token, into logs and reports.
    throw new Error(getErrorMessage(error), { cause: 'network' })
  }
}

/** The body of an answer, once it has the shape that the caller relies on. */
export function readClubAnswer<Shape extends v.GenericSchema>(shape: Shape, data: unknown): v.InferOutput<Shape> {
  return read(shape, data, 'O clube de promoções enviou uma resposta inválida.')
}
