/*
 * Shows the registered customer for confirmation, or explains why the terminal cannot go on with
 * the registration. The sale's status and the completeness of the address decide which dialog
 * appears. Confirming dispatches confirmRegisteredCustomer; the way out of either dialog is
 * leaveCustomerRegistration.
 */
import { useAppDispatch, useAppState } from '@/core/store'
import { hasCompleteCustomerAddress } from '@/fiscal/rules/customerAddress'
import {
  confirmRegisteredCustomer,
  isNfeSale,
  leaveCustomerRegistration,
} from '@/payment/customer/leaveCustomerRegistration'
import { STATUS_CREATING_CUSTOMER, STATUS_REVIEWING_CUSTOMER } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** Shows the record that the back office has of the customer. This terminal neither changes it nor makes a new one. */
export function CustomerRegistrationDialog() {
  const dispatch = useAppDispatch()
  const customer = useAppState(state => state.SceneSale.selectedCustomer)
  const cpfCnpj = useAppState(state => state.SceneSale.customerCpfCnpj)
  const isReviewing = useAppState(state => state.SceneSale.saleStatus === STATUS_REVIEWING_CUSTOMER)
  const isNfe = useAppState(isNfeSale)
  // The address counts only during a review: in STATUS_CREATING_CUSTOMER this is false whatever
  // selectedCustomer holds.
  const isComplete = isReviewing && hasCompleteCustomerAddress(customer, cpfCnpj)
  const leave = () => dispatch(leaveCustomerRegistration())

  if (isComplete) {
    // The fallback to an empty object keeps the destructuring from throwing when there is no
    // customer.
    const { name, address, addressnumber, neighborhood, cityname, cep } = customer ?? {}
    return (
      <StatusDialog
        status={STATUS_REVIEWING_CUSTOMER}
        title="Confirme os dados do cliente"
        onConfirm={() => dispatch(confirmRegisteredCustomer())}
        onCancel={leave}
      >
        <strong>{name}</strong>
        <p>{cpfCnpj}</p>
        <p>
          {`${address}, ${addressnumber}`}
          <br />
          {`${neighborhood}, ${cityname}, CEP ${cep}`}
        </p>
      </StatusDialog>
    )
  }
  // Reached while creating, or while reviewing with an incomplete address, so it answers to both
  // statuses. It has no onConfirm; for an NF-e sale the cancel button and the extra line say that
  // the sale goes on as NFC-e.
  return (
    <StatusDialog
      status={[STATUS_CREATING_CUSTOMER, STATUS_REVIEWING_CUSTOMER]}
      title={isReviewing ? 'Cadastro incompleto' : 'Cadastro de cliente'}
      cancelText={isNfe ? 'Continuar com NFC-e' : 'Voltar'}
      onCancel={leave}
    >
      <p>
        {isReviewing
          ? 'Falta o endereço do cliente. Complete o cadastro pelo Portal.'
          : 'Este caixa ainda não cadastra clientes. Faça o cadastro pelo Portal.'}
      </p>
      {isNfe && <p>Sem o cadastro não há NF-e: a venda segue com cupom (NFC-e).</p>}
    </StatusDialog>
  )
}
