/*
 * Keeps the loading text and its flags; the icon starts enabled.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperLoading = defineSlice('HELPER_LOADING', { show: false, text: '', icon: true })
