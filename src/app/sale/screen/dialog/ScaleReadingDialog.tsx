/*
 * Tells the user to put the product on the scale, in one dialog for two statuses: a weighing and
 * the check of a label's weight. No weight passes through here; the dialog goes away with the
 * status.
 */
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { STATUS_WAITING_FOR_BALANCE_READING, STATUS_WAITING_LABEL_WEIGHT_CHECK } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** Asks for the product on the scale, where no prompt band says so. */
export function ScaleReadingDialog() {
  const dispatch = useAppDispatch()
  // An active band keeps the dialog closed in both statuses, by way of when.
  const hasBand = useAppState(state => state.SceneSale.interactiveIsActive)
  const isCheck = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_LABEL_WEIGHT_CHECK)
  // Takes the same road as a key of the sale, so both statuses share one way out.
  const cancel = () => dispatch(handleSaleKeyPress({ keyAction: 'CANCEL' }))
  return (
    <StatusDialog
      status={[STATUS_WAITING_FOR_BALANCE_READING, STATUS_WAITING_LABEL_WEIGHT_CHECK]}
      when={!hasBand}
      title={isCheck ? 'Confira o peso' : 'Pese na balança'}
      buttons={<Button text="Cancelar" icon="undo" keyAction="CANCEL" keepsFocusAway onClick={cancel} />}
    >
      <p>
        {isCheck
          ? 'Ponha o produto sobre a balança para conferir o peso da etiqueta.'
          : 'Ponha o produto sobre a balança.'}
      </p>
    </StatusDialog>
  )
}
