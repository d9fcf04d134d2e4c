import type { AppThunk } from '@/core'

/** Takes the note of the product being entered, or of the line chosen for a note. */
export function confirmProductNote(_note: string | null = null): AppThunk<Promise<void>> {
  throw new Error('confirmProductNote is not filled in yet')
}
