/*
 * Shows one row for each payment method with its amount, read from the SceneCashierOpenClose
 * state, and hands loading, typing and confirming to dispatched actions. Keys arrive through
 * takeKeys and not through a focused input, so activeIndex, not the browser's focus, says which
 * row is chosen. Opening and closing share the screen: cashierOpened switches the wording and adds
 * the observation field.
 */
import { useEffect, useRef } from 'react'
import { navigateTo, takeKeys, useAppDispatch, useAppState } from '@/core'
import { Button } from '@/core/kit/Button'
import { Particles } from '@/core/kit/Particles'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/root/Scene'
import { formatNumber } from '@/helper/Function'
import { loadCashierOpenClose, updateCashierOpenClose } from './cashierOpenClose'
import { handleCashierOpenCloseKey, selectCashierPaymentMethod } from './enterCashierAmounts'
import { confirmCashierOpenClose } from './saveCashierOpenClose'
import './cashier.css'

/** The operator states what is in the drawer: at the opening, and again at the closing. */
export function CashierOpenCloseScene() {
  const dispatch = useAppDispatch()
  const { activeIndex, cashierOpened, loading, observation, paymentMethodList } = useAppState(
    state => state.SceneCashierOpenClose,
  )
  const confirmButton = useRef<HTMLButtonElement>(null)
  // The index one past the last row stands for the confirm button: with three methods, 0 to 2 are
  // rows and 3 is the button.
  const isConfirmActive = !loading && activeIndex === paymentMethodList.length

  useEffect(() => {
    void dispatch(loadCashierOpenClose())
  }, [dispatch])
  // The arrow hands the result of takeKeys to React as the effect's cleanup; braces without a
  // return would drop it.
  useEffect(() => takeKeys('scene', (event, note) => dispatch(handleCashierOpenCloseKey(event, note))), [dispatch])
  // Runs after the render that enables the button, since a disabled one cannot take the focus. The
  // blur keeps Enter from pressing it once a row is chosen again.
  useEffect(() => {
    if (isConfirmActive) confirmButton.current?.focus()
    else confirmButton.current?.blur()
  }, [isConfirmActive])

  // A row prevents the default of mousedown so that a click does not move the focus to it. An
  // amount of null shows as blank, while 0 shows as money.
  return (
    <Scene>
      <Particles light className="CashierOpenCloseScene">
        <section className="card">
          <header>
            <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
            <h1>{cashierOpened ? 'Fechamento de caixa' : 'Abertura de caixa'}</h1>
          </header>
          <p>Informe o total em caixa para cada forma de pagamento</p>
          <ul className="amounts">
            {paymentMethodList.map((row, index) => (
              <li key={row.idpaymentmethod}>
                <button
                  type="button"
                  className={index === activeIndex ? 'active' : ''}
                  onMouseDown={event => event.preventDefault()}
                  onClick={() => dispatch(selectCashierPaymentMethod(index))}
                >
                  <span>{row.name}</span>
                  <output aria-label={row.name ?? undefined}>
                    {row.value === null ? '' : `R$ ${formatNumber(row.value)}`}
                  </output>
                </button>
              </li>
            ))}
          </ul>
          {cashierOpened && (
            <TextField
              rows={2}
              placeholder="Observação (opcional)"
              aria-label="Observação"
              value={observation}
              onChange={text => dispatch(updateCashierOpenClose({ observation: text }))}
            />
          )}
          <Button
            ref={confirmButton}
            size="lg"
            color="success"
            icon="check"
            disabled={loading}
            text={`Confirmar ${cashierOpened ? 'fechamento' : 'abertura'}`}
            onClick={() => dispatch(confirmCashierOpenClose())}
          />
        </section>
      </Particles>
    </Scene>
  )
}
