/*
 * Keeps one Mercafacil transaction, or null when there is none.
 */
import { defineSlice } from '@/core/defineSlice'
import type { MercafacilTransaction } from '@/type/clubs'

export const HelperMercafacil = defineSlice('HELPER_MERCAFACIL', { mercafacil: null as MercafacilTransaction | null })
