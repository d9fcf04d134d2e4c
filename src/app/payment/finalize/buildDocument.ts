/*
 * Assembles the main record of a document out of the sale, the settings and the loyalty club's
 * transaction. Numbering runs first, because the operation it returns decides whether a model is
 * chosen, a withdrawal number reserved and the sale's trail attached. The model then decides
 * whether the customer is searched for, and the customer found supplies the name and address. The
 * remaining helpers each return a group of fields that are spread into one object.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { getCustomerAddressData } from '@/fiscal/rules/customerAddress'
import { getCnpjDocumentModel, isCpfNfeWanted, needsNfeForCustomer } from '@/fiscal/rules/documentModel'
import { getDocumentSaleKey } from '@/fiscal/rules/returnNfe'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { buildDocumentCustomerOrderFields } from '@/order/rules/buildDocumentCustomerOrderFields'
import { verantisDocumentFields } from '@/payment/club/verantis/verantisTransactions'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { NO_VOUCHER } from '@/payment/records/voucherFields'
import { reserveWithdrawalNumber } from '@/payment/withdrawal/reserveWithdrawalNumber'
import { toIsoTime } from '@/sale/state/saleAttempt'
import { isBuyer } from '@/sale/state/saleCustomer'
import type { MercafacilTransaction } from '@/type/clubs'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { Customer, SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_SALE_RETURN,
  PRESALETYPE_DELIVERY,
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  RETURNTYPE_CASH,
} from '@/type/sale'
import { cancelledItemsOfSale, saleAttemptActionIds } from './attemptTrail'
import { numberDocument } from './numberDocument'
import type { SaleToStore } from './saveSaleDocument'

/** The document of a sale, still without what its lines add to it. */
export function buildDocument(toStore: SaleToStore, isServiceOnly: boolean): AppThunk<Promise<DocumentRecord>> {
  return async (dispatch, getState) => {
    const { sale, iddocument, isReturnWithNfe } = toStore
    // Taken once, before the first await, so settings and club transaction come from the same
    // moment even if the store changes while the steps below wait.
    const { HelperSettings: settings, HelperMercafacil } = getState()
    // The tests below read the operation from this result and not from the sale, so this has to
    // come before them.
    const numbering = await dispatch(numberDocument(toStore, isServiceOnly))
    const isSale = numbering.operation === 'sale'
    // A budget, or a return without NF-e, gets no model, and the key is then left out of the
    // record altogether.
    const model = isSale || isReturnWithNfe ? chooseModel(toStore, settings) : undefined
    const customer = await findCustomerOfDocument(toStore, model, settings)
    // A number is reserved only for a sale, and only with both printer settings on; anything else
    // stores null.
    const hasPassword = isSale && settings.printer.printWithdrawVia && settings.printer.withdrawalPasswordEnabled
    const withdrawal_number = hasPassword ? await takeWithdrawalNumber(iddocument) : null
    // Later spreads win over earlier keys of the same name, so moving one of them can change what
    // is stored.
    return {
      iddocument,
      created: trustedNow(),
      status: 'active',
      withdrawal_number,
      ...numbering,
      operation_type: sale.preSaleType === PRESALETYPE_DELIVERY ? 'delivery' : 'default',
      origin: sale.origin,
      terminal_number: settings.general.terminalNumber,
      ...(model && { model }),
      ...getReturnFields(toStore),
      ...getCustomerFields(sale, customer),
      ...getTotals(sale),
      id_vip_member: numbering.operation === 'budget' ? null : sale.idVipMember,
      iduser: getLoggedUser()?.iduser,
      iduserseller: sale.userSeller?.iduser,
      userseller_name: sale.userSeller?.name,
      ...getOrderFields(sale),
      ...buildDocumentCustomerOrderFields(sale),
      ...getClubFields(sale, HelperMercafacil.mercafacil),
      ...(numbering.operation === 'budget' && { promotion_applied_ids: JSON.stringify(sale.promotionApplyedIds) }),
      note: sale.saleNote,
      contingency: 0,
      returnable_data: JSON.stringify(sale.returnableProductList),
      // By this id a sale that a power cut interrupted finds its first try, or learns that it is registered already.
      sale_attempt_id: sale.saleAttemptId,
      ...(isSale && {
        sale_started_at: toIsoTime(sale.saleStartedAt),
        cancelled_items: cancelledItemsOfSale(sale),
        suspicious_action_ids: await saleAttemptActionIds(sale),
      }),
    }
  }
}

/**
 * A reservation that gives null doesn't stop the sale: the cashier is warned and null is stored
 * with the document.
 */
async function takeWithdrawalNumber(iddocument: string): Promise<number | null> {
  const number = await reserveWithdrawalNumber(iddocument)
  if (number === null) {
    showFastMessage(
      'Não há senha de retirada reservada. A via será impressa usando o número da venda.',
      'warning',
      8000,
    )
  }
  return number
}

/**
 * Copies the totals that the sale already carries and recomputes none. Fees and promotion become 0
 * when missing; the others pass through as they are.
 */
function getTotals(sale: SceneSaleState) {
  return {
    total_gross: sale.totalItems,
    total_discount: sale.totalDiscount,
    total_surcharge: sale.totalSurcharge,
    total_delivery_fee: sale.totalDeliveryFee ?? 0,
    total_service_fee: sale.totalServiceFee ?? 0,
    total_promotion: sale.totalPromotion ?? 0,
    total_document: sale.totalFinal,
    total_received: sale.totalReceived,
    total_change: sale.totalChange,
    total_quantity: sale.totalQuantity,
  }
}

/**
 * The customer found by the search only adds a name and the address; id, e-mail, reference and
 * fidelity stay those of the sale. An empty name on the found record falls back to the sale's
 * name, since the choice is made with || and not with ??.
 */
function getCustomerFields(sale: SceneSaleState, customer: Customer | null) {
  return {
    customer_cpf_cnpj: formatCpfCnpj(sale.customerCpfCnpj ?? ''),
    customer_cpf_cnpj_promotion: formatCpfCnpj(sale.customerCpfCnpjPromotion ?? ''),
    idcustomer: sale.customerId,
    customer_name: customer?.name || sale.customerName,
    customer_email: sale.customerEmail,
    customer_reference: sale.customerReference,
    customer_fidelity: sale.customerFidelity,
    customer_address_data: JSON.stringify(getCustomerAddressData(customer)),
  }
}

/**
 * Pre-sale and service order are both optional; without one, its fields are undefined.
 */
function getOrderFields({ selectedPreSale, serviceOrder }: SceneSaleState) {
  return {
    presale_identificator: selectedPreSale?.identificator,
    pedizapid: selectedPreSale?.pedizapid as string | undefined,
    id_service_order: serviceOrder?.idserviceorder,
    service_order_code: serviceOrder?.code,
    service_order_item_description: serviceOrder?.customeritemdescription,
  }
}

/**
 * The promotion texts of the two payment triggers are joined one per line, those of going to
 * payment first, and give an empty string when there are none. Printer lines are stored as JSON
 * only if there is at least one, whereas the Cresce Vendas promotions are always written, as {}
 * when missing.
 */
function getClubFields(sale: SceneSaleState, club: MercafacilTransaction | null) {
  const { promotionSumary, cresceVendasPromotions, verantisTransaction } = sale
  return {
    promotion_sumary: [
      ...promotionSumary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT],
      ...promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD],
    ].join('\n'),
    ...verantisDocumentFields(verantisTransaction),
    mercafaciltransactionid: club?.transactionId,
    mercafacilprinterlines: club?.printerLines?.length ? JSON.stringify(club.printerLines) : undefined,
    crescevendas_promotions: JSON.stringify(cresceVendasPromotions ?? {}),
  }
}

/** What a return says of the sale it takes back, and of how the customer got his money. */
function getReturnFields({ sale, operation, isReturnWithNfe }: SaleToStore): Partial<DocumentRecord> {
  const { returnOriginDocument: origin, returnType } = sale
  // Holds the origin document itself, not true. A return without an origin is therefore falsy here
  // and gets neither a key reference nor a returned id.
  const isReturn = operation === OPERATION_SALE_RETURN && origin
  // A return with NF-e quotes the sale_key of the origin directly; another return leaves it to
  // getDocumentSaleKey. An empty key keeps the field out of the record.
  const fiscal_key_reference = isReturn && (isReturnWithNfe ? origin.sale_key : getDocumentSaleKey(origin))
  // The return type is written for every operation. Only a cash return also takes the NO_VOUCHER
  // fields.
  return {
    return_type: returnType,
    ...(returnType === RETURNTYPE_CASH && NO_VOUCHER),
    ...(fiscal_key_reference && { fiscal_key_reference }),
    ...(isReturn && { returned_iddocument: origin.iddocument }),
  }
}

/** Undefined leaves the choice to the transmission. */
function chooseModel({ sale, isReturnWithNfe }: SaleToStore, settings: HelperSettings): string | undefined {
  const { customerCpfCnpj, customerNfeRequested, customerCnpjModel, saleNoteModel, totalFinal } = sale
  // The model rules get just the tax id and the total, with a missing id passed as an empty
  // string.
  const document = { customer_cpf_cnpj: customerCpfCnpj ?? '', total_document: totalFinal }
  // Without fiscal documents no paper may call itself an invoice.
  if (!settings.fiscal.active) return undefined
  // These two cases settle on 55 before the CNPJ rule is asked, so a return with NF-e never
  // depends on the customer's kind of tax id.
  if (isReturnWithNfe || isCpfNfeWanted(document, settings, customerNfeRequested, saleNoteModel)) return '55'
  // A null from the rule becomes undefined, the one value that means no model was chosen here.
  return getCnpjDocumentModel(document, settings, customerCnpjModel, saleNoteModel) ?? undefined
}

/**
 * An NF-e names its customer's address. Nobody waits long for it: without an answer the record counts that the sale has
 * already.
 */
async function findCustomerOfDocument(
  { sale, isReturnWithNfe }: SaleToStore,
  model: string | undefined,
  settings: HelperSettings,
): Promise<Customer | null> {
  const document = { customer_cpf_cnpj: sale.customerCpfCnpj ?? '', total_document: sale.totalFinal, model }
  // The search is skipped unless the document is a return with NF-e, has model 55, or the
  // customer's rule asks for an NF-e. The record then takes its customer name from the sale.
  if (!isReturnWithNfe && model !== '55' && !needsNfeForCustomer(document, settings)) return null
  try {
    const [customer] = await searchCustomers({ cpfcnpj: sale.customerCpfCnpj ?? '' })
    // An answer without a customer is not a failure: it gives null and does not fall back on the
    // customer selected in the sale.
    return customer ?? null
  } catch (error) {
    const message = getErrorMessage(error)
    writeLocalLog('finalizeSalePortal', null, `Falha ao buscar dados do cliente por CPF/CNPJ:\n${message}`)
    reportCaughtError('medium', 'customer-search', message, error)
    const known = sale.selectedCustomer
    // After a failed search the selected customer is used only if isBuyer accepts his tax id for
    // this sale. Otherwise the result is null, and the document goes on with the name the sale
    // holds.
    return known && isBuyer(sale, { cpfcnpj: known.cpfcnpj }) ? known : null
  }
}
