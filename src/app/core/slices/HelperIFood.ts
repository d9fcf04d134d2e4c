/*
 * Keeps an untyped instance, the merchant's status with a message whose parts are optional, and
 * the order to cancel.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperIFood = defineSlice('HELPER_IFOOD', {
  instance: null as unknown,
  orderIdToRequestCancellation: null as string | null,
  merchantStatus: null as string | null,
  merchantStatusMessage: {} as { title?: string; subtitle?: string; description?: string },
  cloudSynchronization: null as string | null,
})
