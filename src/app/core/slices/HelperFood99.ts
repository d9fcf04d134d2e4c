/*
 * Keeps an untyped instance and the cloud synchronization text, both null at first.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperFood99 = defineSlice('HELPER_FOOD99', {
  instance: null as unknown,
  cloudSynchronization: null as string | null,
})
