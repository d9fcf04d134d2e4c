/*
 * Puts a notice in the place of a step of the sale and leads back out of it through leaveStep. The
 * dialog keeps no state of its own: it closes when leaveStep has changed the status.
 */
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { StatusDialog } from './StatusDialog'

const SALE_STEPS: readonly is.SaleStatus[] = [is.STATUS_SEARCHING_CUSTOMER]

/** Says that a step of the sale has no screen on this terminal yet, and leads back to where it was taken. */
export function MissingStepDialog() {
  const dispatch = useAppDispatch()
  const step = useAppState(({ SceneSale }) => SceneSale.interactiveMachine)
  // Decides only the text of the button; the way back is worked out by leaveStep from the state at
  // the time of the click.
  const isPaying = useAppState(({ SceneSale: { nextSaleStatus, lastSaleStatus } }) =>
    [nextSaleStatus, lastSaleStatus].includes(is.STATUS_WAITING_PAYMENT_METHOD),
  )
  return (
    <StatusDialog
      status={SALE_STEPS}
      title="Ainda não disponível"
      cancelText={isPaying ? 'Voltar ao pagamento' : 'Voltar aos produtos'}
      onCancel={() => dispatch(leaveStep())}
    >
      {step && <strong>{step}</strong>}
      <p>Esta etapa da venda ainda não está disponível neste caixa.</p>
    </StatusDialog>
  )
}

function leaveStep(): AppThunk {
  return (dispatch, getState) => {
    const { saleStatus, lastSaleStatus } = getState().SceneSale
    if (saleStatus === is.STATUS_SEARCHING_CUSTOMER) {
      // Without a last status to return to, the sale goes on at the entry of products.
      dispatch(updateSaleReducer({ saleStatus: lastSaleStatus ?? is.STATUS_WAITING_PRODUCT }))
    } else {
      dispatch(handleSaleKeyPress({ keyAction: 'CANCEL' }))
    }
  }
}
