import { type AppThunk, showFastMessage } from '@/core'
import {
  getCnpjDocumentModel,
  getCustomerAddressData,
  getDocumentSaleKey,
  getOnDemandDocumentModel,
  isCpfNfeWanted,
  needsNfeForCustomer,
} from '@/fiscal'
import { db, runCriticalWrite } from '@/helper/Database'
import {
  formatCpfCnpj,
  getLoggedUser,
  parseJson,
  reportCaughtError,
  reportError,
  roundDecimals,
  saveSettings,
  trustedNow,
  writeLocalLog,
} from '@/helper/Function'
import { toIsoTime } from '@/sale'
import { server } from '@/sync'
import type { CancelledItem, DocumentRecord, ProductRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { Customer, SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  OPERATION_SALE,
  OPERATION_SALE_RETURN,
  PRESALETYPE_DELIVERY,
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type SaleOperation,
} from '@/type/sale'
import { isPosServiceSaleEnabled } from '../stockCheck'
import { buildDocumentLines, type DocumentLines } from './buildDocumentLines'
import { buildDocumentPayment } from './buildDocumentPayment'
import { nextNonFiscalNumber } from './nextNonFiscalNumber'

/** The longest that a paying customer waits for his registration to be looked up. */
const CUSTOMER_LIMIT_MS = 8000
const ATTEMPT_LEAD_MS = 5 * 60 * 1000

/** The sale as it is to be stored: checked, and with the operation it really has. */
export interface SaleToStore {
  sale: SceneSaleState
  operation: SaleOperation
  iddocument: string
  isReturnWithNfe: boolean
}

const isCountedLine = (line: SceneSaleState['productList'][number]) => !line.cancelled

/** Turns the sale into its stored records, all or nothing. Throws in words before anything is written. */
export function saveSaleDocument(toStore: SaleToStore): AppThunk<Promise<DocumentRecord>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings, HelperMercafacil } = getState()
    const sale = await completeProductIds(toStore.sale)
    const products = await readProducts(sale)
    const isServiceOnly = checkServices(sale, products, toStore.operation, isPosServiceSaleEnabled(settings))

    const base = await dispatch(buildDocument({ ...toStore, sale }, isServiceOnly, HelperMercafacil.mercafacil))
    const built = buildDocumentLines({
      sale,
      settings,
      document: base,
      products,
      isReturnWithNfe: toStore.isReturnWithNfe,
    })
    const document = completeTotals(base, built)
    const payments = sale.paymentList.map(payment => buildDocumentPayment(payment, document.iddocument))
    await writeRecords(sale, document, built.lines, payments)
    return document
  }
}

/** A product may have been deleted and created anew since its line was entered: its name finds it. */
async function completeProductIds(sale: SceneSaleState): Promise<SceneSaleState> {
  const ids = sale.productList.map(line => line.idproduct)
  const known = new Set(await db.product.where('idproduct').anyOf(ids).primaryKeys())
  if (ids.every(id => known.has(id))) return sale
  const productList = await Promise.all(
    sale.productList.map(async line => {
      if (known.has(line.idproduct)) return line
      const product = await db.product.where({ name: line.product_name }).first()
      if (!product) throw new Error(`ID do produto '${line.product_name}' não pôde ser encontrado.`)
      return { ...line, idproduct: product.idproduct }
    }),
  )
  return { ...sale, productList }
}

async function readProducts({ productList }: SceneSaleState): Promise<Map<string, ProductRecord>> {
  const ids = productList.filter(isCountedLine).map(line => line.idproduct)
  const products = await db.product.where('idproduct').anyOf(ids).toArray()
  return new Map(products.map(product => [product.idproduct, product]))
}

/** Answers whether the sale holds services only. */
function checkServices(
  { productList }: SceneSaleState,
  products: Map<string, ProductRecord>,
  operation: SaleOperation,
  isEnabled: boolean,
): boolean {
  const lines = productList.filter(isCountedLine)
  const services = lines.filter(line => (products.get(line.idproduct)?.item_kind ?? line.item_kind) === 'service')
  if (!services.length) return false
  if (!isEnabled) {
    throw new Error('A venda de serviços não está liberada neste caixa. Remova os serviços da venda para continuar.')
  }
  if (operation === OPERATION_SALE_RETURN) throw new Error('Serviço não pode ser devolvido por aqui.')
  if (services.length < lines.length && operation === OPERATION_SALE) {
    throw new Error(
      'Este caixa ainda não registra produtos e serviços na mesma venda. Faça uma venda para os produtos e outra para os serviços.',
    )
  }
  return operation === OPERATION_SALE
}

interface Numbering {
  operation: string
  synchronization: number
  document_number: string | number | null
}

/** What the tax authority numbers stays without a number here, and is held until it has one. */
function numberDocument(
  { operation, isReturnWithNfe }: SaleToStore,
  isServiceOnly: boolean,
): AppThunk<Promise<Numbering>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    const ownNumber = async (name: string): Promise<Numbering> => ({
      operation: name,
      synchronization: 1,
      document_number: await nextNonFiscalNumber(name, settings),
    })
    if (isServiceOnly) return ownNumber('service')
    if (operation === OPERATION_BUDGET) {
      const document_number = await dispatch(takeBudgetNumber())
      return { operation: 'budget', synchronization: 1, document_number }
    }
    if (operation === OPERATION_SALE_RETURN && !isReturnWithNfe) return ownNumber('sale-return')
    const name = operation === OPERATION_SALE_RETURN ? 'sale-return' : 'sale'
    if (!settings.fiscal.active) return ownNumber(name)
    return { operation: name, synchronization: 0, document_number: null }
  }
}

function takeBudgetNumber(): AppThunk<Promise<number>> {
  return async (dispatch, getState) => {
    let number = Number.parseInt(String(getState().HelperSettings.budget.nextBudgetNumber), 10) || 1
    const isTaken = async () => (await db.document.where({ document_number: number, operation: 'budget' }).count()) > 0
    while (await isTaken()) number += 1
    void dispatch(saveSettings({ budget: { nextBudgetNumber: number + 1 } }))
    return number
  }
}

function buildDocument(
  toStore: SaleToStore,
  isServiceOnly: boolean,
  mercafacil: unknown,
): AppThunk<Promise<DocumentRecord>> {
  return async (dispatch, getState) => {
    const { sale, iddocument, isReturnWithNfe } = toStore
    const settings = getState().HelperSettings
    const numbering = await dispatch(numberDocument(toStore, isServiceOnly))
    const isSale = numbering.operation === 'sale'
    const model = isSale || isReturnWithNfe ? chooseModel(toStore, settings) : undefined
    const customer = await findCustomerOfDocument(toStore, model)
    const operator = getLoggedUser()
    const club = mercafacil as { transactionId?: string; printerLines?: unknown[] } | null
    if (isSale && settings.printer.printWithdrawVia && settings.printer.withdrawalPasswordEnabled) {
      // Ranges of pickup passwords are not reserved here yet.
      showFastMessage(
        'Não há senha de retirada reservada. A via será impressa usando o número da venda.',
        'warning',
        8000,
      )
    }
    return {
      iddocument,
      created: trustedNow(),
      status: 'active',
      withdrawal_number: null,
      ...numbering,
      operation_type: sale.preSaleType === PRESALETYPE_DELIVERY ? 'delivery' : 'default',
      origin: sale.origin,
      terminal_number: settings.general.terminalNumber,
      customer_cpf_cnpj: formatCpfCnpj(sale.customerCpfCnpj ?? ''),
      ...(model && { model }),
      ...getReturnReference(toStore),
      customer_cpf_cnpj_promotion: formatCpfCnpj(sale.customerCpfCnpjPromotion ?? ''),
      customer_email: sale.customerEmail,
      customer_name: customer?.name || sale.customerName,
      idcustomer: sale.customerId,
      customer_reference: sale.customerReference,
      customer_fidelity: sale.customerFidelity,
      customer_address_data: JSON.stringify(getCustomerAddressData(customer)),
      total_gross: sale.totalItems,
      total_discount: sale.totalDiscount,
      total_surcharge: sale.totalSurcharge,
      total_delivery_fee: sale.totalDeliveryFee ?? 0,
      total_service_fee: sale.totalServiceFee ?? 0,
      total_promotion: sale.totalPromotion ?? 0,
      id_vip_member: numbering.operation === 'budget' ? null : sale.idVipMember,
      total_document: sale.totalFinal,
      total_received: sale.totalReceived,
      total_change: sale.totalChange,
      total_quantity: sale.totalQuantity,
      iduser: operator?.iduser,
      iduserseller: sale.userSeller?.iduser,
      userseller_name: sale.userSeller?.name,
      promotion_sumary: [
        ...sale.promotionSumary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT],
        ...sale.promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD],
      ].join('\n'),
      presale_identificator: sale.selectedPreSale?.identificator,
      pedizapid: sale.selectedPreSale?.pedizapid as string | undefined,
      mercafaciltransactionid: club?.transactionId,
      mercafacilprinterlines: club?.printerLines?.length ? JSON.stringify(club.printerLines) : undefined,
      crescevendas_promotions: JSON.stringify(sale.cresceVendasPromotions ?? {}),
      note: sale.saleNote,
      contingency: 0,
      returnable_data: JSON.stringify(sale.returnableProductList),
      return_type: sale.returnType,
      ...(sale.returnType === 'cash' && { exchange_voucher_used: 'S' }),
      id_service_order: sale.serviceOrder?.idserviceorder,
      service_order_code: sale.serviceOrder?.code,
      service_order_item_description: sale.serviceOrder?.customeritemdescription as string | undefined,
      ...(isSale && {
        sale_started_at: toIsoTime(sale.saleStartedAt),
        sale_attempt_id: sale.saleAttemptId,
        cancelled_items: listCancelledItems(sale),
        suspicious_action_ids: await listAttemptActionIds(sale),
      }),
    }
  }
}

function chooseModel({ sale, isReturnWithNfe }: SaleToStore, settings: HelperSettings): string | undefined {
  const { customerCpfCnpj, customerNfeRequested, customerCnpjModel, saleNoteModel, totalFinal } = sale
  const document = { customer_cpf_cnpj: customerCpfCnpj ?? '', total_document: totalFinal }
  if (isReturnWithNfe || isCpfNfeWanted(document, settings, customerNfeRequested, saleNoteModel)) return '55'
  return (
    getCnpjDocumentModel(document, settings, customerCnpjModel, saleNoteModel) ??
    getOnDemandDocumentModel(document, settings, saleNoteModel) ??
    undefined
  )
}

function getReturnReference({ sale, operation, isReturnWithNfe }: SaleToStore): Partial<DocumentRecord> {
  const origin = sale.returnOriginDocument
  if (operation !== OPERATION_SALE_RETURN || !origin) return {}
  const fiscal_key_reference = isReturnWithNfe ? origin.sale_key : getDocumentSaleKey(origin)
  return fiscal_key_reference ? { fiscal_key_reference } : {}
}

/** An NF-e names its customer's address. Nobody waits long for it: the sale goes on without. */
async function findCustomerOfDocument(
  { sale, isReturnWithNfe }: SaleToStore,
  model: string | undefined,
): Promise<Customer | null> {
  const document = { customer_cpf_cnpj: sale.customerCpfCnpj ?? '', total_document: sale.totalFinal, model }
  if (!isReturnWithNfe && model !== '55' && !needsNfeForCustomer(document)) return null
  try {
    const answer = await server.get<{ customer?: Customer[] }>(
      '/customer/search',
      { cpfcnpj: sale.customerCpfCnpj },
      { timeout: CUSTOMER_LIMIT_MS },
    )
    return answer === true ? null : (answer.data.customer?.[0] ?? null)
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error)
    writeLocalLog('finalizeSalePortal', null, `Falha ao buscar dados do cliente por CPF/CNPJ:\n${message}`)
    reportCaughtError('medium', 'customer-search', message, error)
    return null
  }
}

function listCancelledItems({ productList, removedProductList }: SceneSaleState): CancelledItem[] {
  return [...productList.filter(line => line.cancelled), ...removedProductList].map(line => ({
    id: line.internal_uuid || crypto.randomUUID(),
    idproduct: line.idproduct,
    product_code: line.product_code,
    product_name: line.product_name,
    unit: line.product_unit || line.unit || null,
    quantity: line.quantity,
    original_price: line.price,
    price: line.price,
    total_discount: line.total_discount ?? 0,
    total_surcharge: line.total_surcharge ?? 0,
    total_item: roundDecimals(line.price * line.quantity, 2),
    registered_at: toIsoTime(line.registered_at),
    entry_method: line.entry_method ?? null,
    cancelled_at: toIsoTime(line.cancelled_at),
    cancellation_user: line.cancelled_by ?? null,
  }))
}

async function listAttemptActionIds({ saleAttemptId, saleStartedAt }: SceneSaleState): Promise<string[]> {
  if (!saleAttemptId || !saleStartedAt) return []
  try {
    const since = new Date(Number(new Date(saleStartedAt)) - ATTEMPT_LEAD_MS)
    const actions = await db.suspiciousaction.where('created').aboveOrEqual(since).toArray()
    return actions
      .filter(({ details }) => parseJson<{ sale_attempt_id?: string }>(details)?.sale_attempt_id === saleAttemptId)
      .map(action => action.idsuspiciousaction)
  } catch (error) {
    reportError('low', 'sale-attempt-actions', error instanceof Error ? error.message : String(error))
    return []
  }
}

function completeTotals(document: DocumentRecord, { lines, nettedAmount, taxTotals }: DocumentLines): DocumentRecord {
  const total_surcharge = roundDecimals(document.total_surcharge - nettedAmount, 2)
  return {
    ...document,
    ...taxTotals,
    total_discount: roundDecimals(document.total_discount - nettedAmount, 2),
    total_surcharge,
    total_delivery_fee: Math.min(document.total_delivery_fee ?? 0, total_surcharge),
    total_service_fee: Math.min(document.total_service_fee ?? 0, total_surcharge),
    total_vip_discount: roundDecimals(
      lines.reduce((sum, line) => sum + (line.total_vip_discount ?? 0), 0),
      2,
    ),
  }
}

/** The sale is on the disk once this has ended; the budget it came from is closed in the same breath. */
async function writeRecords(
  { budgetOringinId }: SceneSaleState,
  document: DocumentRecord,
  lines: DocumentLines['lines'],
  payments: ReturnType<typeof buildDocumentPayment>[],
): Promise<void> {
  const cancelled = trustedNow()
  await runCriticalWrite(() =>
    db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
      await db.document.add(document)
      await db.documentproduct.bulkAdd(lines)
      await db.documentpayment.bulkAdd(payments)
      if (budgetOringinId) {
        await db.document.update(budgetOringinId, { status: 'cancelled', cancelled, synchronization: 1 })
      }
    }),
  )
}
