/*
 * Puts an earlier sale on view and turns it into a new one. Recovery reads the lines from the
 * record of a cancelled sale, a stored document has them in its own table, and both leave them in
 * the sale's state as reloadDocument and reloadDocumentProducts. Reloading looks up each line in
 * today's catalogue, resets the sale and only then writes the new lines, the customer and the
 * prices that depend on them. The source 'cancelled-sale' tells the two kinds apart all the way,
 * since they differ in what is carried over.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { findItemProduct } from '@/helper/Function/product/localProducts'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { escapeHtml } from '@/helper/Function/text'
import { identifyVipCustomer } from '@/payment/customer/identifyLoyaltyCustomer'
import { getComboItemDiscount } from '@/payment/pricing/comboLines'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import { withDocumentCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { perUnit } from '@/sale/totals/perUnit'
import type { DocumentRecord, SuspiciousAction } from '@/type/database'
import type { SaleEntry, SaleProduct } from '@/type/SaleProduct'
import type { ReloadProduct } from '@/type/SceneSale'
import {
  OPERATION_SALE,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_VIEWING_DOCUMENT_RELOAD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { describeWholesalePrice, restoreDocumentLine } from './restoreDocumentLine'

/** Brings the lines of a stored or cancelled sale into a new one. */

const LAST_RECOVERED_KEY = 'lastRecoveredCancelledSaleId'

/** Shows the sale that was cancelled last, for the customer who wants it after all. Each comes back once. */
export function recoverCancelledSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const warn = (text: string) => showFastMessage(text, 'warning')
    if (getState().SceneSale.productList.length > 0) {
      return warn('Finalize ou cancele a venda atual antes de recuperar uma venda cancelada.')
    }
    // Newest first, passing over cancellations with nothing left to recover. An older sale is not
    // offered once the newest of these has come back.
    const cancelled = await db.suspiciousaction
      .orderBy('created')
      .reverse()
      .filter(action => action.actiontype === 'cancel-unfinished-sale' && readRecoverableLines(action).length > 0)
      .first()
    if (!cancelled) return warn('Não há venda cancelada para recuperar.')
    if (cancelled.idsuspiciousaction === storage.getItem(LAST_RECOVERED_KEY)) {
      return warn('A última venda cancelada já foi recuperada.')
    }
    // The view shows price times quantity less what the combo gives, without the operators'
    // discounts, which a cancelled sale does not get back. 3 at 8 make 24.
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
  // Details that hold no list of products count as nothing to recover, so one such record does not
  // end the search.
  if (!Array.isArray(cancelled?.productList)) return []
  return cancelled.productList.flatMap(line => {
    const isLeft = line?.idproduct && !line.cancelled && !isServiceKind(line.item_kind)
    return isLeft && !isHeldElsewhere(line, cancelled.marketplaceOrder) ? line : []
  })
}

/**
 * Whether the line is still billed by its presale, service order or marketplace order, or was a return: sold from here, it
 * would be paid twice.
 */
function isHeldElsewhere(line: SaleProduct, marketplaceOrder: string | undefined): boolean {
  // Being imported is not enough: rebuildLines gives that same entry method to the lines it
  // reloads, and these may be recovered again if their sale is cancelled too.
  const isOfOrder = marketplaceOrder && line.entry_method === 'imported'
  return Boolean(line.idpresale || line.from_service_order || line.sequential_origin || isOfOrder)
}

export function viewDocumentForReload(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleStatus } = getState().SceneSale
    const reloadDocumentProducts = await db.documentproduct
      .where({ iddocument: document.iddocument })
      .sortBy('sequential')
    // If the status changed while the lines were being read, the operator has moved on, and the
    // view must not replace what is on screen now.
    if (getState().SceneSale.saleStatus !== saleStatus) return
    dispatch(
      updateSaleReducer({
        reloadDocument: document,
        reloadDocumentProducts,
        saleStatus: STATUS_VIEWING_DOCUMENT_RELOAD,
      }),
    )
  }
}

export function leaveReloadView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A stored sale was picked in the search, so back leads there. A cancelled one was opened
    // without a search and returns to waiting for a product.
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

/** Starts a new sale with the lines on view. */
export function reloadItemsIntoSale(): AppThunk<Promise<void>> {
  return runSaleCommand(startReloadedSale(), { joinAs: 'reloadItemsIntoSale' })
}

function startReloadedSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read before the reset below, because the id and the customer are still needed after it.
    const { reloadDocument, reloadDocumentProducts } = getState().SceneSale
    dispatch(setLoading(true))
    // Null for a cancelled sale, which has no stored document to take a customer from.
    const document = reloadDocument?.source === 'cancelled-sale' ? null : reloadDocument
    // The veil is lifted even if a lookup fails.
    const { lines, missing } = await dispatch(rebuildLines(reloadDocumentProducts, document !== null)).finally(() =>
      dispatch(setLoading(false)),
    )
    // This comes before the reset, so the view stays as it was when nothing can be rebuilt.
    if (lines.length === 0) {
      const text = 'Nenhum item da venda está disponível no cadastro atual de produtos.'
      dispatch(dialogShow({ title: 'Não foi possível recarregar', text }))
      return
    }

    await dispatch(resetSaleState())
    // Noted only once there are lines to bring back: a sale whose products are all missing can be
    // tried again later.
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
    // The customer must already be in the state, since the number to identify is read from there.
    // This gives a member his VIP price without his being asked for again.
    if (document) await dispatch(identifyVipCustomer(getState().SceneSale.customerCpfCnpj))
    // Needs the lines in the sale, as the price depends on quantity: a single rice stored at the
    // wholesale 8 returns to 10.
    await dispatch(applyWholesalePrices())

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

/** The lines at their stored prices, and the names of those that the catalogue no longer has. */
function rebuildLines(
  products: readonly ReloadProduct[],
  isStoredSale: boolean,
): AppThunk<Promise<{ lines: SaleProduct[]; missing: string[] }>> {
  return async (_dispatch, getState) => {
    const lines: SaleProduct[] = []
    const missing: string[] = []
    // One after the other, so the new sale keeps the order of the view.
    for (const line of products.map(restoreDocumentLine)) {
      const product = await findItemProduct(line)
      if (!product) {
        missing.push(line.product_name)
        continue
      }
      const amounts = getRepeatedAmounts(line, isStoredSale)
      // The amounts follow the line in this spread so that they replace its stored discounts,
      // surcharges and promotions.
      const entry = { ...line, ...amounts, product, code: line.product_code, entryMethod: 'imported' } as const
      const rebuilt = await buildSaleProduct(getState(), entry)
      // Tells from the product whether the price kept is a wholesale one, which
      // applyWholesalePrices relies on afterwards.
      lines.push({ ...rebuilt, ...describeWholesalePrice(rebuilt, product) })
    }
    return { lines, missing }
  }
}

/**
 * What a combo gives belongs to its price. What operators gave and added comes back with a stored sale, and not with a
 * cancelled one. Promotions, clubs, vouchers and methods of payment give theirs anew.
 */
function getRepeatedAmounts(line: SaleProduct, isStoredSale: boolean): Partial<SaleEntry> {
  const comboDiscount = getComboItemDiscount(line)
  // A discount of 3, of which the combo gave 2 and an operator 1, stays 3 for a stored sale and
  // becomes 2 for a cancelled one.
  const discount = comboDiscount + (isStoredSale ? getOperatorDiscount(line) : 0)
  // What the method of payment added is taken off, as the new sale may be paid otherwise: 2.5 with
  // 0.5 of it leaves 2.
  const surcharge = isStoredSale ? line.total_surcharge - (line.prorated_paymentmethod_surcharge ?? 0) : 0
  // Promotions are set to 0 and not left out, because the caller spreads this over the old line
  // and a missing field would keep its stored value.
  return {
    comboDiscount,
    total_discount: roundDecimals(discount, 2),
    unit_discount: perUnit(discount, line.quantity),
    total_surcharge: roundDecimals(surcharge, 2),
    unit_surcharge: perUnit(surcharge, line.quantity),
    total_promotion: 0,
    unit_promotion: 0,
    ...(!isStoredSale && { prorated_delivery_fee: 0, prorated_service_fee: 0 }),
  }
}
