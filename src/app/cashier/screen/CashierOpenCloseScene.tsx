/*
 * Draws the scene in which an amount is stated for each payment method, for an opening, a closing
 * or a correction. Entering it loads the state and leaving it puts the initial state back, so one
 * visit's amounts do not reach the next. The active index ties keys, clicks and focus together: it
 * points at a payment row, or one place past the last row at the confirm button. Amounts are typed
 * without a field, through the scene's key handler, and the calculator dialog works on the same
 * state.
 */
import { useEffect, useLayoutEffect, useRef } from 'react'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Particles } from '@/core/kit/Particles'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/scene/Scene'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { CashCalculatorDialog } from './CashCalculatorDialog'
import { showCashCalculator } from './cashCalculator'
import { getCashierSceneTitle, loadCashierOpenClose, updateCashierOpenClose } from './cashierOpenClose'
import { handleCashierOpenCloseKey, selectCashierPaymentMethod } from './enterCashierAmounts'
import { keepKeysForCount } from './keepKeysForCount'
import { confirmCashierOpenClose } from './saveCashierOpenClose'
import './cashier.css'

/**
 * The amount is typed without a field: the keys must not go into the note. The click leaves it, and not the press: the
 * on-screen keyboard closes with its field, and the row would move away from under the finger.
 */
function leaveFields() {
  // The check is needed for the type as well: the active element may be null or an element that is
  // no HTMLElement.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** The operator states what is in the drawer: at the opening, at the closing, and again to correct a closing. */
export function CashierOpenCloseScene() {
  const dispatch = useAppDispatch()
  const loading = useAppState(state => state.SceneCashierOpenClose.loading)

  // A layout effect runs before the browser paints, so loading begins ahead of the first visible
  // frame. The cleanup resets the whole slice, including the observation and the calculator's
  // counts.
  useLayoutEffect(() => {
    void dispatch(loadCashierOpenClose())
    // This starts without waiting for the load above to finish.
    void dispatch(keepKeysForCount())
    return () => void dispatch(updateCashierOpenClose(SceneCashierOpenClose.initialState))
  }, [dispatch])
  useKeys('scene', (event, note) => dispatch(handleCashierOpenCloseKey(event, note)))

  // The rows wait for the load, whereas the calculator dialog stands outside that condition and
  // hides itself through its own flag.
  return (
    <Scene>
      <Particles light className="CashierOpenCloseScene">
        {!loading && <Count />}
      </Particles>
      <CashCalculatorDialog />
    </Scene>
  )
}

function Count() {
  const dispatch = useAppDispatch()
  const scene = useAppState(state => state.SceneCashierOpenClose)
  const { activeIndex, cashierOpened, correctionMode, observation, paymentMethodList } = scene
  const confirmButton = useRef<HTMLButtonElement>(null)
  const rows = useRef<HTMLUListElement>(null)
  // With three payment methods, 0 to 2 are rows and 3 is the confirm button. An open calculator
  // takes this status away, so the button behind it gives up the focus.
  const isConfirmActive = !scene.calculatorVisible && activeIndex === paymentMethodList.length

  // Moving back to a row must blur the button, or Enter would still press it. The button's onFocus
  // writes the same index, so reaching it with the mouse or Tab also moves the active place.
  useEffect(() => {
    if (isConfirmActive) confirmButton.current?.focus()
    else confirmButton.current?.blur()
  }, [isConfirmActive])
  useEffect(() => {
    // At the confirm button's index there is no list item, so nothing scrolls. "nearest" leaves a
    // row alone that is already in full view.
    rows.current?.children[activeIndex]?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])

  // A null value is drawn as an empty cell, so an amount not yet stated looks different from a
  // stated zero. The observation appears only for a cashier that is already open. For the confirm
  // text correctionMode is asked first, then cashierOpened, and an opening is what remains.
  return (
    <section className="card">
      <header>
        <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
        <h1>{getCashierSceneTitle(scene)}</h1>
      </header>
      <p>
        {correctionMode
          ? 'Revise os valores informados no fechamento e ajuste o que estiver errado'
          : 'Informe o total em caixa para cada forma de pagamento'}
      </p>
      <ul className="amounts" ref={rows}>
        {paymentMethodList.map((row, index) => (
          <li key={row.idpaymentmethod}>
            <button
              type="button"
              tabIndex={-1}
              className={index === activeIndex ? 'active' : ''}
              // Without the focus, no key presses the row again.
              onMouseDown={event => event.preventDefault()}
              onClick={() => {
                leaveFields()
                dispatch(selectCashierPaymentMethod(index))
              }}
            >
              <span>{row.name}</span>
              <output aria-label={row.name ?? undefined}>{row.value === null ? '' : formatMoney(row.value)}</output>
            </button>
          </li>
        ))}
      </ul>
      {cashierOpened && (
        <TextField
          rows={2}
          placeholder={correctionMode ? 'Justificativa da correção (obrigatória)' : 'Observação (opcional)'}
          aria-label="Observação"
          value={observation}
          onChange={text => dispatch(updateCashierOpenClose({ observation: text }))}
        />
      )}
      <footer>
        <Button
          size="lg"
          color="light"
          icon="calculator"
          text="Calculadora"
          hotkey="F2"
          keepsFocusAway
          onClick={() => dispatch(showCashCalculator())}
        />
        <Button
          ref={confirmButton}
          size="lg"
          color="success"
          icon="check"
          onFocus={() => dispatch(updateCashierOpenClose({ activeIndex: paymentMethodList.length }))}
          text={`Confirmar ${correctionMode ? 'correção' : cashierOpened ? 'fechamento' : 'abertura'}`}
          onClick={() => dispatch(confirmCashierOpenClose())}
        />
      </footer>
    </section>
  )
}
