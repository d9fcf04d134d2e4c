import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import type { ProductCodeRecord, ProductRecord } from '@/type/database'
import type { DeliveryOrderItem } from './DeliveryOrder'

const isDigits = (code: string) => /^\d+$/.test(code)

/**
 * The local product of an order's item, by the codes that the marketplace sends. Inactive products count too. An item is
 * sold as its only option where the option has the price, as a size does, or where the store doesn't know the item itself.
 */
export async function findDeliveryOrderProduct(
  item: Pick<DeliveryOrderItem, 'externalCode' | 'options' | 'ean' | 'unitPrice'>,
  { searchProductByGtin = false } = {},
): Promise<ProductRecord | null> {
  const { externalCode, options, ean, unitPrice } = item
  const optionCode = (externalCode && options.length === 1 && options[0]?.externalCode) || null
  const byBarcode = async () => (await findByCode('ean13', ean)) ?? findByBarcodeNumber(ean)
  const byPlu = (code: string | null) => () => findByCode('plu', code)
  const byCodeAsBarcode = (code: string | null) => () => findByBarcodeNumber(code)

  const byOwnCodes = searchProductByGtin
    ? [byBarcode, byCodeAsBarcode(externalCode), byPlu(externalCode)]
    : [byPlu(externalCode), byBarcode, byCodeAsBarcode(externalCode)]
  const byOption = [byPlu(optionCode), byCodeAsBarcode(optionCode)]
  for (const lookUp of unitPrice === 0 ? [...byOption, ...byOwnCodes] : [...byOwnCodes, ...byOption]) {
    const product = await lookUp()
    if (product) return product
  }
  return null
}

/** The product that stands in for items that the store doesn't know. */
export async function findDefaultProduct(idproductDefault: string | null): Promise<ProductRecord | null> {
  return (idproductDefault && (await db.product.get(String(idproductDefault)))) || null
}

/** The same digits without leading zeros. The index reads "12A" as 12 too, and all texts without digits as one. */
async function findByBarcodeNumber(code: string | null): Promise<ProductRecord | undefined> {
  if (!code || !isDigits(code)) return undefined
  const alike = db.productcode.where('[codetype+normalizedcode]').equals(['ean13', normalizeProductCode(code)])
  return findProductOf(await alike.filter(row => isDigits(row.code)).first())
}

async function findByCode(codetype: string, code: string | null): Promise<ProductRecord | undefined> {
  if (!code) return undefined
  return findProductOf(await db.productcode.where('[codetype+code]').equals([codetype, code]).first())
}

const findProductOf = (row: ProductCodeRecord | undefined) => row && db.product.get(row.idproduct)
