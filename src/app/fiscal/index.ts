/** Fiscal documents: their model, their numbers and keys, and what the law asks of a sale. */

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
export { isDocumentRegistered } from './isDocumentRegistered'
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
