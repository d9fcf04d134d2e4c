/** The wizard's entries that have no field of their own: the amount and the requester's CPF, by key or by touch. */

import type { AppThunk } from '@/core/store'
import { applyValueGetterMask } from '@/core/valueGetter/applyValueGetterMask'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { isDigitKeyCode, keyCodeToChar } from '@/helper/Function/keys'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { getActiveStep, listMovementSteps } from './movementSteps'
import { getMoneyInput, type TypedKey, typeAmountKey } from './typeAmountKey'
import { goToMovementStep, updateCashierMovement } from './updateCashierMovement'

const CPF_MASK = '999.999.999-99'

/** Walks over the steps, or types into the active one; answers whether that takes typing. */
export function handleCashierMovementKey(key: TypedKey): AppThunk<boolean> {
  // The answer is taken from the step that was active before the key, even when the key moved to
  // another one.
  return (dispatch, getState) => {
    const movement = getState().HelperCashierMovement
    const { actions } = key
    const activeStep = getActiveStep(movement)
    // Gives -1, 1 or 0; zero means the key is no walking key and is offered to the active step.
    // MOVE_UP wins if several actions come together.
    const move = actions.includes('MOVE_UP') ? -1 : Number(actions.includes('MOVE_DOWN') || actions.includes('CONFIRM'))
    if (move) {
      // Steps not yet unlocked are missing from the list, so walking past the last answered
      // question, or up from index 0, finds undefined and stays put.
      const step = listMovementSteps(movement)[movement.stepActiveIndex + move]
      if (step) dispatch(goToMovementStep(step))
    } else if (activeStep === 'amount') dispatch(typeAmount(key))
    else if (activeStep === 'userIdentification') dispatch(typeRequester(key))
    return activeStep === 'amount' || activeStep === 'userIdentification'
  }
}

function typeAmount(key: TypedKey): AppThunk {
  return (dispatch, getState) => {
    const { amountRaw, inputIsPristine } = getState().HelperCashierMovement
    // While the input is pristine, the first key starts from empty text and so replaces the old
    // amount instead of adding to it. A key that typeAmountKey does not know gives null and
    // changes nothing.
    const typed = typeAmountKey(inputIsPristine ? '' : amountRaw, key, getMoneyInput(getState()))
    if (typed) dispatch(updateCashierMovement({ amount: typed.value, amountRaw: typed.raw, inputIsPristine: false }))
  }
}

function typeRequester({ keyCode, actions }: TypedKey): AppThunk {
  return (dispatch, getState) => {
    const { userIdentification, inputIsPristine } = getState().HelperCashierMovement
    // Works on bare digits, so clearing removes a digit and never just a dot or dash of the mask:
    // '123456' becomes '12345' and is masked again.
    const digits = inputIsPristine ? '' : onlyNumbers(userIdentification ?? '')
    if (actions.includes('CLEAR')) dispatch(setRequester(digits.slice(0, -1)))
    else if (isDigitKeyCode(keyCode)) dispatch(setRequester(digits + keyCodeToChar(keyCode)))
  }
}

function setRequester(digits: string): AppThunk {
  // An emptied entry is stored as null, which at saving means the logged user.
  const userIdentification = applyValueGetterMask(digits, CPF_MASK) || null
  return updateCashierMovement({ userIdentification, inputIsPristine: false })
}

/** A touch on the amount: where there may be no keyboard, the keypad asks for it. */
export function editMovementAmount(): AppThunk {
  return (dispatch, getState) => {
    dispatch(goToMovementStep('amount'))
    if (getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL) return
    const onConfirm = (amount: number) => {
      // The amount must be stored before the step changes: the description step exists only for an
      // amount above zero, so confirming 0 leaves the amount step active. The raw text is emptied
      // because the keypad delivers a number, not typed text.
      dispatch(updateCashierMovement({ amount, amountRaw: '' }))
      dispatch(goToMovementStep('description'))
    }
    dispatch(valueGetterShow({ title: 'Valor movimentado', money: true, decimal: 2, autoClose: true, onConfirm }))
  }
}

export function editMovementRequester(): AppThunk {
  return dispatch => {
    dispatch(goToMovementStep('userIdentification'))
    // The digits go through setRequester, so keypad and keyboard entries end up in the same masked
    // form.
    const onConfirm = (text: string) => dispatch(setRequester(onlyNumbers(text)))
    dispatch(valueGetterShow({ title: 'CPF do solicitante', mask: CPF_MASK, autoClose: true, onConfirm }))
  }
}
