import { type MouseEvent, useEffect, useRef } from 'react'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Particles } from '@/core/kit/Particles'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { loadCashierOpenClose, updateCashierOpenClose } from './cashierOpenClose'
import { handleCashierOpenCloseKey, selectCashierPaymentMethod } from './enterCashierAmounts'
import { confirmCashierOpenClose } from './saveCashierOpenClose'
import './cashier.css'

/** The amount is typed without a field: the keys must not go into the note, nor press the row again. */
function leaveFields(event: MouseEvent) {
  event.preventDefault()
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** The operator states what is in the drawer: at the opening, and again at the closing. */
export function CashierOpenCloseScene() {
  const dispatch = useAppDispatch()
  const { activeIndex, cashierOpened, loading, observation, paymentMethodList } = useAppState(
    state => state.SceneCashierOpenClose,
  )
  const confirmButton = useRef<HTMLButtonElement>(null)
  const rows = useRef<HTMLUListElement>(null)
  const isConfirmActive = !loading && activeIndex === paymentMethodList.length

  useEffect(() => {
    void dispatch(loadCashierOpenClose())
    // The next one starts without these rows: whoever sees some starts typing.
    return () => {
      dispatch(updateCashierOpenClose({ paymentMethodList: [], loading: true }))
    }
  }, [dispatch])
  useKeys('scene', (event, note) => dispatch(handleCashierOpenCloseKey(event, note)))
  useEffect(() => {
    if (isConfirmActive) confirmButton.current?.focus()
    else confirmButton.current?.blur()
  }, [isConfirmActive])
  useEffect(() => {
    rows.current?.children[activeIndex]?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])

  return (
    <Scene>
      <Particles light className="CashierOpenCloseScene">
        <section className="card">
          <header>
            <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
            <h1>{cashierOpened ? 'Fechamento de caixa' : 'Abertura de caixa'}</h1>
          </header>
          <p>Informe o total em caixa para cada forma de pagamento</p>
          <ul className="amounts" ref={rows}>
            {paymentMethodList.map((row, index) => (
              <li key={row.idpaymentmethod}>
                <button
                  type="button"
                  tabIndex={-1}
                  className={index === activeIndex ? 'active' : ''}
                  onMouseDown={leaveFields}
                  onClick={() => dispatch(selectCashierPaymentMethod(index))}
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
            onFocus={() => dispatch(updateCashierOpenClose({ activeIndex: paymentMethodList.length }))}
            text={`Confirmar ${cashierOpened ? 'fechamento' : 'abertura'}`}
            onClick={() => dispatch(confirmCashierOpenClose())}
          />
        </section>
      </Particles>
    </Scene>
  )
}
