import { db } from '@/helper/Database/database'
import { roundDecimals } from '@/helper/Function/numbers'
import { fetchPreSaleItems, IN_BACKGROUND, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { isRefusal, type KitchenOrder, type NewKitchenLine, type PreSaleOrder } from './kitchenOrders'
import { postProductionOrder, readDocumentLines } from './postProductionOrder'

/**
 * Has the kitchen make what a paid presale holds and nobody has confirmed, and what was paid but never reached the Portal.
 * Before the presale is closed there: its items go with it. Answers whether anything was new; throws when that fails.
 */
export async function tellKitchenOfPreSale(order: KitchenOrder, preSale: PreSaleOrder): Promise<boolean> {
  const { idpresale, needsConfirmation, newLines, lacksLines } = preSale
  let missing = lacksLines ? await findMissingLines(preSale) : []
  try {
    if (needsConfirmation) await postPreSaleChange('/presale/notify-confirmation', { idpresale }, IN_BACKGROUND)
  } catch (error) {
    if (!isRefusal(error)) throw error
    reportPreSaleFailure('Erro ao notificar confirmação da pré-venda', error)
    // The Portal confirms nothing, or has the presale no more: the lines of the sale say what is new.
    missing = newLines
  }
  if (missing.length > 0) await printLines(order, missing)
  return newLines.length > 0
}

/** A save that got no answer may have reached the Portal all the same. */
async function findMissingLines(preSale: PreSaleOrder): Promise<NewKitchenLine[]> {
  try {
    const { productList } = await fetchPreSaleItems(preSale, IN_BACKGROUND)
    const held = new Map(productList.map(line => [line.internal_uuid, line.quantity]))
    return preSale.newLines.flatMap(line => {
      const lacking = roundDecimals(line.known + line.quantity - (held.get(line.internal_uuid) ?? 0), 3)
      return lacking > 0 ? [{ ...line, quantity: Math.min(lacking, line.quantity) }] : []
    })
  } catch (error) {
    if (!isRefusal(error)) throw error
    return preSale.newLines
  }
}

async function printLines({ iddocument, salePriority, manual }: KitchenOrder, wanted: readonly NewKitchenLine[]) {
  const document = iddocument && (await db.document.get(iddocument))
  if (!document) return
  const quantities = new Map(wanted.map(line => [line.iddocumentproduct, line.quantity]))
  const lines = (await readDocumentLines(document.iddocument)).flatMap(line => {
    const quantity = quantities.get(line.iddocumentproduct)
    return quantity ? [{ ...line, quantity }] : []
  })
  await postProductionOrder(document, { salePriority, manual, lines })
}
