/*
 * Takes an entry through checks of quantity, kind, stock and limits, then writes it to the sale as
 * a new line or as more of an equal one. Building the line and asking for stock are awaited, so
 * the state is read afresh afterwards and an entry whose sale or scan has passed is dropped. From
 * that check to the reducer update nothing is awaited, so the index that placeLine finds still
 * fits the list being stored. The second display, the sound and the pre-sale step follow only once
 * the line is in.
 */
import { type AppState, type AppThunk, setLoading } from '@/core'
import { showOnSecondDisplay } from '@/device'
import {
  escapeHtml,
  formatNumber,
  getErrorMessage,
  parseNumber,
  playSound,
  reportError,
  roundDecimals,
  trustedNow,
} from '@/helper/Function'
import { insertPreSaleProduct, isFromServiceOrder, isPizzaItem, isPizzaSize } from '@/order'
import {
  checkItemLimits,
  checkProductStock,
  getItemSurchargeForQuantity,
  isComboItem,
  isPosServiceSaleEnabled,
  isServiceKind,
  isValidItemQuantity,
  MIN_ITEM_QUANTITY,
  priceByQuantity,
  STOCK_STATUS_INSUFFICIENT,
  STOCK_STATUS_UNVERIFIED,
  warnStockUnverified,
} from '@/payment'
import { getSaleTotals, serializeSale, updateSaleReducer } from '@/sale/engine'
import { isActiveScanStale, isStaleScanGeneration, notifyStaleScanDiscarded, sendScanDiagnostic } from '@/sale/input'
import type { SaleEntry, SaleProduct } from '@/type/SaleProduct'
import { SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'
import { buildSaleProduct } from './buildSaleProduct'
import { isMarketplaceSale } from './isMarketplaceSale'
import { refuseEntry } from './refuseEntry'

/** What became of an entry: its line, or the text that the operator was shown. */
export type AddProductOutcome = { added: true; line: SaleProduct } | { added: false; message: string }

interface InsertOptions {
  playInsertedSound?: boolean
  /** False once the operator gave the entry up. */
  isWanted?: () => boolean
}

/** Checks an entry and puts it into the sale: a line of its own, or more of an equal one. */
export function insertLine(
  entry: SaleEntry,
  { playInsertedSound = true, isWanted = () => true }: InsertOptions = {},
): AppThunk<Promise<AddProductOutcome>> {
  return async (dispatch, getState) => {
    const { product } = entry
    const quantity = entry.quantity ?? 1
    // This snapshot belongs to the moment of entry. Its session key and scan generation are
    // compared with the current ones after the waits.
    const { SceneSale, HelperSettings } = getState()
    // Shows the text and returns it, so that the caller learns the same reason as the operator.
    const refuse = (message: string): AddProductOutcome => {
      dispatch(refuseEntry(message))
      return { added: false, message }
    }
    sendScanDiagnostic('add-start', { idproduct: product.idproduct, quantity })

    // These checks need no waiting and come first; the kind is looked at only when the quantity
    // passed.
    const refusal = checkQuantity(getState(), entry, quantity) ?? checkKind(getState(), entry, quantity)
    if (refusal) return refuse(refusal)
    // The pizza lookup runs beside the building of the line, and only for entries that have no
    // snapshot and were not imported.
    const [line, isPizzaToAssemble] = await Promise.all([
      buildSaleProduct(getState(), entry),
      !entry.pizzasnapshot && entry.entryMethod !== 'imported' && isPizzaSize(product.idproduct),
    ])
    if (isPizzaToAssemble) {
      return refuse('Pizza precisa ser montada no caixa (tamanho e sabores) e não pode ser lançada por este caminho.')
    }
    // An entry may name another quantity for the stock question than the one its line will carry.
    const stockRefusal = await checkStock(getState(), entry, entry.stockCheckQuantity ?? quantity)
    if (stockRefusal) return refuse(stockRefusal)
    const { maxItemTotal } = HelperSettings.general
    // The price is known only now, so this is where the total of the line can be held against its
    // maximum.
    const limitRefusal = checkItemLimits(line.quantity, line.price, { maxItemTotal })
    if (limitRefusal) return refuse(limitRefusal)

    // Each sale has a session key of its own: an entry that outlived its sale is no part of the next one.
    const isSaleOver = getState().SceneSale.verantisSessionKey !== SceneSale.verantisSessionKey
    // A reply that arrives late must not put goods into the next customer's sale. This path does
    // not go through refuse, so it has to end the loading state itself.
    if (isSaleOver || isStaleScanGeneration(SceneSale.productScanGeneration) || isActiveScanStale()) {
      sendScanDiagnostic('add-stale-abort', { idproduct: product.idproduct })
      notifyStaleScanDiscarded(escapeHtml(product.name), 'inclusao do item na venda')
      dispatch(setLoading(false))
      return { added: false, message: `${escapeHtml(product.name)} não foi lançado: a venda foi encerrada.` }
    }

    // Asked as late as possible, after the last wait. The message is empty because the operator
    // gave the entry up and needs no reason.
    if (!isWanted()) return { added: false, message: '' }

    // Uses the current state, not the snapshot: other lines may have entered during the waits.
    const placed = placeLine(getState(), line)
    if ('refusal' in placed) return refuse(placed.refusal)
    const { productList, index, alteredProductIndexList } = placed
    // The start time is stamped by the first line and kept by the later ones.
    const { saleStartedAt, paymentList } = getState().SceneSale
    // Line, prices and totals in one change: the screen is drawn once and the sale stored once.
    dispatch(
      updateSaleReducer({
        ...getSaleTotals({ productList: priceByQuantity(getState(), productList), paymentList }),
        saleStartedAt: saleStartedAt || trustedNow(),
        alteredProductIndexList,
        selectedProductListIndex: index,
        selectedProductListEditingIndex: null,
        lastProductAdded: line,
        selectedProductInternalUuid: null,
      }),
    )
    sendScanDiagnostic('add-inserted', { idproduct: product.idproduct, index })

    // Read back from the sale, because priceByQuantity may have changed the price there; the line
    // as built is only a fallback.
    const soldLine = getState().SceneSale.productList[index] ?? line
    showOnSecondDisplay(`${line.product_name}\nPreço: R$ ${formatNumber(soldLine.price)}`)
    const { sound, general } = HelperSettings
    if (playInsertedSound && sound.active && sound.playOnInsertProduct) playSound('productInserted')
    // The collector passes on the stored line with the quantity of this entry alone, which differs
    // from the line's own after a merge.
    if (general.saleModel === SALEMODEL_PRESALECOLLECTOR) {
      await dispatch(insertPreSaleProduct(soldLine, index, quantity))
    } else {
      dispatch(setLoading(false))
    }
    return { added: true, line: soldLine }
  }
}

function checkQuantity({ HelperSettings, SceneSale }: AppState, { product }: SaleEntry, quantity: number) {
  // Written as a negation so that NaN is refused as well. A positive quantity below the minimum is
  // reported as low; zero, negative and NaN are reported as high.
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
  // No price is needed for this limit, so 0 is passed and only the maximum quantity is given.
  return checkItemLimits(quantity, 0, { maxItemQuantity: HelperSettings.general.maxItemQuantity })
}

function checkKind({ HelperSettings }: AppState, { product, pizzasnapshot }: SaleEntry, quantity: number) {
  if (isServiceKind(product.item_kind) && !isPosServiceSaleEnabled(HelperSettings)) {
    return 'A venda de serviços não está liberada neste caixa.'
  }
  // Two pizzas pass and 1.5 do not; the rule applies only to entries that carry a snapshot.
  if (pizzasnapshot && !Number.isInteger(quantity)) return 'A quantidade de pizza deve ser um número inteiro.'
  return null
}

/** Shops that sell only what they have ask the Portal; without the network the sale goes on. */
async function checkStock({ HelperSettings }: AppState, { product }: SaleEntry, quantity: number) {
  const { active, preventOutOfStockSale } = HelperSettings.stock
  if (!active || !preventOutOfStockSale || quantity <= 0 || isServiceKind(product.item_kind)) return null
  try {
    const { status } = await checkProductStock(product.idproduct, quantity)
    // Stock that could not be verified gives a warning and lets the entry pass, whereas a thrown
    // error becomes the refusal text.
    if (status === STOCK_STATUS_UNVERIFIED) warnStockUnverified()
    return status === STOCK_STATUS_INSUFFICIENT ? 'Produto sem estoque suficiente para a venda.' : null
  } catch (error) {
    return escapeHtml(getErrorMessage(error))
  }
}

type PlacedLine = { productList: SaleProduct[]; index: number; alteredProductIndexList: number[] }

/** The sale's lines with the new one: at the end, or as more of an equal line. */
function placeLine({ SceneSale, HelperSettings }: AppState, line: SaleProduct): PlacedLine | { refusal: string } {
  const { productList, alteredProductIndexList } = SceneSale
  const { general } = HelperSettings
  const mayAccumulate = general.accumulateProductQuantity && !isMarketplaceSale(SceneSale)
  // With -1 the lookup below yields undefined, which leads to a new line at the end.
  const equalIndex = mayAccumulate ? productList.findIndex(other => isSameGoods(other, line)) : -1
  const equalLine = productList[equalIndex]
  if (!equalLine) {
    const index = productList.length
    return {
      productList: [...productList, line],
      index,
      alteredProductIndexList: addIndex(alteredProductIndexList, index),
    }
  }

  // Rounding removes the residue of binary sums: 0.1 + 0.2 is stored as 0.3. The limits are then
  // checked again, since two allowed quantities may exceed them together.
  const quantity = roundDecimals(equalLine.quantity + line.quantity, 6)
  if (!isValidItemQuantity(quantity)) return { refusal: 'Quantidade inválida para o produto' }
  // The surcharge is worked out for the grown quantity, so that the limit check sees the line as
  // it would become.
  const surcharge = getItemSurchargeForQuantity(equalLine, quantity)
  const refusal = checkItemLimits(quantity, equalLine.price, general, surcharge)
  if (refusal) return { refusal }

  const grownLine = { ...equalLine, quantity }
  const lastIndex = productList.length - 1
  // Both branches build a new array and leave the one in the state untouched.
  if (!general.moveAccumulatedProductToEnd || equalIndex === lastIndex) {
    return {
      productList: productList.with(equalIndex, grownLine),
      index: equalIndex,
      alteredProductIndexList: addIndex(alteredProductIndexList, equalIndex),
    }
  }
  // Removing a line shifts those behind it. With four lines and the equal one at 1, the altered
  // indexes [1, 3] become [3, 2]: the grown line is now last and the former last one moved up.
  const moveIndex = (index: number) => (index === equalIndex ? lastIndex : index > equalIndex ? index - 1 : index)
  return {
    productList: [...productList.toSpliced(equalIndex, 1), grownLine],
    index: lastIndex,
    alteredProductIndexList: addIndex(alteredProductIndexList.map(moveIndex), lastIndex),
  }
}

/**
 * The set keeps an index from being listed twice when the same line grows again.
 */
const addIndex = (indexes: readonly number[], index: number) => [...new Set([...indexes, index])]

/** Equal goods at an equal price, prepared alike, so that one line can stand for both. */
function isSameGoods(line: SaleProduct, added: SaleProduct): boolean {
  // A line whose price was lowered for its quantity is compared by the price it had before, or
  // further units at the normal price would not match it. Complements are compared as text, so the
  // same ones in another order count as different.
  return (
    line.idproduct === added.idproduct &&
    (parseNumber(line.price_before_wholesale) ?? line.price) === added.price &&
    !line.cancelled &&
    // A merged scale label would lose its code, and the same label could enter twice.
    line.entry_method !== 'scale_label' &&
    added.entry_method !== 'scale_label' &&
    (line.note || '') === (added.note || '') &&
    (line.customer_name || '') === (added.customer_name || '') &&
    JSON.stringify(line.complements ?? {}) === JSON.stringify(added.complements ?? {}) &&
    !isFromServiceOrder(line) &&
    ![line, added].some(either => isComboItem(either) || isPizzaItem(either))
  )
}
