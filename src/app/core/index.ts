/**
 * What the application core offers to every subject: the store, the way between scenes, the road of the keys, and
 * everything that opens over a scene. Components are imported from their own files (`@/core/kit/Button`).
 */

export type { DialogRequest } from './dialog/dialogQueue'
export {
  dialogConfirm,
  dialogHide,
  dialogShow,
  dialogUpdate,
  hasDialogWithButtons,
  showAlert,
} from './dialog/dialogQueue'
export { type AppHistory, appHistory, navigateTo, setNavigator } from './history'
export {
  captureNextKey,
  getKeyNote,
  type KeyNote,
  type KeyOwner,
  type KeyTaker,
  type KeyTakerPlace,
  markKeyUsed,
  takeKeys,
  typeIntoField,
} from './keyboard/keyRoad'
export { useKeys } from './keyboard/useKeys'
export { getKeyName } from './kit/getKeyName'
export { handleBackToHomeKey } from './kit/handleBackToHomeKey'
export { isEditableElement } from './kit/isEditableElement'
export { plainText } from './kit/plainText'
export { renderMarkup } from './kit/renderMarkup'
export { type FastMessageType, showFastMessage } from './notice/showFastMessage'
export { hideVirtualKeyboard, showVirtualKeyboard, updateKeyboardReducer } from './onScreenKeyboard/virtualKeyboard'
export {
  type AskPermissionOptions,
  askDiscountLimitPermission,
  askPermission,
  cancelAskPermission,
  type DiscountLimitRequest,
  updateAskPermissionReducer,
} from './permission/askPermission'
export { hasPermission, lacksPermission } from './permission/hasPermission'
export { validateAskPermission } from './permission/validateAskPermission'
export * from './shell'
export { slices } from './slices'
export type { PermissionGrant } from './slices/HelperAskPermission'
export { HelperCashierHistory } from './slices/HelperCashierHistory'
export { HelperCashierMovement } from './slices/HelperCashierMovement'
export { HelperCommandExecuter } from './slices/HelperCommandExecuter'
export { HelperDiagnostic } from './slices/HelperDiagnostic'
export type { DialogButton, DialogDescriptor } from './slices/HelperDialog'
export { HelperFood99 } from './slices/HelperFood99'
export { HelperIFood } from './slices/HelperIFood'
export type { KeyboardField } from './slices/HelperKeyboard'
export { HelperMercafacil } from './slices/HelperMercafacil'
export { HelperScreenSaver } from './slices/HelperScreenSaver'
export { HelperSynchronizer } from './slices/HelperSynchronizer'
export { HelperUpdaterWindows } from './slices/HelperUpdaterWindows'
export { VALUE_GETTER_DEFAULTS, type ValueGetterState } from './slices/HelperValueGetter'
export { SceneCashierOpenClose } from './slices/SceneCashierOpenClose'
export { SceneFood99Manager } from './slices/SceneFood99Manager'
export { SceneIFoodManager } from './slices/SceneIFoodManager'
export { SceneInitialSetting } from './slices/SceneInitialSetting'
export { SceneLogin } from './slices/SceneLogin'
export { SceneReport } from './slices/SceneReport'
export { SceneRoutineReturnable } from './slices/SceneRoutineReturnable'
export { SceneSettings } from './slices/SceneSettings'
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
export type { Theme } from './theme/buildTheme'
export { buildTheme } from './theme/buildTheme'
export { chooseLogo, type LogoChoice, type LogoOptions } from './theme/chooseLogo'
export {
  adjustColorForContrast,
  CONTRAST_MIN_LARGE,
  CONTRAST_MIN_TEXT,
  ensureContrast,
  getBrandColorInfo,
  parseColor,
} from './theme/contrast'
export { NAMED_COLORS, type ThemeColor } from './theme/namedColors'
export { normalizeTheme, THEME_LABELS } from './theme/palettes'
export { useTheme } from './theme/useTheme'
export { applyValueGetterMask } from './valueGetter/applyValueGetterMask'
export {
  appendInputComma,
  appendInputDigits,
  formatInputValue,
  isDecimalSeparatorKey,
  parseInputValue,
  parseTypedNumber,
  removeInputLastChar,
} from './valueGetter/rawInput'
export {
  getValueGetterDisplayValue,
  updateValueGetterReducer,
  type ValueGetterRequest,
  valueGetterBackspace,
  valueGetterCancel,
  valueGetterComma,
  valueGetterConfirm,
  valueGetterHide,
  valueGetterPaste,
  valueGetterSetFreeText,
  valueGetterShow,
  valueGetterType,
} from './valueGetter/valueGetter'
export { setLoading, setLoadingKeyFilter } from './veil/setLoading'
