import * as v from 'valibot'
import { Amount, readAnswer, Text } from '@/sync/client/answerShapes'
import { type PortalOptions, server } from '@/sync/client/PortalClient'
import type { StoredSettings } from '@/type/HelperSettings'

/** Whether the Portal answers this terminal. Never fails. */
export async function checkServerStatus({
  HelperSettings,
}: {
  readonly HelperSettings: StoredSettings
}): Promise<boolean> {
  const { contractId, deviceId } = HelperSettings.server ?? {}
  if (!contractId || !deviceId) return false
  try {
    const answer = await server.get('/status', { idcontract: contractId, iddevice: deviceId })
    return answer !== true && answer.status === 200
  } catch {
    return false // the answer to the question
  }
}

/** The Portal's stock of a product; absent when it has none. Failures go to the caller. */
export async function getProductStock(idproduct: string, options: PortalOptions = {}): Promise<number | undefined> {
  const answer = await server.get<{ quantity?: number }>('/product/stock', { idproduct }, options)
  return answer === true ? undefined : answer.data?.quantity
}

export interface ProductCodeStatus {
  reason?: 'no-price' | 'variation-parent' | 'inactive' | 'eligible' | null
  name?: string | null
}

/** Why a code is not sellable here, as the Portal tells; null when it does not say. Failures go to the caller. */
export async function getProductCodeStatus(
  code: string,
  preferEan = false,
  options: PortalOptions = {},
): Promise<ProductCodeStatus | null> {
  const question = { code, prefer: preferEan ? 'ean13' : 'plu' }
  const answer = await server.get<ProductCodeStatus>('/product/code-status', question, options)
  return answer === true ? null : (answer.data ?? null)
}

const StockList = v.object({ products: v.array(v.object({ idproduct: Text, stock: Amount })) })
export type ProductStock = v.InferOutput<typeof StockList>['products'][number]

/** The stock of several products at once. Failures go to the caller. */
export async function getProductStockList(
  products: readonly { idproduct: string; plucode?: string | null }[],
): Promise<ProductStock[]> {
  if (products.length === 0) return []
  const answer = await server.post('/product/stock-list', { products: JSON.stringify(products) })
  return readAnswer(StockList, answer).products
}
