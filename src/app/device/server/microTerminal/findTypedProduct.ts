import type { AppState } from '@/core/store'
import { isParsableBalanceLabel, parseBalanceLabel } from '@/device/scale/scaleLabel'
import { db } from '@/helper/Database/database'
import { getLabelQuantity } from '@/sale/item/findProductByCode'
import type { ProductRecord } from '@/type/database'

export interface TypedProduct {
  code: string
  /** null when the code names no active product. */
  product: ProductRecord | null
  /** null when neither the text nor a scale label tells it. */
  quantity: number | null
}

/** The product and quantity in what was typed at a micro terminal: "101", "2*101", "101*2" or a scale label. */
export async function findTypedProduct(state: Pick<AppState, 'HelperSettings'>, text: string): Promise<TypedProduct> {
  const { balance, general } = state.HelperSettings
  const typed = splitMultiplication(text)
  const label = isParsableBalanceLabel(typed.code, balance) ? await parseBalanceLabel(state, typed.code) : null
  const code = label?.code ?? typed.code
  const found = label?.product ?? (await findByCode(code, general.preferEanOverPlu))
  const product = found?.active ? found : null
  if (!label) return { ...typed, product }
  const labelQuantity = label.quantity ?? null
  return { code, product, quantity: product && getLabelQuantity(product, { ...label, code, labelQuantity }) }
}

/** The longer part is the code; of two equally long ones the second. */
function splitMultiplication(text: string): Omit<TypedProduct, 'product'> {
  const [first = '', second = ''] = text.split('*')
  const [code, quantity] = first.length > second.length ? [first, second] : [second, first]
  return { code, quantity: quantity ? Number(quantity) : null }
}

async function findByCode(code: string, preferEan: boolean): Promise<ProductRecord | undefined> {
  for (const codetype of preferEan ? ['ean13', 'plu'] : ['plu', 'ean13']) {
    const record = await db.productcode.where('[codetype+code]').equals([codetype, code]).first()
    if (record) return db.product.get(record.idproduct)
  }
  return undefined
}
