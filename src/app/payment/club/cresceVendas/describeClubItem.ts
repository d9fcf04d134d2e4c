import { isBalanceLabelCode } from '@/device/scale/scaleLabel'

/** What a sale's line and a stored line have in common. */
interface SoldLine {
  product_name: string
  product_ean?: string | null
  product_plu?: string | null
  category_name?: string | null
  price: number
  quantity: number
}

/** A line as CresceVendas reads it. */
export function describeClubItem(line: SoldLine, unit: string | null | undefined) {
  return {
    category: line.category_name,
    subcategory: line.category_name,
    product_name: line.product_name,
    code: getItemCode(line),
    unit_type: unit || 'UN',
    unit_value: line.price,
    quantity: line.quantity,
  }
}

/** The club knows products by their EAN; a short code or a scale label is the store's own, and its PLU stands for it. */
function getItemCode({ product_ean, product_plu }: SoldLine) {
  const ean = product_ean ?? ''
  const isUniversal = ean.length >= 8 && ean.replace(/^0+/, '').length >= 7 && !isBalanceLabelCode(ean)
  return isUniversal || !product_plu ? product_ean : product_plu
}
