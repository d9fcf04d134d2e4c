import type { KeyboardEvent, ReactNode } from 'react'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { refuseHalfDates } from '@/core/kit/refuseHalfDates'
import { useAppDispatch } from '@/core/store'
import { closeCustomerOrderView } from '@/order/customerOrder/customerOrderViews'
import { FocusFirstField } from '@/sale/screen/dialog/FocusFirstField'
import './customerOrder.css'

const FIELDS = 'input:enabled:not([type=checkbox])'

interface OrderFrameProps {
  title: string
  buttons?: ReactNode
  /** The button that ends a form: Enter walks from field to field, and last to it. */
  confirm?: { text: string; color: 'success' | 'danger'; onClick: () => unknown }
  children: ReactNode
}

/** The dialog around a view; the sale's key leaves it. Only a form takes the focus: elsewhere digits and Enter are commands. */
export function OrderFrame({ title, buttons, confirm, children }: OrderFrameProps) {
  const dispatch = useAppDispatch()
  const back = () => dispatch(closeCustomerOrderView())
  return (
    <Modal
      show
      title={title}
      size="lg"
      className="CustomerOrders belowPrompt"
      footer={
        <>
          {buttons}
          {confirm && (
            <>
              <Button text="Voltar" color="danger" icon="undo" keyAction="CANCEL" keepsFocusAway onClick={back} />
              <Button
                {...confirm}
                icon="check"
                data-confirms
                onClick={() => (refuseHalfDates() ? undefined : confirm.onClick())}
              />
            </>
          )}
        </>
      }
    >
      {confirm ? (
        <FocusFirstField onKeyDown={moveFocusOnEnter}>
          <div className="OrderForm">{children}</div>
        </FocusFirstField>
      ) : (
        children
      )}
    </Modal>
  )
}

function moveFocusOnEnter(event: KeyboardEvent) {
  const field = event.target
  if (event.key !== 'Enter' || !(field instanceof HTMLElement) || !field.matches(FIELDS)) return
  markKeyUsed(event)
  const stops = [...(field.closest('.modal')?.querySelectorAll<HTMLElement>(`${FIELDS}, [data-confirms]`) ?? [])]
  const next = stops[stops.indexOf(field) + 1]
  next?.focus({ focusVisible: true })
  // As Tab does: a suggested text is typed over.
  if (next instanceof HTMLInputElement) next.select()
}
