/*
 * Turns a scanned or typed code into the message for the display. A code is tried first as a scale
 * label, then as a stored product code, and the product found gets its price text from its own
 * price or from its pizza flavours. An unknown code and an inactive product give the same reply.
 */
import type { AppState } from '@/core/store'
import { isParsableBalanceLabel, parseBalanceLabel } from '@/device/scale/scaleLabel'
import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { getPizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'
import type { ProductRecord } from '@/type/database'
import { formatPriceCheckerReply } from './formatPriceCheckerReply'

export const NOT_FOUND = '#nfound'

type Settings = Pick<AppState, 'HelperSettings'>

/** The active product behind a code, and the reply that shows it on a device of this model. */
export async function queryPriceCheckerProduct(
  state: Settings,
  code: string,
  model: string | null = null,
): Promise<{ reply: string; product: ProductRecord | null }> {
  const product = await findProduct(state, code)
  if (!product?.active) return { reply: NOT_FOUND, product: null }
  const cents = (await getPizzaStartingPrices()).get(product.idproduct)
  // Undefined means that the product has no entry among the pizza prices and shows its own price.
  // A null is an entry without a price and must be passed on, to read "SEM SABOR".
  const pizzaPrice = cents === undefined ? null : { cents }
  return { reply: formatPriceCheckerReply(product.name, product.price, model, pizzaPrice), product }
}

async function findProduct(state: Settings, code: string): Promise<ProductRecord | undefined> {
  const { balance, general } = state.HelperSettings
  const isDigits = /^\d+$/.test(code)
  const label = isDigits && isParsableBalanceLabel(code, balance) ? await parseBalanceLabel(state, code) : null
  if (label?.product) return label.product

  let records = await db.productcode.where('code').equals(code).toArray()
  // The exact spelling wins; the normalized one is tried only when that finds nothing.
  if (records.length === 0 && isDigits) {
    records = await db.productcode.where('normalizedcode').equals(normalizeProductCode(code)).toArray()
  }
  const preferred = general.preferEanOverPlu ? 'ean13' : 'plu'
  // One code can belong to several records. The setting picks the type that goes first, and
  // without a record of that type the first one found serves.
  const record = records.find(({ codetype }) => codetype === preferred) ?? records[0]
  return record && db.product.get(record.idproduct)
}
