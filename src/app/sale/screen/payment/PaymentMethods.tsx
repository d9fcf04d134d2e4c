/*
 * Draws the payment methods as buttons and lets the keyboard and the pointer work on the same
 * choice. The list, the highlighted index and the status of the sale are read from the store; a
 * click dispatches the choice by its index in that list. Outside the choice of a method the
 * buttons stay visible but rest: they lose their hotkeys, and a click does nothing.
 */
import { useEffect, useRef } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { getPaymentMethodColor } from '@/helper/Function/colors'
import { getPaymentMethodKey } from '@/helper/Function/keys'
import { escapeHtml } from '@/helper/Function/text'
import { WAITING_FOR_CLUB } from '@/payment/customer/mercafacilBenefit'
import { choosePaymentMethod } from '@/sale/input/choosePaymentMethod'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { getPaymentMethodIcon } from './getPaymentMethodIcon'

/** One large button for each method; the highlighted one is what Enter chooses. */
export function PaymentMethods() {
  const dispatch = useAppDispatch()
  const methods = useAppState(state => state.SceneSale.paymentMethodList)
  const selectedIndex = useAppState(state => state.SceneSale.selectedPaymentMethodIndex)
  const isChoosing = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_PAYMENT_METHOD)
  // Where there is a prompt band, that says it.
  const isWaiting = useAppState(
    ({ SceneSale: sale }) => sale.interactiveMachine === WAITING_FOR_CLUB && !sale.interactiveIsActive,
  )
  // While a permission is being asked for, the hotkeys are taken off the buttons, though the sale
  // still stands at the choice of the method.
  const hasKeys = useAppState(state => !state.HelperAskPermission.visible) && isChoosing

  const list = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the highlighted button has changed
  useEffect(() => {
    // Runs after the drawing, when the class has moved to the new button. With nearest the list
    // scrolls no further than needed, and not at all if the button is in view.
    list.current?.querySelector('.active')?.scrollIntoView({ block: 'nearest' })
  }, [selectedIndex])

  return (
    <section className={`card cardEnterPayment ${isChoosing ? '' : 'resting'}`}>
      <h2 className="card-title">{isWaiting ? WAITING_FOR_CLUB : 'Selecionar Pagamento'}</h2>
      <div className="methods" ref={list}>
        {methods.map((method, index) => (
          <Button
            key={method.idpaymentmethod}
            text={escapeHtml(method.name)}
            icon={getPaymentMethodIcon(method)}
            color={getPaymentMethodColor(method)}
            active={index === selectedIndex}
            hotkey={hasKeys ? getPaymentMethodKey(method) : undefined}
            tabIndex={-1}
            keepsFocusAway
            onClick={() => isChoosing && dispatch(choosePaymentMethod(index))}
          />
        ))}
      </div>
    </section>
  )
}
