import { defineSlice } from '../defineSlice'

export const HelperScreenSaver = defineSlice('HELPER_SCREENSAVER', { active: false })
