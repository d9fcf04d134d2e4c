/*
 * Every status starts false except the clock's; its offset starts null, not zero.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperDiagnostic = defineSlice('HELPER_DIAGNOSTIC', {
  statusInternet: false,
  statusServer: false,
  statusBalance: false,
  statusTef: false,
  statusClock: true,
  clockOffsetSeconds: null as number | null,
})
