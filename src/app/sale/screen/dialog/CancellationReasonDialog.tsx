/*
 * Asks why something is cancelled, either from a list of preset reasons or in a free text field.
 * The chosen code and the text are kept in SceneSale, and confirmCancellationReason is dispatched
 * without arguments, so they must be stored before it runs. Choosing CANCEL_REASON_OTHER swaps the
 * list for the field within the same status.
 */
import { OptionList } from '@/core/kit/OptionList'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { abandonCancellationReason, confirmCancellationReason } from '@/sale/engine/cancellation/cancellationRequest'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { CANCEL_REASON_OTHER, CANCEL_REASONS, CANCEL_TARGETS, STATUS_CHOOSING_CANCELLATION_REASON } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** The reason that the store wants to know before anything is cancelled: one touch, or a few words. */
export function CancellationReasonDialog() {
  const dispatch = useAppDispatch()
  const target = useAppState(state => state.SceneSale.cancellationRequest?.target)
  const hasList = useAppState(state => !state.HelperSettings.general.hidePresetCancelReasons)
  const isOther = useAppState(state => state.SceneSale.cancellationReasonCode === CANCEL_REASON_OTHER)
  // A store that hides the preset reasons gets the field at once, with no code chosen.
  const isTyped = isOther || !hasList
  const choose = (cancellationReasonCode: string) => {
    dispatch(updateSaleReducer({ cancellationReasonCode }))
    // A preset reason is complete with one touch. The other one stops here: its stored code makes
    // isOther true, and the field opens for the words.
    if (cancellationReasonCode !== CANCEL_REASON_OTHER) dispatch(confirmCancellationReason())
  }
  // Goes back one step at a time. From the field it returns to the list and drops both code and
  // text, so no half-typed reason lingers; from the list, or where there is no list, it abandons
  // the request.
  const goBack = () =>
    dispatch(
      isTyped && hasList
        ? updateSaleReducer({ cancellationReasonCode: null, cancellationReasonText: '' })
        : abandonCancellationReason(),
    )
  return (
    <StatusDialog
      // The list and the field take the focus anew.
      key={String(isTyped)}
      status={STATUS_CHOOSING_CANCELLATION_REASON}
      title={target ? CANCEL_TARGETS[target] : 'Motivo do cancelamento'}
      cancelText="Voltar"
      onCancel={goBack}
      onConfirm={isTyped ? () => dispatch(confirmCancellationReason()) : undefined}
    >
      {isTyped ? (
        <ReasonField />
      ) : (
        <OptionList
          options={CANCEL_REASONS.map(({ code, label, icon, hotkey }) => ({
            text: label,
            icon,
            hotkey,
            size: 'xl',
            align: 'left',
            color: code === CANCEL_REASON_OTHER ? 'secondary' : 'primary',
            onClick: () => choose(code),
          }))}
        />
      )}
    </StatusDialog>
  )
}

function ReasonField() {
  const dispatch = useAppDispatch()
  const text = useAppState(state => state.SceneSale.cancellationReasonText)
  return (
    <TextField
      label="Descreva o motivo"
      placeholder="Informe o motivo do cancelamento"
      size="lg"
      value={text}
      onChange={cancellationReasonText => dispatch(updateSaleReducer({ cancellationReasonText }))}
    />
  )
}
