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
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { escapeHtml } from '@/helper/Function/text'
import { recallCustomerPriceList } from '@/payment/customer/customerPriceList'
import { identifyVipCustomer } from '@/payment/customer/identifyLoyaltyCustomer'
import { getComboItemDiscount } from '@/payment/pricing/comboLines'
import { applyWholesalePrices, removeWholesalePrice } from '@/payment/pricing/wholesalePrices'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import { withDocumentCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord, SuspiciousAction } from '@/type/database'
import type { ProductComplementSelection, SaleEntry, SaleProduct } from '@/type/SaleProduct'
import type { ReloadProduct } from '@/type/SceneSale'
import {
  OPERATION_SALE,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_VIEWING_DOCUMENT_RELOAD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'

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
  const lines = parseJson<{ productList?: (SaleProduct | null)[] }>(details)?.productList
  if (!Array.isArray(lines)) return []
  return lines.flatMap(line =>
    line?.idproduct && !line.cancelled && !isServiceKind(line.item_kind) && !isHeldElsewhere(line) ? line : [],
  )
}

/** Still billed by its presale or service order, or goods that were to come back: sold from here, it would be paid twice. */
const isHeldElsewhere = ({ idpresale, from_service_order, sequential_origin }: SaleProduct) =>
  Boolean(idpresale || from_service_order || sequential_origin)

export function viewDocumentForReload(document: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    const lines = await db.documentproduct.where('iddocument').equals(document.iddocument).sortBy('sequential')
    dispatch(
      updateSaleReducer({
        reloadDocument: document,
        reloadDocumentProducts: lines,
        saleStatus: STATUS_VIEWING_DOCUMENT_RELOAD,
      }),
    )
  }
}

export function leaveReloadView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isCancelledSale = getState().SceneSale.reloadDocument?.source === 'cancelled-sale'
    dispatch(
      updateSaleReducer(
        isCancelledSale
          ? { saleStatus: STATUS_WAITING_PRODUCT, reloadDocument: null, reloadDocumentProducts: [] }
          : { saleStatus: STATUS_SEARCHING_DOCUMENT_RELOAD },
      ),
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
    const { lines, missing } = await dispatch(rebuildLines(reloadDocumentProducts)).finally(() =>
      dispatch(setLoading(false)),
    )
    if (lines.length === 0) {
      const text = 'Nenhum item da venda está disponível no cadastro atual de produtos.'
      dispatch(dialogShow({ title: 'Não foi possível recarregar', text }))
      return
    }

    await dispatch(resetSaleState())
    const document = reloadDocument?.source === 'cancelled-sale' ? null : reloadDocument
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

function rebuildLines(
  products: readonly ReloadProduct[],
): AppThunk<Promise<{ lines: SaleProduct[]; missing: string[] }>> {
  return async (_dispatch, getState) => {
    const lines: SaleProduct[] = []
    const missing: string[] = []
    for (const stored of products) {
      const product = await findItemProduct(stored)
      if (!product) {
        missing.push(stored.product_name)
        continue
      }
      const carried = 'internal_uuid' in stored ? carryFromCancelledSale(stored) : carryFromDocument(stored)
      lines.push(
        await buildSaleProduct(getState(), {
          product,
          entryMethod: 'imported',
          code: stored.product_code ?? null,
          quantity: stored.quantity,
          price: stored.price,
          note: stored.note ?? null,
          complements: parseJsonObject(stored.complements) as ProductComplementSelection | null,
          pizzasnapshot: parseJsonObject(stored.pizzasnapshot),
          ...carried,
        }),
      )
    }
    return { lines, missing }
  }
}

/** What operators gave and quantities earned is not given again; what a combo gives belongs to its price. */
function carryFromCancelledSale(line: SaleProduct): Partial<SaleEntry> {
  const comboDiscount = getComboItemDiscount(line)
  return {
    price: removeWholesalePrice(line).price,
    total_discount: comboDiscount,
    unit_discount: line.quantity > 0 ? roundDecimals(comboDiscount / line.quantity, 4) : 0,
    comboDiscount: line.idproductcombo ? comboDiscount : null,
    idproductcombo: line.idproductcombo,
    comboInstanceUuid: line.comboInstanceUuid,
    comboName: line.comboName,
    comboUnitPrice: line.comboUnitPrice,
    comboQuantity: line.comboQuantity,
    comboBasePrice: line.comboBasePrice,
  }
}

function carryFromDocument(line: Exclude<ReloadProduct, SaleProduct>): Partial<SaleEntry> {
  return {
    unit_discount: line.unit_discount ?? 0,
    total_discount: line.total_discount ?? 0,
    unit_surcharge: line.unit_surcharge ?? 0,
    total_surcharge: line.total_surcharge ?? 0,
    prorated_delivery_fee: line.prorated_delivery_fee ?? 0,
    prorated_service_fee: line.prorated_service_fee ?? 0,
    idproductcombo: line.idproductcombo ?? null,
    ...(line.idproductcombo && {
      comboDiscount: roundDecimals(Math.max(0, (line.total_discount ?? 0) - (line.prorated_discount ?? 0)), 2),
    }),
  }
}
