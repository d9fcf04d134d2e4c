import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import type { ProductRecord } from '@/type/database'
import type { DeliveryOrderItem } from './DeliveryOrder'

/** The local product of an order's item, by the codes that the marketplace sends. Inactive products count too. */
export async function findDeliveryOrderProduct(
  item: Pick<DeliveryOrderItem, 'externalCode' | 'options' | 'ean'>,
  { searchProductByGtin = false } = {},
): Promise<ProductRecord | null> {
  const { externalCode, options, ean } = item
  const code = (externalCode && options.length === 1 && options[0]?.externalCode) || externalCode
  const byPlu = () => findByCode('code', 'plu', code)
  const byBarcode = async () => (await findByCode('code', 'ean13', ean)) ?? findByBarcodeNumber(ean)
  const byCodeAsBarcode = () => findByBarcodeNumber(code)

  for (const lookUp of searchProductByGtin
    ? [byBarcode, byCodeAsBarcode, byPlu]
    : [byPlu, byBarcode, byCodeAsBarcode]) {
    const product = await lookUp()
    if (product) return product
  }
  return null
}

/** The product that stands in for items that the store doesn't know. */
export async function findDefaultProduct(idproductDefault: string | null): Promise<ProductRecord | null> {
  return (idproductDefault && (await db.product.get(String(idproductDefault)))) || null
}

async function findByBarcodeNumber(code: string | null): Promise<ProductRecord | undefined> {
  return code ? findByCode('normalizedcode', 'ean13', normalizeProductCode(code)) : undefined
}

async function findByCode(field: 'code' | 'normalizedcode', codetype: string, code: string | null) {
  const row = code ? await db.productcode.where(`[codetype+${field}]`).equals([codetype, code]).first() : undefined
  return row && db.product.get(row.idproduct)
}
