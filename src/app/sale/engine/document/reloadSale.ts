import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { db } from '@/helper/Database/database'
import { parseJson, parseJsonObject } from '@/helper/Function/json'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { findItemProduct } from '@/helper/Function/product/localProducts'
import { isPosServiceSaleEnabled, isServiceKind } from '@/helper/Function/product/serviceKind'
import { escapeHtml } from '@/helper/Function/text'
import { recallCustomerPriceList } from '@/payment/customer/customerPriceList'
import { identifyVipCustomer } from '@/payment/customer/identifyLoyaltyCustomer'
import { applyPriceListsToSale } from '@/payment/customer/loyaltyPrices'
import { getComboItemDiscount } from '@/payment/pricing/comboLines'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { findCompanions } from '@/payment/records/documentGroup'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import { withDocumentCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { perUnit } from '@/sale/totals/perUnit'
import type { DocumentRecord, ProductRecord, SuspiciousAction } from '@/type/database'
import type { ProductComplementSelection, SaleEntry, SaleProduct } from '@/type/SaleProduct'
import type { ReloadProduct } from '@/type/SceneSale'
import {
  OPERATION_SALE,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_VIEWING_DOCUMENT_RELOAD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { noteKeptDiscounts } from './noteKeptDiscounts'
import { repeatDiscounts } from './repeatDiscounts'

/** Brings the lines of a stored or cancelled sale into a new one. */

const LAST_RECOVERED_KEY = 'lastRecoveredCancelledSaleId'

/** Shows the sale that was cancelled last, for the customer who wants it after all. Each comes back once. */
export function recoverCancelledSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const warn = (text: string) => showFastMessage(text, 'warning')
    if (getState().SceneSale.productList.length > 0) {
      return warn('Finalize ou cancele a venda atual antes de recuperar uma venda cancelada.')
    }
    const cancelled = await db.suspiciousaction
      .orderBy('created')
      .reverse()
      .filter(action => action.actiontype === 'cancel-unfinished-sale' && readRecoverableLines(action).length > 0)
      .first()
    if (!cancelled) return warn('Não há venda cancelada para recuperar.')
    if (cancelled.idsuspiciousaction === storage.getItem(LAST_RECOVERED_KEY)) {
      return warn('A última venda cancelada já foi recuperada.')
    }
    const lines = readRecoverableLines(cancelled).map(line => ({
      ...line,
      total_item: roundDecimals(line.quantity * line.price - getComboItemDiscount(line), 2),
    }))
    dispatch(
      updateSaleReducer({
        reloadDocument: {
          source: 'cancelled-sale',
          idsuspiciousaction: cancelled.idsuspiciousaction,
          created: cancelled.created,
          status: 'cancelled',
          total_document: roundDecimals(
            sumBy(lines, line => line.total_item),
            2,
          ),
        },
        reloadDocumentProducts: lines,
        saleStatus: STATUS_VIEWING_DOCUMENT_RELOAD,
      }),
    )
  }
}

function readRecoverableLines({ details }: SuspiciousAction): SaleProduct[] {
  const cancelled = parseJson<{ productList?: (SaleProduct | null)[]; marketplaceOrder?: string }>(details)
  if (!Array.isArray(cancelled?.productList)) return []
  return cancelled.productList.flatMap(line => {
    const isLeft = line?.idproduct && !line.cancelled && !isServiceKind(line.item_kind)
    return isLeft && !isHeldElsewhere(line, cancelled.marketplaceOrder) ? line : []
  })
}

/**
 * Still billed by its presale, service order or marketplace order, or goods that were to come back: sold from here, it would
 * be paid twice.
 */
function isHeldElsewhere(line: SaleProduct, marketplaceOrder: string | undefined): boolean {
  const isOfOrder = marketplaceOrder && line.entry_method === 'imported'
  return Boolean(line.idpresale || line.from_service_order || line.sequential_origin || isOfOrder)
}

export function viewDocumentForReload(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const readLines = (iddocument: string) => db.documentproduct.where({ iddocument }).sortBy('sequential')
    const goods = await readLines(document.iddocument)
    const receipt = isPosServiceSaleEnabled(HelperSettings) && (await findServiceReceipt(document))
    // What a service order sells is billed with it.
    const services = receipt ? (await readLines(receipt.iddocument)).filter(line => !line.id_service_order_item) : []
    if (getState().SceneSale.saleStatus !== SceneSale.saleStatus) return
    const servicesTotal = sumBy(services, line => Number(line.total_item))
    dispatch(
      updateSaleReducer({
        reloadDocument: { ...document, total_document: roundDecimals(document.total_document + servicesTotal, 2) },
        reloadDocumentProducts: [...goods, ...services],
        saleStatus: STATUS_VIEWING_DOCUMENT_RELOAD,
      }),
    )
  }
}

/** The services of the same sale, which have a document of their own. */
async function findServiceReceipt(document: DocumentRecord): Promise<DocumentRecord | undefined> {
  return (await findCompanions(document)).find(({ operation }) => operation === 'service')
}

export function leaveReloadView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isCancelledSale = getState().SceneSale.reloadDocument?.source === 'cancelled-sale'
    dispatch(
      updateSaleReducer({
        saleStatus: isCancelledSale ? STATUS_WAITING_PRODUCT : STATUS_SEARCHING_DOCUMENT_RELOAD,
        reloadDocument: null,
        reloadDocumentProducts: [],
      }),
    )
  }
}

/** Builds the lines anew from today's catalogue and starts a sale with them. */
export function reloadItemsIntoSale(): AppThunk<Promise<void>> {
  return runSaleCommand(startReloadedSale(), { joinAs: 'reloadItemsIntoSale' })
}

function startReloadedSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { reloadDocument, reloadDocumentProducts } = getState().SceneSale
    dispatch(setLoading(true))
    const document = reloadDocument?.source === 'cancelled-sale' ? null : reloadDocument
    const { lines, discounts, missing } = await dispatch(rebuildLines(reloadDocumentProducts, document)).finally(() =>
      dispatch(setLoading(false)),
    )
    if (lines.length === 0) {
      const text = 'Nenhum item da venda está disponível no cadastro atual de produtos.'
      dispatch(dialogShow({ title: 'Não foi possível recarregar', text }))
      return
    }

    await dispatch(resetSaleState())
    if (reloadDocument?.source === 'cancelled-sale') {
      storage.setItem(LAST_RECOVERED_KEY, reloadDocument.idsuspiciousaction)
    }
    dispatch(
      updateSaleReducer({
        operation: OPERATION_SALE,
        productList: lines,
        saleStatus: STATUS_WAITING_PRODUCT,
        ...(document && withDocumentCustomer(getState().SceneSale, document)),
      }),
    )
    await dispatch(applyWholesalePrices())
    if (document) {
      await dispatch(identifyVipCustomer(document.customer_cpf_cnpj ?? null))
      await dispatch(recallCustomerPriceList())
      await dispatch(applyPriceListsToSale())
      dispatch(repeatDiscounts(new Map(lines.map((line, index) => [line.internal_uuid, discounts[index] ?? 0]))))
    }

    if (missing.length > 0) {
      const text = `Estes itens não estão mais no cadastro e foram ignorados: ${escapeHtml(missing.join(', '))}.`
      dispatch(dialogShow({ title: 'Alguns itens não foram recarregados', text }))
      return
    }
    showFastMessage(
      document
        ? 'Venda recarregada. Confira os itens e finalize o pagamento.'
        : 'Itens recuperados. Confira e finalize a venda.',
    )
  }
}

interface RebuiltLines {
  lines: SaleProduct[]
  /** What operators gave on each of them, in reais. */
  discounts: number[]
  missing: string[]
}

function rebuildLines(
  products: readonly ReloadProduct[],
  document: DocumentRecord | null,
): AppThunk<Promise<RebuiltLines>> {
  return async (_dispatch, getState) => {
    const rebuilt: RebuiltLines = { lines: [], discounts: [], missing: [] }
    for (const stored of document ? noteKeptDiscounts(products, document) : products) {
      const product = await findItemProduct(stored)
      if (!product) {
        rebuilt.missing.push(stored.product_name)
        continue
      }
      const complements = parseJsonObject(stored.complements) as ProductComplementSelection | null
      const repeated = 'internal_uuid' in stored ? repeatCancelledLine(stored) : repeatStoredLine(stored)
      const line = await buildSaleProduct(getState(), {
        product,
        entryMethod: 'imported',
        code: stored.product_code ?? null,
        quantity: stored.quantity,
        price: keepsItsPrice(stored, product) ? stored.price : product.price + getComplementsPrice(complements),
        note: stored.note ?? null,
        complements,
        pizzasnapshot: parseJsonObject(stored.pizzasnapshot),
        ...repeated,
      })
      rebuilt.lines.push(line)
      rebuilt.discounts.push(document ? getOperatorDiscount({ ...stored, comboDiscount: line.comboDiscount }) : 0)
    }
    return rebuilt
  }
}

/** Everything else costs what it costs today: an old price may be one that a quantity earned, or that a supervisor granted. */
function keepsItsPrice({ idproductcombo, pizzasnapshot }: ReloadProduct, { variable_price }: ProductRecord): boolean {
  return Boolean(idproductcombo || pizzasnapshot || variable_price)
}

const repeatComboDiscount = (comboDiscount: number, quantity: number): Partial<SaleEntry> => ({
  comboDiscount,
  total_discount: comboDiscount,
  unit_discount: perUnit(comboDiscount, quantity),
})

/** What a combo gives belongs to its price. */
function repeatCancelledLine(line: SaleProduct): Partial<SaleEntry> {
  return {
    ...(line.idproductcombo && repeatComboDiscount(getComboItemDiscount(line), line.quantity)),
    idproductcombo: line.idproductcombo,
    comboInstanceUuid: line.comboInstanceUuid,
    comboName: line.comboName,
    comboUnitPrice: line.comboUnitPrice,
    comboQuantity: line.comboQuantity,
    comboBasePrice: line.comboBasePrice,
  }
}

/** With its surcharges and those of the sale: what a method of payment added comes with the next payment. */
function repeatStoredLine(line: Exclude<ReloadProduct, SaleProduct>): Partial<SaleEntry> {
  const { total_surcharge = 0, prorated_surcharge = 0, prorated_paymentmethod_surcharge: ofPayment } = line
  const isTold = (ofPayment ?? null) !== null
  const surcharge = isTold ? roundDecimals(total_surcharge - Number(ofPayment), 2) : prorated_surcharge
  return {
    ...(line.idproductcombo && repeatComboDiscount(getComboItemDiscount(line), line.quantity)),
    idproductcombo: line.idproductcombo ?? null,
    unit_surcharge: perUnit(surcharge, line.quantity),
    total_surcharge: surcharge,
    prorated_delivery_fee: line.prorated_delivery_fee ?? 0,
    prorated_service_fee: line.prorated_service_fee ?? 0,
  }
}
