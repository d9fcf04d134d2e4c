/*
 * Works out what the kitchen still has to be told about a paid presale and returns it as an order,
 * or undefined when there is nothing to tell. The presale's share of the sale is matched with the
 * stored document lines to get their ids, and the cached copy shows which additions the Portal has
 * not saved. The document must therefore be stored before this is called.
 */
import type { AppThunk } from '@/core/store'
import { getCachedPreSale } from '@/order/portal/preSaleCache'
import type { KitchenOrder, NewKitchenLine } from '@/order/production/kitchenOrders'
import { readDocumentLines } from '@/order/production/postProductionOrder'
import { getQuantityAddedHere } from '@/order/rules/getQuantityAddedHere'
import { getPreSaleType, getShareOfBill } from '@/order/rules/preSaleBill'
import { hasProductionPlaceItems } from '@/sale/state/salePredicates'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_WAIT } from '@/type/sale'

/**
 * What the kitchen has yet to hear of a presale that was paid, if anything: what was added on the way to the payment was
 * saved without a word to it, or not even that.
 */
export function readPreSaleOrder(preSale: PreSale, iddocument: string): AppThunk<Promise<KitchenOrder | undefined>> {
  return async (_dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const presaletype = getPreSaleType(preSale)
    const { printProductionPlace } = settings.presale
    if (!printProductionPlace || presaletype === PRESALETYPE_WAIT) return

    const { lines } = getShareOfBill(sale, preSale)
    const newLines = await findNewLines(sale.productList, lines, iddocument)
    const copy = (await getCachedPreSale(preSale.idpresale))?.productList as SaleProduct[] | null | undefined
    // A line that the copy does not contain counts as 0 saved.
    const countSaved = (uuid: string) => copy?.find(line => line.internal_uuid === uuid)?.quantity ?? 0
    // With 2 known and 1 added here, a copy holding 2 lacks the addition (2 < 3) and a copy
    // holding 3 does not. Without a cached copy nothing can be compared, and lacksLines stays
    // false.
    const lacksLines =
      Boolean(copy) && newLines.some(line => countSaved(line.internal_uuid) < line.known + line.quantity)
    const needsConfirmation = printProductionPlace === 'presale_confirmation'
    // Where the kitchen waits for the confirmation, an order is returned even if newLines is
    // empty.
    if (!needsConfirmation && !lacksLines) return
    const order = { idpresale: preSale.idpresale, presaletype, needsConfirmation, newLines, lacksLines }
    return { iddocument, salePriority: sale.salePriority, preSale: order }
  }
}

/** The stored lines follow those of the whole sale, but for the cancelled ones. */
async function findNewLines(
  sold: readonly SaleProduct[],
  ofPreSale: readonly SaleProduct[],
  iddocument: string,
): Promise<NewKitchenLine[]> {
  // Spares reading the document when no line added here goes to a production place.
  if (!(await hasProductionPlaceItems(ofPreSale.filter(getQuantityAddedHere)))) return []
  const stored = await readDocumentLines(iddocument)
  return sold.flatMap(line => {
    if (line.cancelled) return []
    // Stored rows are matched by name and quantity and removed once used. Lines of the other
    // presales must take part too: if two presales each sold 1 coffee, the first line uses up the
    // first row, and the second gets its own row instead of the same one.
    const index = stored.findIndex(
      ({ product_name, quantity }) => product_name === line.product_name && quantity === line.quantity,
    )
    const [found] = index < 0 ? [] : stored.splice(index, 1)
    const quantity = getQuantityAddedHere(line)
    // includes compares object identity, so the share must hold the very line objects of the
    // sale's productList; copies would match nothing.
    if (!found || quantity === 0 || !ofPreSale.includes(line)) return []
    const { iddocumentproduct } = found
    return [{ iddocumentproduct, internal_uuid: line.internal_uuid, quantity, known: line.presale_quantity ?? 0 }]
  })
}
