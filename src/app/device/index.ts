/** What printers, drawer, scale and displays offer to the other subjects. */

export { getNativePlugin, type NativePlugins } from './native/getNativePlugin'
export { showOnSecondDisplay } from './native/showOnSecondDisplay'
export {
  printExchangeCoupons,
  printPreSale,
  printServiceOrderReceipt,
  printWithdrawalVia,
} from './otherPrintouts'
export {
  cashDrawerUnavailableReason,
  openCashDrawer,
  paymentMethodOpensDrawer,
  sendCashDrawerPulse,
} from './print/openCashDrawer'
export {
  BARCODE_CODE39,
  concatPrintContent,
  PrintBuilder,
  type PrintContent,
  type TextAlignment,
} from './print/PrintBuilder'
export { buildCutCommand, printContent } from './print/printContent'
export { renderEmailPrint } from './print/renderPrintout'
export { showScreenPrint } from './print/showScreenPrint'
export {
  buildHighlightBlock,
  buildItemLine,
  buildStoreHeader,
  isHighlightInverted,
  padDocumentNumber,
} from './printout/blocks'
export { getQrCodeFromXml } from './printout/getQrCodeFromXml'
export { buildDocumentPrintout, printDocument, printDocumentSafely } from './printout/printDocument'
export { printExchangeVoucherBalance } from './printout/printExchangeVoucherBalance'
export { printReturnableRemainder } from './printout/printReturnableRemainder'
export { printSlip } from './printout/printSlip'
export { cancelScaleReading, readScaleWeight } from './readScaleWeight'
