/*
 * Shows the deposit already received for the selected order and offers the payment methods that
 * may take another. The active methods are filtered first, and the buttons, the selection and the
 * list keys all count within that filtered list. Click and confirm key meet in choose, which
 * dispatches the method.
 */
import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { getPaymentMethodColor } from '@/helper/Function/colors'
import { getPaymentMethodKey } from '@/helper/Function/keys'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { chooseDepositPaymentMethod } from '@/order/customerOrder/registerCustomerOrderDeposit'
import type { PaymentMethodRecord } from '@/type/database'
import { OrderFrame } from './OrderFrame'
import { useActivePaymentMethods } from './useActivePaymentMethods'

/**
 * Number lets the flag be 1 or the text '1'. Methods with a tefmodel are left out, and so is the
 * customer-order type itself.
 */
const takesDeposit = ({ cashierincome, tefmodel, type }: PaymentMethodRecord) =>
  Number(cashierincome) === 1 && !tefmodel && type !== 'customer-order'

export function DepositView() {
  const dispatch = useAppDispatch()
  const order = useAppState(state => state.SceneSale.customerOrderSelected)
  // Stays undefined until the methods are there, which differs from an empty list: only the latter
  // brings up the message that no method is available.
  const methods = useActivePaymentMethods()?.filter(takesDeposit)
  const [selected, select] = useState(0)
  // Marks the entry and dispatches it in one step, so no further confirmation follows in this
  // view. The index must come from the filtered list.
  const choose = (index: number) => {
    select(index)
    if (methods) dispatch(chooseDepositPaymentMethod(methods[index]))
  }
  // While the methods are missing the length is 0, and the guard in choose keeps a confirm key
  // from reading an entry.
  const list = useListKeys({ length: methods?.length ?? 0, selected, select, onConfirm: choose })
  return (
    <OrderFrame title="Receber sinal">
      <div className="OrderDeposit">
        <dl>
          <dt>Encomenda</dt>
          <dd>
            {order?.code} — {order?.customername}
          </dd>
          <dt>Sinal já recebido</dt>
          <dd>{formatMoney(order?.balance)}</dd>
        </dl>
        <div ref={list} tabIndex={-1}>
          <p>Escolha a forma de pagamento do sinal:</p>
          {methods?.map((method, index) => (
            <Button
              key={method.idpaymentmethod}
              text={escapeHtml(method.name)}
              color={getPaymentMethodColor(method)}
              size="lg"
              active={index === selected}
              hotkey={getPaymentMethodKey(method)}
              keepsFocusAway
              onClick={() => choose(index)}
            />
          ))}
          {methods?.length === 0 && <strong>Nenhuma forma de pagamento liberada para receber o sinal.</strong>}
        </div>
      </div>
    </OrderFrame>
  )
}
