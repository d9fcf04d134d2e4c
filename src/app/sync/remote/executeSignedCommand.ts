import * as v from 'valibot'
import { getPageHost } from '@/core/pageHost'
import type { AppThunk } from '@/core/store'
import { type RequestResult, readInput } from './remoteRequest'

const SignedCommandInput = v.object({
  command: v.string(),
  expires: v.nullish(v.string(), ''),
  signature: v.nullish(v.string(), ''),
})

/** A diagnostic evaluation for the Portal's support. It runs only when it was signed for this very request. */
export function executeSignedCommand(input: unknown, idrequest: string): AppThunk<Promise<RequestResult>> {
  return async () => {
    const signed = readInput(SignedCommandInput, input)
    return { output: await getPageHost().evaluateSignedCommand({ ...signed, idrequest }) }
  }
}
