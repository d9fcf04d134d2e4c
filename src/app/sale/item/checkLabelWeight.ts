import type { AppThunk } from '@/core'

/** Weighs a labelled product again; a difference needs a supervisor. */
export function checkLabelWeight(): AppThunk<Promise<void>> {
  throw new Error('checkLabelWeight is not filled in yet')
}
