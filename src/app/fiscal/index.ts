/** Fiscal documents: their model, their numbers and keys, and what the law asks of a sale. */

export { cancelFiscalDocument, type FiscalCancellation } from './cancelFiscalDocument'
export { classifyRequestError, type RequestErrorClass } from './classifyRequestError'
export {
  type CustomerAddressData,
  type CustomerRegistration,
  getCustomerAddressData,
  hasCompleteCustomerAddress,
  isInterstateOperation,
  isValidStateRegistration,
  normalizeStateRegistration,
} from './customerAddress'
export { emailDanfe, printDanfe } from './danfe'
export {
  type ChosenModel,
  type CustomerDocument,
  type DocumentModel,
  getCnpjDocumentModel,
  getDefaultDocumentModel,
  getDocumentModel,
  getOnDemandDocumentModel,
  hasForeignCnpjCustomer,
  isCnpjNfeAsked,
  isCpfCustomer,
  isCpfNfeAsked,
  isCpfNfeWanted,
  isNfeOnDemandEnabled,
  type ModelChoices,
  needsNfeForCustomer,
} from './documentModel'
export { buildFiscalAccessKey, type FiscalData, type FiscalNumber, reserveFiscalNumber } from './fiscalNumbering'
export { getNfceQrContent } from './getNfceQrContent'
export { isDocumentRegistered } from './isDocumentRegistered'
export { issueInContingency } from './issueInContingency'
export {
  isSaleKeyConsistent,
  isValidDocumentNumber,
  isValidDocumentSeries,
  isValidSaleKey,
  parseSaleKey,
  type SaleKeyParts,
  saleKeyCheckDigit,
} from './saleKey'
export {
  getDocumentSaleKey,
  getReturnCfop,
  isAuthorizedFiscalDocument,
  isNfeOnSaleReturnAsked,
  RETURN_CFOP_MAP,
  shouldIssueNfeOnSaleReturn,
} from './saleReturn'
export { shouldShowRejectedSalesGate } from './shouldShowRejectedSalesGate'
export { type FiscalResult, type TransmissionTiming, transmitFiscalDocument } from './transmitFiscalDocument'
