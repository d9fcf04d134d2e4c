import type { AppThunk } from '@/core/store'
import { setLoading } from './setLoading'

/** Holds keys and touches back until the work has ended. The work must ask no question: the veil would cover it. */
export function underVeil<Result>(text: string, work: () => Promise<Result>): AppThunk<Promise<Result>> {
  return async dispatch => {
    const ownerKey = crypto.randomUUID()
    dispatch(setLoading(true, text, true, ownerKey))
    try {
      return await work()
    } finally {
      dispatch(setLoading(false, null, true, ownerKey))
    }
  }
}
