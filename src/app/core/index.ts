/** What the application core offers to every subject. */

export { slices } from './slices'
export type { DialogButton, DialogDescriptor } from './slices/HelperDialog'
export type { ValueGetterRequest } from './slices/HelperValueGetter'
export {
  type AppDispatch,
  type AppState,
  type AppStore,
  type AppThunk,
  createAppStore,
  useAppDispatch,
  useAppState,
} from './store'
