/*
 * Lists the open customer orders in a dialog, with a search above the table and commands in the
 * footer that act on the marked row. The list and the marked index live in SceneSale, so the
 * footer, the table and the list keys share one selection, while the search text stays local until
 * it is dispatched. Rows and buttons change nothing themselves: they dispatch the customer order
 * actions and the view redraws from the store. A warning stands above the search when the cashier
 * has no usable payment method of the type 'customer-order'.
 */
import { useState } from 'react'
import { onEnter } from '@/core/keyboard/onEnter'
import { Alert } from '@/core/kit/Alert'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { dateIsoToBr } from '@/helper/Function/dates'
import { formatMoney } from '@/helper/Function/numbers'
import {
  newCustomerOrder,
  reprintCustomerOrder,
  searchCustomerOrders,
  selectCustomerOrder,
  startCustomerOrderCancel,
  startCustomerOrderDeposit,
} from '@/order/customerOrder/customerOrderViews'
import { OrderFrame } from './OrderFrame'
import { useActivePaymentMethods } from './useActivePaymentMethods'

export function OrderListView() {
  const dispatch = useAppDispatch()
  // An empty list, or an index past its end, gives undefined here, and the commands that need an
  // order are then disabled.
  const order = useAppState(({ SceneSale }) => SceneSale.customerOrderList.at(SceneSale.customerOrderSelectedIndex))
  const [text, setText] = useState('')
  const search = () => dispatch(searchCustomerOrders(text))
  // Spread into the three buttons that hand the marked order on. "Nova" goes without it, because a
  // new order needs no row.
  const onOrder = { disabled: !order, keepsFocusAway: true }
  return (
    <OrderFrame
      title="Encomendas abertas"
      buttons={
        <>
          <Button text="Nova" hotkey="1" keepsFocusAway onClick={() => dispatch(newCustomerOrder())} />
          <Button
            {...onOrder}
            text="Sinal"
            hotkey="2"
            color="success"
            onClick={() => dispatch(startCustomerOrderDeposit(order))}
          />
          <Button
            {...onOrder}
            text="Reimprimir"
            hotkey="3"
            color="light"
            onClick={() => dispatch(reprintCustomerOrder(order))}
          />
          <Button
            {...onOrder}
            text="Cancelar"
            hotkey="4"
            color="danger"
            onClick={() => dispatch(startCustomerOrderCancel(order))}
          />
        </>
      }
    >
      <MissingMethodWarning />
      <div className="OrderSearch">
        <TextField
          label="Buscar (cliente, CPF/CNPJ, telefone ou nº da encomenda)"
          value={text}
          onChange={setText}
          onKeyDown={onEnter(search)}
        />
        <Button text="Buscar" icon="search" keepsFocusAway onClick={search} />
      </div>
      <OrderTable />
    </OrderFrame>
  )
}

function MissingMethodWarning() {
  // The hook gives null until the methods are read, and the optional call turns that into
  // undefined. This keeps "not known yet" apart from an empty list, so no warning flashes up while
  // loading.
  const methods = useActivePaymentMethods()?.filter(({ type }) => type === 'customer-order')
  // One method that may be used in sales is enough to stay silent, and a missing enablesale counts
  // as allowed. Values 0 and 1 show nothing, a single 0 shows the second text, and an empty list
  // falls through to the first text because some() is false on it.
  if (!methods || methods.some(({ enablesale }) => enablesale !== 0)) return null
  return (
    <Alert color="danger">
      {methods.length === 0
        ? 'Este caixa não tem a forma de pagamento "Sinal de encomenda" ativa, então a retirada não vai conseguir abater o sinal. Cadastre no Portal uma forma do tipo "Sinal de encomenda", ative-a para esta loja e sincronize o caixa.'
        : 'A forma de pagamento "Sinal de encomenda" não está liberada para vendas. Ative "Permitir pagamento em vendas normais" no cadastro dela no Portal.'}
    </Alert>
  )
}

function OrderTable() {
  const dispatch = useAppDispatch()
  const orders = useAppState(state => state.SceneSale.customerOrderList)
  const selected = useAppState(state => state.SceneSale.customerOrderSelectedIndex)
  // The ref goes on the wrapper below, whose tabIndex of -1 lets code focus it without making it a
  // Tab stop. The mark is not kept here: a new index goes to the store and comes back as selected.
  const list = useListKeys({
    length: orders.length,
    selected,
    select: index => dispatch(selectCustomerOrder(index)),
    // Confirming a row starts the same deposit as the button "Sinal", with the order taken from
    // the index handed in.
    onConfirm: index => dispatch(startCustomerOrderDeposit(orders[index])),
  })
  return (
    <div ref={list} tabIndex={-1} className="DialogTable">
      <table className="table">
        <thead>
          <tr>
            <th>Nº</th>
            <th>Cliente</th>
            <th>Produtos</th>
            <th>Retirada</th>
            <th className="number">Sinal</th>
          </tr>
        </thead>
        <tbody>
          {orders.map((order, index) => (
            <tr
              key={order.idcustomerorder}
              className={index === selected ? 'active' : ''}
              onClick={() => dispatch(selectCustomerOrder(index))}
            >
              <td className="unbroken">{order.code}</td>
              <td>{[order.customername, order.customerphone].filter(Boolean).join(' - ')}</td>
              <td>{order.productsummary}</td>
              <td className="unbroken">
                {order.forecastdate && `${dateIsoToBr(order.forecastdate)} ${order.forecasttime}`}
              </td>
              <td className="number">{formatMoney(order.balance)}</td>
            </tr>
          ))}
          {orders.length === 0 && (
            <tr>
              <td colSpan={5}>Nenhuma encomenda aberta.</td>
            </tr>
          )}
        </tbody>
      </table>
    </div>
  )
}
