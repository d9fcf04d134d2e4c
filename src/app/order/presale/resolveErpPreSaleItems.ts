/*
 * Turns the items of an externally controlled ERP presale into full sale lines by looking up their
 * PLU code in the local database. Other presales pass through unchanged. One item that cannot be
 * resolved makes the whole call fail, so a presale is not returned with lines missing.
 */
import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { validationError } from '@/helper/Function/errors'
import { PIZZA_ASSEMBLY_REQUIRED_MESSAGE } from '@/order/rules/isPizzaItem'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import { PRESALETYPE_ERP } from '@/type/sale'

/** The lines of a presale as the sale needs them: the store's ERP names a product by its PLU code alone. */
export async function resolveErpPreSaleItems(
  state: AppState,
  presaletype: string | null | undefined,
  items: SaleProduct[],
): Promise<SaleProduct[]> {
  if (presaletype !== PRESALETYPE_ERP || !state.HelperSettings.presale.externalControl) return items
  const lines: SaleProduct[] = []
  // Items are built one after another, which keeps their order. One that already names its
  // idproduct is taken as it is.
  for (const item of items) lines.push(item.idproduct ? item : await buildLine(state, item))
  return lines
}

async function buildLine(state: AppState, item: SaleProduct): Promise<SaleProduct> {
  const product = await findProduct(item.product_code)
  const line = await buildSaleProduct(state, { ...item, product, code: item.product_code, entryMethod: 'imported' })
  // The item's identity and its cancelled mark are put back over whatever the newly built line
  // carries.
  return { ...line, internal_uuid: item.internal_uuid, cancelled: item.cancelled }
}

async function findProduct(code: string | null): Promise<ProductRecord> {
  if (!code) throw validationError('Código do produto não foi informado.')
  const codes = await db.productcode.where('code').equals(code).toArray()
  // The same code can be stored under several types. If 101 is the plu of one product and another
  // type of code for a second, the first product is taken.
  const plu = codes.find(({ codetype }) => codetype === 'plu')
  if (!plu) throw validationError(`Código de produto não encontrado: ${code}`)
  const product = await db.product.get(plu.idproduct)
  if (!product) throw validationError(`Produto não encontrado: ${code}`)
  // A pizza cannot be made up from its code alone, so it is refused here.
  if (await isPizzaSize(product.idproduct)) {
    throw validationError(`O item "${product.name}" é uma pizza. ${PIZZA_ASSEMBLY_REQUIRED_MESSAGE}`)
  }
  return product
}
