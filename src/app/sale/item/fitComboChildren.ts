import type { ProductRecord } from '@/type/database'

export interface FittedChild {
  product: ProductRecord
  quantity: number
  price: number
  discountCents: number
}

export type ComboFitting =
  | { ok: true; children: FittedChild[] }
  | { ok: false; logSeverity: 'medium' | 'high'; logMessage: string; userMessage: string }

/** Prices the children of a combo so that they add up, to the cent, to the combo's price. */
export async function fitComboChildren(
  _combo: ProductRecord,
  _quantity: number,
  _comboUnitPrice: number,
  _priceOverrides: ReadonlyMap<string, number> | null = null,
): Promise<ComboFitting> {
  throw new Error('fitComboChildren is not filled in yet')
}
