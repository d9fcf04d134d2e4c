import { defineSlice } from '../defineSlice'

export const HelperCommandExecuter = defineSlice('HELPER_COMMANDEXECUTER', { show: false, command: '', result: '' })
