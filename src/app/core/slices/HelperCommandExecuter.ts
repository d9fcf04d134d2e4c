/*
 * Holds a command, its result and whether they are shown.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperCommandExecuter = defineSlice('HELPER_COMMANDEXECUTER', { show: false, command: '', result: '' })
