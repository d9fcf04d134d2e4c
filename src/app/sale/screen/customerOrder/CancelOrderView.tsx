/*
 * Asks for the reason of a cancellation and, if the selected order has a deposit, whether that
 * money is returned in cash. Confirming dispatches both answers together.
 */
import { useState } from 'react'
import { CheckField } from '@/core/kit/CheckField'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { cancelCustomerOrder } from '@/order/customerOrder/cancelCustomerOrder'
import { OrderFrame } from './OrderFrame'

export function CancelOrderView() {
  const dispatch = useAppDispatch()
  const order = useAppState(state => state.SceneSale.customerOrderSelected)
  const [reason, setReason] = useState('')
  const [refund, setRefund] = useState(true)
  // A missing order or balance counts as zero and hides the checkbox. The refund choice then keeps
  // its initial true and is still sent along.
  const hasDeposit = (order?.balance ?? 0) > 0
  // Passes only the two answers, not the order that is shown.
  const onClick = () => dispatch(cancelCustomerOrder({ reason, refund }))
  return (
    <OrderFrame title="Cancelar encomenda" confirm={{ text: 'Cancelar encomenda', color: 'danger', onClick }}>
      <p>
        Cancelar a encomenda <strong>{order?.code}</strong> de <strong>{order?.customername}</strong>
        {hasDeposit && ` (sinal de ${formatMoney(order?.balance)})`}?
      </p>
      <TextField label="Motivo do cancelamento" value={reason} onChange={setReason} />
      {hasDeposit && (
        <CheckField
          label="Devolver o sinal ao cliente em dinheiro (sai do caixa). Desmarcado, a loja retém o sinal."
          checked={refund}
          onChange={setRefund}
        />
      )}
    </OrderFrame>
  )
}
