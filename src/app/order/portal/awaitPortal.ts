import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'

/** The veil over a call that the operator has to wait for. */
export function awaitPortal<Result>(call: () => Promise<Result>): AppThunk<Promise<Result>> {
  return underVeil('Por favor, aguarde...', call)
}
