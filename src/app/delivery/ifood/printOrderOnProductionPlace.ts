/*
 * Sends an order's items to the Portal for printing where they are prepared. Each item is matched
 * to a local product, because the request names products by idproduct; items without a match are
 * reported and left out. The order is marked as sent only after the Portal has answered.
 */
import { askPortal } from '@/delivery/order/askPortal'
import { buildKitchenNote } from '@/delivery/order/buildKitchenNote'
import { findDefaultProduct, findDeliveryOrderProduct } from '@/delivery/order/findDeliveryOrderProduct'
import { db } from '@/helper/Database/database'
import { reportError } from '@/helper/Function/report/reportError'
import type { HelperSettings } from '@/type/HelperSettings'
import { type IFoodOrderItem, readIFoodDetail } from './IFoodOrderDetail'
import { formatIFoodSchedule } from './labels'

type IFoodSettings = HelperSettings['ifood']

/** Asks the Portal to print an order in the kitchen and at the bar. */
export async function printOrderOnProductionPlace(orderId: string, settings: IFoodSettings): Promise<void> {
  const detail = readIFoodDetail((await db.ifoodorder.get(orderId))?.detail)
  const schedule = formatIFoodSchedule(detail)
  const warning = schedule && `AGENDADO: ${schedule}`
  // Items with quantity 0 are skipped. Promise.all keeps the lines in the order of the items,
  // however long each lookup takes.
  const lines = await Promise.all(
    detail.items.filter(item => item.quantity > 0).map(item => buildLine(item, warning, settings)),
  )
  const items = lines.filter(line => line !== null)
  // With no line left nothing is sent, and senttoproduction stays as it was.
  if (!items.length) return
  await askPortal('/ifood/order-production-print', {
    displayId: detail.displayId,
    customerName: detail.customer.name,
    items,
  })
  await db.ifoodorder.update(orderId, { senttoproduction: true })
}

async function buildLine(
  item: IFoodOrderItem,
  warning: string,
  { searchProductByGtin, idproductDefault }: IFoodSettings,
) {
  // Looked up without the options, to tell below whether the product found with them is the item's
  // own.
  const own = await findDeliveryOrderProduct({ ...item, options: [] }, { searchProductByGtin })
  const product =
    (await findDeliveryOrderProduct(item, { searchProductByGtin })) ?? (await findDefaultProduct(idproductDefault))
  if (!product) {
    const text = `Item do iFood sem produto local não foi enviado aos locais de produção. Nome: ${item.name} Código: ${item.externalCode ?? ''} EAN: ${item.ean ?? ''}`
    reportError('medium', 'ifood-sync', text)
    return null
  }
  // When an option or the default product decided the match, the printed product differs from what
  // was ordered, so the item's name goes into the note.
  const name = own?.idproduct === product.idproduct ? '' : item.name
  const note = [warning, name, buildKitchenNote(item.options, item.observations)].filter(Boolean).join('\n')
  return { idproduct: product.idproduct, quantity: item.quantity, note }
}
