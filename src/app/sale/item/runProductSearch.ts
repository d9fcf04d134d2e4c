import type { AppThunk } from '@/core'
import type { EntryMethod } from '@/type/SaleProduct'

/** The search box: a code, a quantity times a code, or words of a name. Without a text it takes the input line. */
export function runProductSearch(
  _text: string | null = null,
  _allowCode = false,
  _entrySource: EntryMethod = 'typed',
): AppThunk<Promise<void>> {
  throw new Error('runProductSearch is not filled in yet')
}

export function closeProductSearch(): AppThunk<Promise<void>> {
  throw new Error('closeProductSearch is not filled in yet')
}
