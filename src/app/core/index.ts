/** What the application core offers to every subject. */

export { hasShell, onShellMessage, requestShell, ShellError, sendToShell, startRecord } from './shell'
export { slices } from './slices'
export type { DialogButton, DialogDescriptor } from './slices/HelperDialog'
export type { ValueGetterRequest } from './slices/HelperValueGetter'
export { storage } from './storage'
export {
  type AppDispatch,
  type AppState,
  type AppStore,
  type AppThunk,
  createAppStore,
  useAppDispatch,
  useAppState,
} from './store'
