import type { AppThunk } from '@/core/store'
// biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
import { changeLineQuantity } from '@/sale/engine/line/changeQuantity'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { confirmTypedQuantity } from './confirmProductWeight'

/** Who allowed the reduction of a line's quantity, and why. */
export interface ReductionInfo {
  iduserpermission: string | null
  cancelReason: { code: string; label: string; description?: string } | null
}

/** Takes the quantity typed for the product being entered, or for the line being edited. */
export function confirmProductQuantity(
  done?: () => unknown,
  info: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  const answer: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const isLineEdited = getState().SceneSale.selectedProductListEditingIndex !== null
    await dispatch(
      isLineEdited
        ? changeLineQuantity(done, info)
        : confirmTypedQuantity('Informe a quantidade do produto', 'Quantidade inválida para o produto', done),
    )
  }
  return runSaleCommand(answer, { joinAs: 'confirmProductQuantity' })
}
