import type { AppThunk } from '@/core'

export function selectPreviousLine(): AppThunk<void> {
  throw new Error('selectPreviousLine is not filled in yet')
}

export function selectNextLine(): AppThunk<void> {
  throw new Error('selectNextLine is not filled in yet')
}
