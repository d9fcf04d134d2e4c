import { type AppThunk, showFastMessage } from '@/core'

/** Opens the window of cash movements, which this terminal does not have yet. */
export function openCashierMovement(): AppThunk<Promise<void>> {
  return async () => showFastMessage('Movimentar o caixa ainda não é possível neste terminal.', 'warning')
}
