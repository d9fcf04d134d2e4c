/*
 * Shows a cash movement as a list of steps and keeps the focus on the active one. The state in
 * HelperCashierMovement decides which steps are listed and which is current; the step components
 * change that state, and the new active step then draws the focus and the scroll position after
 * it. Keys pass through two handlers: one discards scanned products, the other presses or moves
 * between buttons and hands the rest to handleCashierMovementKey. While another dialog lies on
 * top, the focus and the scans are left alone.
 */
import { useEffect, useRef } from 'react'
import { openCashierHistory } from '@/cashier/movement/cashierHistory'
import { handleCashierMovementKey } from '@/cashier/movement/enterCashierMovement'
import { getActiveStep, listMovementSteps } from '@/cashier/movement/movementSteps'
import { closeCashierMovement } from '@/cashier/movement/openCashierMovement'
import { updateCashierMovement } from '@/cashier/movement/updateCashierMovement'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import { type AppState, useAppDispatch, useAppState } from '@/core/store'
import { getScrollBehavior } from '@/helper/Function/screen'
import { MOVEMENT_STEPS } from './MovementSteps'
import './movement.css'

/** Money into the drawer or out of it, one question after the other. */
export function CashMovementWizard() {
  const dispatch = useAppDispatch()
  const visible = useAppState(state => state.HelperCashierMovement.visible)
  // Leaving here unmounts Steps, so its two key handlers exist only while the wizard is visible.
  if (!visible) return null
  return (
    <Modal
      show
      size="lg"
      className="CashMovementWizard"
      title="Movimentação de caixa"
      footer={
        <>
          <Button
            text="Voltar"
            color="light"
            icon="undo"
            keyAction="CANCEL"
            keepsFocusAway
            onClick={() => dispatch(closeCashierMovement())}
          />
          <Button
            text="Histórico"
            color="light"
            icon="history"
            keyAction="REPRINT_SALE"
            keepsFocusAway
            onClick={() => dispatch(openCashierHistory())}
          />
        </>
      }
    >
      <Steps />
    </Modal>
  )
}

/**
 * True while the history, the permission request, the value getter or a dialog with buttons is
 * open over the wizard.
 */
function isCovered(state: AppState): boolean {
  const { HelperCashierHistory, HelperAskPermission, HelperValueGetter } = state
  return (
    HelperCashierHistory.visible ||
    HelperAskPermission.visible ||
    HelperValueGetter.visible ||
    hasDialogWithButtons(state)
  )
}

/** The buttons of the active step, and among them the one that Enter presses. */
function findButtons(list: HTMLElement | null) {
  // The search relies on the class "current" that Steps puts on the active item. Before the list
  // is drawn it finds nothing and the target is undefined.
  const buttons = [...(list?.querySelectorAll<HTMLButtonElement>('.current .btn') ?? [])]
  const focused = buttons.find(button => button === document.activeElement)
  // The focused button wins, then the chosen one, then the first. If the second operation was
  // chosen earlier and nothing has the focus, Enter presses the second.
  return { buttons, target: focused ?? buttons.find(button => button.ariaPressed === 'true') ?? buttons[0] }
}

function Steps() {
  const dispatch = useAppDispatch()
  const movement = useAppState(state => state.HelperCashierMovement)
  const covered = useAppState(isCovered)
  const list = useRef<HTMLOListElement>(null)
  const activeStep = getActiveStep(movement)
  const steps = listMovementSteps(movement)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the step's controls are found in what was drawn
  useEffect(() => {
    // When the cover goes away the effect runs again and brings the focus back to the active step.
    if (covered) return
    const field = list.current?.querySelector<HTMLInputElement>('.current input')
    // An input comes first, then a button. The amount and requester entries offer neither, so the
    // list itself takes the focus and receives their keys.
    const control = field ?? findButtons(list.current).target ?? list.current
    // The browser's own jump to the focused control is held back, because the scroll below centres
    // the whole step.
    control?.focus({ preventScroll: true })
    field?.select()
    list.current?.querySelector('.current')?.scrollIntoView({ block: 'center', behavior: getScrollBehavior() })
  }, [activeStep, covered, movement.paymentMethodList])

  // A scanned product's code is no amount, and the Enter behind it confirms nothing.
  useKeys('gate', (_event, { scannedProduct }) => {
    if (!scannedProduct || covered) return false
    // The scanner's digits may already have been typed into the amount or the identification, so
    // both are emptied, along with what was entered there before the scan.
    dispatch(updateCashierMovement({ amount: 0, amountRaw: '', userIdentification: '' }))
    return true
  })

  useKeys('overlay', (event, note) => {
    const { actions, overlay } = note
    // Cancel and reprint are left to the footer buttons that carry these key actions.
    if (!overlay?.contains(list.current) || actions.includes('CANCEL') || actions.includes('REPRINT_SALE')) return false
    const { buttons, target } = findButtons(list.current)
    // Right gives 1, left gives -1, and both or neither give 0. Past either end the lookup finds
    // no button and the focus stays.
    const sideways = Number(actions.includes('MOVE_RIGHT')) - Number(actions.includes('MOVE_LEFT'))
    // Keys that neither press nor move go to handleCashierMovementKey. If it declines, a named key
    // such as "Tab" still returns true, while a single character such as "a" returns false.
    if (actions.includes('CONFIRM') && target) target.click()
    else if (target && sideways) buttons[buttons.indexOf(target) + sideways]?.focus()
    else return dispatch(handleCashierMovementKey(note)) || event.key.length > 1
    return true
  })

  // The class "current" is more than style: the focus effect and findButtons look for it.
  return (
    <ol ref={list} tabIndex={-1} className="steps">
      {steps.map(step => {
        const Step = MOVEMENT_STEPS[step]
        return (
          <li key={step} className={step === activeStep ? `${step} current` : step}>
            <Step movement={movement} />
          </li>
        )
      })}
    </ol>
  )
}
