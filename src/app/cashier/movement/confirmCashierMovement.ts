/*
 * Stands between the wizard's last step and the saving of the movement. With the store's setting
 * off it saves at once; with it on, it builds a dialog from the texts of the chosen direction, and
 * the saving runs only from that dialog's confirming button. Both ways end in the same
 * saveCashierMovement call.
 */
import { dialogShow, hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { CASHIER_MOVEMENT_LABELS } from '@/type/cashierMovement'
import { saveCashierMovement } from './saveCashierMovement'

/**
 * Keyed by moveType; verb and place together form the sentence, as in "retirar dinheiro do caixa".
 */
const DIRECTIONS = {
  in: {
    title: 'ENTRADA de dinheiro',
    color: 'success',
    sign: '+',
    verb: 'colocar',
    place: 'no',
    hint: 'Se está tirando dinheiro, volte e escolha SAÍDA.',
  },
  out: {
    title: 'SAÍDA de dinheiro',
    color: 'danger',
    sign: '−',
    verb: 'retirar',
    place: 'do',
    hint: 'Se está colocando dinheiro, volte e escolha ENTRADA.',
  },
} as const

/** The wizard's last button. A store may have the operator read first which way the money goes. */
export function confirmCashierMovement(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saving, moveType, operation, amount } = getState().HelperCashierMovement
    // A dialog with buttons already on screen stops a repeated key press from stacking a second
    // question.
    if (saving || hasDialogWithButtons(getState()) || !moveType || !operation) return
    const save = () => dispatch(saveCashierMovement())
    if (!getState().HelperSettings.cashier.askMovementConfirmation) {
      await save()
      return
    }
    // The guard above has ruled out a null moveType, so the lookup finds an entry.
    const { title, color, sign, verb, place, hint } = DIRECTIONS[moveType]
    const money = formatMoney(amount)
    const text = [
      `<p class="MovementAmount ${color}">${sign} ${money}</p>`,
      `<p>Você vai <b>${verb.toUpperCase()}</b> dinheiro ${place} caixa (${CASHIER_MOVEMENT_LABELS[operation]}).</p>`,
      `<small>${hint}</small>`,
    ].join('')
    dispatch(
      dialogShow({
        title,
        text,
        isConfirmation: true,
        buttons: [
          { text: 'Voltar', icon: 'undo', hotkey: 'escape' },
          {
            text: `Sim, ${verb} ${money.replace(' ', '\u00a0')}`,
            color,
            icon: 'check',
            hotkey: 'enter',
            onClick: save,
          },
        ],
      }),
    )
  }
}
