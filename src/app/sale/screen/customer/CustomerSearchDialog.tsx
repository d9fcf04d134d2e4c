/*
 * Lets the user type a text, walk the customers it finds by mouse or keys, and dispatches the
 * chosen one to the store. The typed text goes through useCustomerSearch, and the list that comes
 * back feeds the table, the list keys and the confirm button alike. The search reason in the store
 * decides between two behaviours: a delivery has its own columns and may turn an unmatched text
 * into a new customer, while the other searches add balance columns that depend on the status the
 * search was opened from.
 */
import { useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { chooseSearchedCustomer, closeCustomerSearch } from '@/payment/customer/chooseSearchedCustomer'
import { createDeliveryCustomer } from '@/payment/customer/deliveryCustomer'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import type { Customer } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { useCustomerSearch } from './useCustomerSearch'

/**
 * An absent value from read leaves the cell empty. The title also serves as the React key of
 * header and cells, so two columns of one table must not share it.
 */
interface Column {
  title: string
  read: (customer: Customer) => string | null | undefined
  className?: string
}

const NAME: Column = { title: 'Nome', read: ({ name }) => name }
const CPF_CNPJ: Column = { title: 'CPF/CNPJ', read: ({ cpfcnpj }) => cpfcnpj, className: 'whole' }
const DELIVERY_COLUMNS: Column[] = [
  NAME,
  { title: 'Telefone', read: ({ phone }) => phone, className: 'whole' },
  CPF_CNPJ,
  { title: 'Bairro', read: ({ neighborhood }) => neighborhood },
]
/** A balance is shown when its question opened the search, or else when the shop takes such payments. */
const BALANCES: (Column & { type: string; question: is.SaleStatus })[] = [
  {
    title: 'Convênio',
    // What is left of the limit, a missing figure counting as zero: a limit of 500 with a debt of
    // 120 shows 380. A debt above the limit gives a negative amount, such as 100 less 130, which
    // is -30.
    read: ({ covenantlimit, covenantdebt }) => formatMoney((covenantlimit ?? 0) - (covenantdebt ?? 0)),
    className: 'number',
    type: 'covenant',
    question: is.STATUS_WAITING_COVENANT_CPFCNPJ,
  },
  {
    title: 'Cashback',
    read: ({ cashback }) => formatMoney(cashback ?? 0),
    className: 'number',
    type: 'cashback',
    question: is.STATUS_WAITING_CASHBACK_CPFCNPJ,
  },
]

/** Finds a customer of the Portal: for the sale, for a question about the payer, or for a delivery. */
export function CustomerSearchDialog() {
  // The typed text and the selection live in OpenSearch, so mounting it only in this status makes
  // each opening begin empty.
  const isShown = useAppState(state => state.SceneSale.saleStatus === is.STATUS_SEARCHING_CUSTOMER)
  return isShown ? <OpenSearch /> : null
}

/**
 * Picks the balance columns from the status before the search. Coming from the covenant question
 * gives that one column, even if the payment methods are not loaded yet; from elsewhere a column
 * appears once a method of its type is in the list.
 */
function useBalanceColumns() {
  const dispatch = useAppDispatch()
  const origin = useAppState(state => state.SceneSale.lastSaleStatus)
  const methods = useAppState(state => state.SceneSale.paymentMethodList)
  const hasMethods = methods.length > 0
  useEffect(() => {
    // Loads only while the store holds no methods. A load that brings none does not repeat,
    // because hasMethods stays false and the effect does not run again.
    if (!hasMethods) dispatch(loadPaymentMethodList())
  }, [hasMethods, dispatch])
  const asked = BALANCES.find(({ question }) => question === origin)
  const balances = asked ? [asked] : BALANCES.filter(({ type }) => methods.some(method => method.type === type))
  // True only when one of the two balance questions opened the search. It lets the confirm button
  // work on an empty list and changes the label of the cancel button.
  return { balances, isForPayment: asked !== undefined }
}

function OpenSearch() {
  const dispatch = useAppDispatch()
  const isDelivery = useAppState(state => state.SceneSale.customerSearchReason === 'delivery')
  const { balances, isForPayment } = useBalanceColumns()
  const [text, setText] = useState('')
  const { customers, isSearching, isAnswered, hasFailed } = useCustomerSearch(text, isDelivery)
  const columns = isDelivery ? DELIVERY_COLUMNS : [NAME, CPF_CNPJ, ...balances]
  // Needs a successful answer to exactly the present text, so neither a running nor a failed
  // search offers to register somebody new.
  const isUnknown = isAnswered && customers.length === 0

  const close = () => dispatch(closeCustomerSearch())
  const create = () => dispatch(createDeliveryCustomer(text))
  // Shared by the keys, the button and the double click, so the rules for a delivery hold for each
  // of them. On an empty list the index finds nothing and undefined is dispatched, which the
  // button permits when a balance question is being answered.
  const confirm = (index: number) => {
    if (isDelivery && isUnknown) return create()
    // An order is delivered to whom the typed text finds, and to nobody of an older list.
    if (!isDelivery || !isSearching) dispatch(chooseSearchedCustomer(customers[index]))
  }
  // Kept here and not in the table because typing has to reset it and the footer button has to
  // read it.
  const [selected, select] = useState(0)
  const list = useListKeys({ length: customers.length, selected, select, onConfirm: confirm })

  return (
    <StatusDialog
      status={is.STATUS_SEARCHING_CUSTOMER}
      title="Pesquisa de cliente"
      size="lg"
      className="CustomerSearch"
      onCancel={close}
      onConfirm={() => confirm(selected)}
      footer={
        <>
          <Button
            text={isForPayment && !isDelivery ? 'Cancelar' : 'Voltar'}
            color="danger"
            icon="undo"
            keyAction="CANCEL"
            keepsFocusAway
            onClick={close}
          />
          {isDelivery && <Button text="Cliente novo" icon="user-plus" keepsFocusAway onClick={create} />}
          <Button
            text="Confirmar"
            color="success"
            icon="check"
            disabled={isDelivery ? isSearching || customers.length === 0 : customers.length === 0 && !isForPayment}
            keepsFocusAway
            onClick={() => confirm(selected)}
          />
        </>
      }
    >
      <TextField
        aria-label="Cliente"
        icon="search"
        size="lg"
        placeholder={
          isDelivery ? 'Nome, telefone, CPF/CNPJ ou código do cliente...' : 'Pesquise pelo nome do cliente...'
        }
        value={text}
        onChange={typed => {
          setText(typed)
          // A new text brings another list, perhaps a shorter one: an index of 4 kept from before
          // would point past a list of two.
          select(0)
        }}
      />
      <div className="DialogTable" ref={list}>
        <CustomerTable {...{ customers, columns, selected }} onSelect={select} onChoose={confirm} />
      </div>
      {isDelivery && (
        <p className="outcome" role="status">
          {hasFailed && 'Não foi possível pesquisar agora. Verifique a conexão e tente de novo.'}
          {isUnknown && 'Nenhum cliente encontrado. Pressione Enter para cadastrar um cliente novo.'}
        </p>
      )}
    </StatusDialog>
  )
}

interface CustomerTableProps {
  customers: readonly Customer[]
  columns: readonly Column[]
  selected: number
  onSelect: (index: number) => void
  onChoose: (index: number) => void
}

/**
 * Draws whatever columns it is given and holds no state. A double click passes its own row's index
 * to onChoose, so it does not depend on the selection of the preceding clicks having been drawn.
 */
function CustomerTable({ customers, columns, selected, onSelect, onChoose }: CustomerTableProps) {
  return (
    <table className="table">
      <thead>
        <tr>
          {columns.map(({ title, className }) => (
            <th key={title} className={className}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {customers.map((customer, index) => (
          <tr
            key={customer.idcustomer ?? index}
            className={index === selected ? 'active' : undefined}
            // The search field keeps the focus.
            onMouseDown={event => event.preventDefault()}
            onClick={() => onSelect(index)}
            onDoubleClick={() => onChoose(index)}
          >
            {columns.map(({ title, read, className }) => (
              <td key={title} className={className}>
                {read(customer)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
