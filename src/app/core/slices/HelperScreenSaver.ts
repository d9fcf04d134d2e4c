/*
 * Keeps whether the screen saver is active; it starts inactive.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperScreenSaver = defineSlice('HELPER_SCREENSAVER', { active: false })
