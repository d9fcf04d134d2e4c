import { defineSlice } from '../defineSlice'

export const HelperLoading = defineSlice('HELPER_LOADING', { show: false, text: '', icon: true })
