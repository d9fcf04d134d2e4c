import type { AppDispatch, AppState } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { readSaleRecord, type SiTefCharge } from '@/tef/siTef/fiscalRecords'
import { finalizeSiTefTransaction } from '@/tef/siTef/siTefOperations'
import { cancelPinPadReading } from './tefOperation'

/**
 * Confirms or undoes the charges that SiTef holds open for the sale, whatever the terminal's own model is: a method may
 * have another. Answers the charges it covered; one that is not among them was confirmed before and stays.
 */
export async function finalizeTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  confirm: boolean,
): Promise<SiTefCharge[]> {
  if (!isDesktopShell() || !readSaleRecord()) return []
  cancelPinPadReading()
  return finalizeSiTefTransaction(state, dispatch, confirm)
}
