/** The shared functions: what every part of the terminal asks of texts, numbers, settings, the clock and the machine. */

export type { AndroidBridge, NativeLogLevel } from './android'
export {
  captureCameraBarcode,
  checkUpdates,
  focusApp,
  getLocalIpAddress,
  openDevTools,
  openExternalUrl,
  restartApp,
  setAppFullScreen,
} from './appWindow'
export {
  DISCOUNT_PERMISSIONS,
  type DiscountDenial,
  registerDiscountDenied,
  registerSuspiciousAction,
} from './audit/registerSuspiciousAction'
export { fireSyncTrigger, registerSyncTrigger } from './audit/syncTrigger'
export {
  dialogCashierClosed,
  getCashBalance,
  getOpenCashierControl,
  hasOpenCashier,
  isCashierControlActive,
} from './cashier/openCashier'
export type { ClockState } from './clock/TrustedClock'
export {
  getClockDriftSeverity,
  getClockOffsetSeconds,
  getClockState,
  hasClockProblem,
  isClockCorrectionActive,
  recordServerTime,
  shouldShowClockWarning,
  trustedNow,
} from './clock/trustedNow'
export { getPaymentMethodColor, isDarkColor } from './colors'
export { dateBrToIso, dateIsoToBr, dateLibrary, getSecondsSinceMidnight, isIsoDate, parseCloudDate } from './dates'
export { md5Hex, sha1Hex, sha256Hex } from './digests'
export {
  type CodedError,
  createCodedError,
  type ErrorCode,
  getErrorMessage,
  serializeError,
  validationError,
} from './errors'
export { generateNumericCode } from './generateNumericCode'
export { generateQrCodeImage } from './generateQrCodeImage'
export { getOperationTitle } from './getOperationTitle'
export {
  formatCpfCnpj,
  formatPhone,
  gtinCheckDigit,
  isIpv4Address,
  isValidGtin,
  normalizeAlphanumeric,
  onlyNumbers,
  removeMask,
  validateCnpj,
  validateCpf,
  validateEmail,
} from './identifiers'
export { deepClone, isJson, normalizeJsonObject, parseJson, parseJsonObject, safeStringify } from './json'
export { jsonToXml } from './jsonToXml'
export { foldKeypad, getHotkeyActions, isAlphanumericKeyCode, isDigitKeyCode, keyCodeToChar } from './keys'
export { removeFromArray, uniqueValues } from './lists'
export { deleteLocalFile, readLocalFile, temporaryDirectory, writeLocalFile } from './localFiles'
export { getLoggedUser, isLoggedIn } from './loggedUser'
export { type CompanyRecord, consultCnpjWebService } from './lookup/consultCnpjWebService'
export { corsRelayUrl } from './lookup/corsRelayUrl'
export {
  checkServerStatus,
  getProductCodeStatus,
  getProductStock,
  getProductStockList,
  type ProductCodeStatus,
  type ProductStock,
} from './lookup/portalLookups'
export { copyNativeLogsToDownloads, readNativeLastCrash, readNativeLogs, writeNativeLog } from './nativeLog'
export { formatNumber, isInteger, isNumeric, parseNumber, parsePositiveNumber, roundDecimals } from './numbers'
export { getAppVersion, getEnvironment, getOperationalSystem, isAndroid, isDesktopShell, isWeb } from './platform'
export { playSound, SOUNDS, type SoundName } from './playSound'
export { findItemProduct, indexProductNames, type OrderItem } from './product/localProducts'
export {
  type BalanceLabel,
  type BalanceLabelValues,
  type BalanceSettings,
  composeBalanceLabel,
  computeBalanceLabelValues,
  findBalanceProductByCode,
  isBalanceLabelCode,
  isBalanceLabelLayoutValid,
  isParsableBalanceLabel,
  parseBalanceLabel,
  validateBalanceLabelLayout,
} from './product/scaleLabel'
export { getUnitDecimals, isFractionalProduct, isManualFractionalProduct } from './product/units'
export { INITIAL_WEIGHING, nextWeighingState, type WeighingState } from './product/weighing'
export { publishFunctions } from './publishFunctions'
export { flushPendingCrashes } from './report/flushPendingCrashes'
export { type ReportDetails, type ReportLevel, reportCaughtError, reportError } from './report/reportError'
export { onUnhandledRejection, onWindowError, reportUncaughtError } from './report/uncaughtErrors'
export { writeLocalLog } from './report/writeLocalLog'
export {
  animateScrollTop,
  getBodyZoom,
  getCurrentRoute,
  getScreenBreakpoint,
  getWindowHeight,
  getWindowWidth,
  isSaleScene,
  isVerticalScreen,
  type ScreenBreakpoint,
} from './screen'
export { type Email, type EmailImage, sendEmail } from './sendEmail'
export { getLocalSettings } from './settings/getLocalSettings'
export { loadSettings, readStoredSettings } from './settings/loadSettings'
export { isFidelityOrVipActive, shouldAskFidelityOrVipCpf } from './settings/loyaltySettings'
export { mergeSettings } from './settings/mergeSettings'
export { saveSettings } from './settings/saveSettings'
export {
  resetSynchronizationMarkers,
  SYNCHRONIZATION_MARKER_KEYS,
  type SynchronizationMarkerKey,
} from './settings/synchronizationMarkers'
export { uploadSettings } from './settings/uploadSettings'
export { sleep } from './sleep'
export { startSunmiScanner, stopSunmiScanner } from './sunmiScanner'
export {
  capitalize,
  escapeHtml,
  extractBetween,
  getTextBetween,
  isMasculineWord,
  removeAccents,
  repeatText,
  sanitizeText,
  sanitizeUtf8,
  splitByLength,
  trimText,
  withArticle,
} from './text'
