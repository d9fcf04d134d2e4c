/*
 * Takes one entry through a row of checks, builds its line, finds the line's place and writes
 * lines, prices and selection to the sale in one state change. Checks that need only the entry
 * come first, and the limit on the total follows once the built line has its price. Some of these
 * steps wait for other work, so whether the sale is over is asked after the last of them and
 * before the line is placed. A refusal comes back as an outcome with its text, by which a caller
 * that adds several entries knows when to stop.
 */
import type { AppState, AppThunk } from '@/core/store'
import { showOnSecondDisplay } from '@/device/native/showOnSecondDisplay'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { formatMoney } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { isPosServiceSaleEnabled, isServiceKind } from '@/helper/Function/product/serviceKind'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { insertPreSaleProduct } from '@/order/presale/preSaleProducts'
import { PIZZA_ASSEMBLY_REQUIRED_MESSAGE, PIZZA_QUANTITY_MESSAGE } from '@/order/rules/isPizzaItem'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { checkItemLimits, isValidItemQuantity, MIN_ITEM_QUANTITY } from '@/payment/pricing/itemLimits'
import { priceByQuantity } from '@/payment/pricing/wholesalePrices'
import { isSaleOver } from '@/sale/engine/state/runSaleCommand'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { serializeSale } from '@/sale/state/serializeSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleEntry, SaleProduct } from '@/type/SaleProduct'
import { SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'
import { buildSaleProduct } from './buildSaleProduct'
import { findStockRefusal } from './findStockRefusal'
import { placeLine } from './placeLine'
import { refuseEntry } from './refuseEntry'
import { notifyStaleScanDiscarded } from './scanQueue'

/** What became of an entry: its line, or the text that the operator was shown. */
export type AddProductOutcome = { added: true; line: SaleProduct } | { added: false; message: string }

/** Checks an entry and puts it into the sale: a line of its own, or more of an equal one. */
export function addProduct(entry: SaleEntry, playInsertedSound = true): AppThunk<Promise<AddProductOutcome>> {
  return async (dispatch, getState) => {
    const { product } = entry
    const quantity = entry.quantity ?? 1
    const { general, sound } = getState().HelperSettings
    const refuse = (message: string): AddProductOutcome => {
      dispatch(refuseEntry(message, product.name))
      return { added: false, message }
    }
    sendScanDiagnostic('add-start', { idproduct: product.idproduct, quantity })

    // The first check that answers a text ends the chain, so a wrong quantity starts no lookup of
    // pizza sizes or stock. Each check reads the state when its turn comes, as the sale may have
    // changed while the one before it waited. `stockCheckQuantity` replaces the quantity for the
    // stock alone.
    const refusal =
      checkQuantity(getState(), entry, quantity) ??
      (await checkKind(getState(), entry, quantity)) ??
      (await findStockRefusal(getState(), product, entry.stockCheckQuantity ?? quantity))
    if (refusal) return refuse(refusal)
    const line = await buildSaleProduct(getState(), entry)
    // The line is measured and not the entry, because `buildSaleProduct` may round the price and
    // turn a fraction into 1.
    const limitRefusal = checkItemLimits(line.quantity, line.price, { maxItemTotal: general.maxItemTotal })
    if (limitRefusal) return refuse(limitRefusal)

    // From here to the update nothing waits, so the sale cannot end between this question and the
    // insertion. Asked any earlier, a line could still land in a sale that ended meanwhile.
    if (dispatch(isSaleOver())) {
      sendScanDiagnostic('add-stale-abort', { idproduct: product.idproduct })
      notifyStaleScanDiscarded(product.name, 'inclusao do item na venda')
      return { added: false, message: `${escapeHtml(product.name)} não foi lançado: a venda foi encerrada.` }
    }

    const placed = placeLine(getState(), line)
    if ('refusal' in placed) return refuse(placed.refusal)
    const { productList, index, alteredProductIndexList } = placed
    const { saleStartedAt } = getState().SceneSale
    // Line and prices in one change: the screen is drawn once and the sale stored once.
    dispatch(
      updateSaleReducer({
        productList: priceByQuantity(getState(), productList),
        saleStartedAt: saleStartedAt || trustedNow(),
        alteredProductIndexList,
        selectedProductListIndex: index,
        selectedProductListEditingIndex: null,
        lastProductAdded: line,
        selectedProductInternalUuid: null,
      }),
    )
    sendScanDiagnostic('add-inserted', { idproduct: product.idproduct, index })

    // `priceByQuantity` may have given the line another price than it was built with, so the
    // display and the pre-sale get the line as stored.
    const soldLine = getState().SceneSale.productList[index] ?? line
    showOnSecondDisplay(`${line.product_name}\nPreço: ${formatMoney(soldLine.price)}`)
    if (playInsertedSound && sound.active && sound.playOnInsertProduct) playSound('productInserted')
    // The stored line may hold more than this entry, when it was added to an equal one:
    // `line.quantity` is the part that is new.
    if (general.saleModel === SALEMODEL_PRESALECOLLECTOR) await dispatch(insertPreSaleProduct(soldLine, line.quantity))
    return { added: true, line: soldLine }
  }
}

function checkQuantity({ HelperSettings, SceneSale }: AppState, { product }: SaleEntry, quantity: number) {
  // Written as a negation so that NaN is refused too, since every comparison with NaN is false. A
  // positive quantity below the minimum is reported as low; zero, negative and NaN as high.
  if (!(quantity >= MIN_ITEM_QUANTITY)) {
    const message = 'A quantidade do produto deve ser maior que zero.'
    reportError(
      quantity > 0 ? 'low' : 'high',
      'sale-inconsistency',
      `${message}\n\nProduto:\n${JSON.stringify(product)}\n\nQuantidade:\n${JSON.stringify(quantity)}\n\nState:\n${serializeSale(SceneSale)}`,
    )
    return message
  }
  if (!isValidItemQuantity(quantity)) {
    reportError(
      'medium',
      'sale-inconsistency',
      `Quantidade do produto acima do máximo permitido. ${product.name}: ${quantity}`,
    )
    return 'Quantidade inválida para o produto'
  }
  // The price is 0 because only the quantity is limited here; `addProduct` checks the total when
  // the line is built.
  return checkItemLimits(quantity, 0, { maxItemQuantity: HelperSettings.general.maxItemQuantity })
}

async function checkKind({ HelperSettings }: AppState, entry: SaleEntry, quantity: number) {
  const { product, pizzasnapshot, entryMethod } = entry
  if (isServiceKind(product.item_kind) && !isPosServiceSaleEnabled(HelperSettings)) {
    return 'A venda de serviços não está liberada neste caixa.'
  }
  // An assembled pizza is settled here: 2 passes, 0.5 is refused, and its size is not looked up.
  if (pizzasnapshot) return Number.isInteger(quantity) ? null : PIZZA_QUANTITY_MESSAGE
  // An imported entry may carry a pizza size without its assembly; from other entry methods it is
  // refused below.
  if (entryMethod === 'imported' || !(await isPizzaSize(product.idproduct))) return null
  return PIZZA_ASSEMBLY_REQUIRED_MESSAGE
}
