import { defineSlice } from '@/core/defineSlice'

export const HelperMercafacil = defineSlice('HELPER_MERCAFACIL', { mercafacil: null as unknown })
