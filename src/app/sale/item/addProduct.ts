import type { AppThunk } from '@/core'
import type { SaleEntry, SaleProduct } from '@/type/SaleProduct'

/** What became of an entry: its line, or the text the operator was shown. */
export type AddProductOutcome = { added: true; line: SaleProduct } | { added: false; message: string }

/** Checks an entry and adds it to the sale: a line of its own, or more of an equal one. */
export function addProduct(
  _entry: SaleEntry,
  _onAdded?: () => void,
  _playInsertedSound = true,
): AppThunk<Promise<AddProductOutcome>> {
  throw new Error('addProduct is not filled in yet')
}
