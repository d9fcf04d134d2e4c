/** What each step of the movement wizard shows. */

import type { ComponentType } from 'react'
import { confirmCashierMovement } from '@/cashier/movement/confirmCashierMovement'
import { editMovementAmount, editMovementRequester } from '@/cashier/movement/enterCashierMovement'
import { isBill, type MovementStep } from '@/cashier/movement/movementSteps'
import {
  goToMovementStep,
  selectCashierMovementOperation,
  updateCashierMovement,
} from '@/cashier/movement/updateCashierMovement'
import { Button } from '@/core/kit/Button'
import { Field } from '@/core/kit/Field'
import { TextField } from '@/core/kit/TextField'
import type { CashierMovementState } from '@/core/slices/HelperCashierMovement'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import type { CashierMovementType, ManualMovementOperation } from '@/type/cashierMovement'

/**
 * Steps receive the whole movement and keep no state of their own; what they change goes through
 * the store and comes back as this prop.
 */
interface StepProps {
  movement: CashierMovementState
}

/**
 * One colour per direction, shared by the choices and the confirm button.
 */
const COLORS = { in: 'success', out: 'danger' } as const

const MOVE_TYPES = [
  { moveType: 'in', text: 'Entrada', note: 'Adicionar dinheiro, reforço de caixa, recebimento de contas' },
  { moveType: 'out', text: 'Saída', note: 'Retirar dinheiro, sangria, pagamento de contas' },
] as const

/**
 * The operations are grouped by direction, so a withdrawal is never offered for incoming money.
 * The Record type demands a list for both directions.
 */
const OPERATIONS: Record<CashierMovementType, { operation: ManualMovementOperation; text: string }[]> = {
  in: [
    { operation: 'reinforcement', text: 'Adicionar reforço de caixa' },
    { operation: 'income', text: 'Recebimento de contas e outras receitas' },
  ],
  out: [
    { operation: 'bleed', text: 'Retirada para sangria' },
    { operation: 'expense', text: 'Pagamentos de contas e outras despesas' },
  ],
}

/**
 * These words complete the confirm button's text and, for bills, the label of the description.
 */
const NOUNS = { bleed: 'sangria', reinforcement: 'reforço', income: 'recebimento', expense: 'pagamento' }
const getNoun = ({ operation }: CashierMovementState) => (operation ? NOUNS[operation] : '')

interface ChoiceProps {
  /**
   * Null gives the button the light colour, as no direction is known yet.
   */
  moveType: CashierMovementType | null
  text: string
  note?: string | null
  /** Null while no choice of the step is made. */
  isChosen: boolean | null
  onClick: () => void
}

/** Once a choice is made, only the chosen button keeps its colour. */
function Choice({ moveType, text, note, isChosen, onClick }: ChoiceProps) {
  // Just false takes the colour away. Null (nothing chosen yet) and true both keep it, so before
  // the choice all buttons are coloured and afterwards the rejected ones turn light.
  const color = moveType && isChosen !== false ? COLORS[moveType] : 'light'
  return (
    <Button color={color} icon={isChosen ? 'check' : null} aria-pressed={isChosen === true} onClick={onClick}>
      <span>
        {text}
        {note && <small>{note}</small>}
      </span>
    </Button>
  )
}

function MoveTypeStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  const choose = (moveType: CashierMovementType) => {
    // The direction is stored before the step changes, because the operation step picks its list
    // by it.
    dispatch(updateCashierMovement({ moveType }))
    dispatch(goToMovementStep('operation'))
  }
  // While moveType is null the && passes that null on, and both buttons stay coloured. Once it is
  // "in", the other button gets false and turns light.
  return MOVE_TYPES.map(({ moveType, ...texts }) => (
    <Choice
      key={moveType}
      {...texts}
      moveType={moveType}
      isChosen={movement.moveType && movement.moveType === moveType}
      onClick={() => choose(moveType)}
    />
  ))
}

function OperationStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  // Without a direction the incoming operations are listed, in the light colour. Unlike the other
  // choices, this one does not call goToMovementStep here; it leaves the whole selection to
  // selectCashierMovementOperation.
  return OPERATIONS[movement.moveType ?? 'in'].map(({ operation, text }) => (
    <Choice
      key={operation}
      text={text}
      moveType={movement.moveType}
      isChosen={movement.operation && movement.operation === operation}
      onClick={() => dispatch(selectCashierMovementOperation(operation))}
    />
  ))
}

function PaymentMethodStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  const showsBalance = useAppState(state => state.HelperSettings.cashier.showBalanceOnBleed)
  const { paymentMethodList, paymentMethodIndex, balanceByPaymentMethod: balances } = movement
  // Gives the note under a payment method, or null for none.
  const describeBalance = (idpaymentmethod: string) => {
    // The balance needs all three: the setting switched on, a bleed, and an operation that was
    // authorised. Otherwise the drawer's content stays undisclosed.
    if (!showsBalance || movement.operation !== 'bleed' || !movement.operationAuthorized) return null
    // No balances at all means that they are still being worked out, which differs from a method
    // missing among them.
    if (!balances) return 'Saldo: calculando...'
    // The test asks for the key and not for the value, so a balance of 0 is still shown. The
    // no-break space keeps the currency sign and the number on one line.
    return idpaymentmethod in balances ? `Saldo: R$\u00a0${formatNumber(balances[idpaymentmethod], 2)}` : null
  }
  const choose = (index: number) => {
    // The position in the list is stored, not the method's id, so the index is valid only for the
    // list it was chosen from.
    dispatch(updateCashierMovement({ paymentMethodIndex: index }))
    dispatch(goToMovementStep('amount'))
  }
  // Index 0 is a real choice, so null is tested explicitly. The && used in the steps above would
  // turn the first method's 0 into a wrong "nothing chosen".
  return paymentMethodList.map(({ idpaymentmethod, name }, index) => (
    <Choice
      key={idpaymentmethod}
      text={name}
      note={describeBalance(idpaymentmethod)}
      moveType={movement.moveType}
      isChosen={paymentMethodIndex === null ? null : paymentMethodIndex === index}
      onClick={() => choose(index)}
    />
  ))
}

/** An entry that looks like a field but is none: the wizard takes the keys that are typed for it. */
function Entry({ label, value, onClick }: { label: string; value: string; onClick: () => void }) {
  // A press does not move the focus and Tab skips the button, so the typed keys keep going to the
  // wizard. Its class is not "btn", so the wizard's search for buttons passes it by and Enter does
  // not click it.
  return (
    <Field label={label}>
      {id => (
        <button
          id={id}
          type="button"
          tabIndex={-1}
          className="form-control"
          onMouseDown={event => event.preventDefault()}
          onClick={onClick}
        >
          {value}
        </button>
      )}
    </Field>
  )
}

function AmountStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  // What is shown is the amount in the movement, not the raw text it was typed as.
  return (
    <Entry
      label="Valor a ser movimentado"
      value={formatMoney(movement.amount)}
      onClick={() => dispatch(editMovementAmount())}
    />
  )
}

function DescriptionStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  // This is a real input, so the wizard focuses it and selects its text when the step becomes
  // active. Clicking into it from another step makes this step the active one.
  return (
    <TextField
      label={isBill(movement) ? `Descrição do ${getNoun(movement)}` : 'Observação'}
      value={movement.description}
      onFocus={() => dispatch(goToMovementStep('description'))}
      onChange={description => dispatch(updateCashierMovement({ description }))}
    />
  )
}

function RequesterStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  return (
    <Entry
      label="CPF da pessoa solicitante (opcional)"
      value={movement.userIdentification ?? ''}
      onClick={() => dispatch(editMovementRequester())}
    />
  )
}

function ConfirmStep({ movement }: StepProps) {
  const dispatch = useAppDispatch()
  const confirm = () => {
    // A click may come while another step is active. Making this one current first moves the
    // wizard's focus and scroll here before the confirmation starts.
    dispatch(goToMovementStep('confirm'))
    return dispatch(confirmCashierMovement())
  }
  // The button shows its loading state while movement.saving is set. Without a direction it takes
  // the colour of incoming money.
  return (
    <Button
      color={COLORS[movement.moveType ?? 'in']}
      icon="check"
      text={`Confirmar ${getNoun(movement)}`}
      loading={movement.saving}
      onClick={confirm}
    />
  )
}

/**
 * The Record type makes a new step fail to compile until it has a component here. The components
 * are defined once at module level, so React keeps a step mounted between draws and a text field
 * does not lose its focus.
 */
export const MOVEMENT_STEPS: Record<MovementStep, ComponentType<StepProps>> = {
  moveType: MoveTypeStep,
  operation: OperationStep,
  paymentMethod: PaymentMethodStep,
  amount: AmountStep,
  description: DescriptionStep,
  userIdentification: RequesterStep,
  confirm: ConfirmStep,
}
