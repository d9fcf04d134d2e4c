/** From the cashier's keys, scans and buttons to the acts of the sale. */

export { getAvailableActionGroups, isHotkeyAvailable } from './actionGroups'
export { startPreviousSaleCancellation } from './cancellations'
export { choosePaymentMethod } from './choosePaymentMethod'
export { getProductEntryMethod } from './getProductEntryMethod'
export { handleSaleKeyPress } from './handleSaleKeyPress'
export { getHotkeyMissingFeature } from './hotkeyFeatures'
export { getHotkeyLabel, getPreSaleCounterForHotkey } from './hotkeyLabels'
export {
  findHotkeyConflicts,
  getNameSearchHotkey,
  isAlwaysVisibleHotkey,
  isFooterHotkey,
  isHotkeyHidden,
  isHotkeyRemovable,
  isNameSearchByHotkeyOnly,
} from './hotkeyRules'
export { getPreSaleTerm, setInteractiveHuman } from './inputLine'
export type { KeyActionRequest } from './keyPress'
export {
  CREDENTIAL_SCAN_INTER_KEY_MS,
  classifyEntrySource,
  createScanDetector,
  createTypedConfirmDetector,
  type EntrySource,
  getKeyEventTime,
  isCredentialScanned,
  SCAN_BURST_GAP_MS,
  SCAN_ENTER_MAX_GAP_MS,
  SCAN_INTER_KEY_MS,
  SCAN_MIN_LENGTH,
  type ScanDetector,
  TYPED_CONFIRM_INTER_KEY_MS,
  TYPED_CONFIRM_MAX_ENTER_GAP_MS,
  TYPED_CONFIRM_MIN_LENGTH,
} from './scanDetector'
export { sendScanDiagnostic } from './scanDiagnostics'
export {
  discardScanQueue,
  enqueueScan,
  getActiveScanGeneration,
  isActiveScanStale,
  isRepeatedScan,
  isScanQueueBusy,
  isStaleScanGeneration,
  notifyStaleScanDiscarded,
  requestScanHold,
  type ScanOptions,
} from './scanQueue'
export { isSaleStartingWithKey } from './startSaleWithKey'
export { openTefMenu } from './statusKeys/cardOperations'
export { askToRecoverCancelledSale, askToReprintDocument, searchDocumentToReload } from './statusKeys/commonCommands'
export { showStatusConfirmation, showStatusPrompt } from './statusPrompts'
