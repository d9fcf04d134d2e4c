/*
 * Holds the store and terminal data of the first setup, and derives a nickname from the terminal
 * number.
 */
import { defineSlice } from '@/core/defineSlice'

const INITIAL_STATE = {
  connectingServer: false,
  storeCnpj: '',
  storeToken: '',
  storeReference: '',
  storeReferenceList: [] as { reference: string; fancyname: string }[],
  terminalNumber: '' as string | number,
  terminalNickname: '',
}

/**
 * With an empty nickname, number 3 gives "Terminal 3" and a later 4 gives "Terminal 4", while
 * "Caixa" stays.
 */
export const SceneInitialSetting = defineSlice('SCENE_INITIALSETTING', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // A nickname that the operator typed is never replaced.
  const followsNumber = state.terminalNickname === '' || state.terminalNickname.startsWith('Terminal ')
  return data.terminalNumber && followsNumber ? { ...next, terminalNickname: `Terminal ${data.terminalNumber}` } : next
})
