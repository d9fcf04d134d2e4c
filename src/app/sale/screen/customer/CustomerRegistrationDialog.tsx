/*
 * Collects a customer's data in one form, either for a new customer or to confirm a known one. The
 * sale's status decides which of the two is mounted, and useCustomerForm holds what is typed. The
 * groups of fields share that state through typed and change, and bind ties each text field to its
 * key. Confirming reads the form and hands the result to saveCustomerRegistration. Delivery fields
 * appear when the form was opened for a delivery, and choosing pickup there locks the address.
 */
import type { KeyboardEvent } from 'react'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { CheckField } from '@/core/kit/CheckField'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { normalizeStateRegistration } from '@/fiscal/rules/customerAddress'
import { CPF_LENGTH, CUSTOMER_MASKS } from '@/payment/customer/customerForm'
import { leaveCustomerRegistration } from '@/payment/customer/leaveCustomerRegistration'
import { saveCustomerRegistration } from '@/payment/customer/saveCustomerRegistration'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { STATUS_CREATING_CUSTOMER, STATUS_REVIEWING_CUSTOMER } from '@/type/sale'
import { type TypedCustomer, useCustomerForm } from './useCustomerForm'
import { useIsTraditional } from './useIsTraditional'

/**
 * The const assertion keeps the literal types of both statuses. The dialog gets the whole pair, as
 * it serves either of them.
 */
const STATUSES = [STATUS_CREATING_CUSTOMER, STATUS_REVIEWING_CUSTOMER] as const

/** Registers a new customer, or has the record of a known one confirmed and corrected. */
export function CustomerRegistrationDialog() {
  const status = useAppState(({ SceneSale }) => STATUSES.find(one => one === SceneSale.saleStatus))
  // The key forces a fresh form when the status changes between creating and reviewing, so nothing
  // typed in one is carried into the other. Any other status unmounts the form.
  return status ? <OpenRegistration key={status} isReviewing={status === STATUS_REVIEWING_CUSTOMER} /> : null
}

function OpenRegistration({ isReviewing }: { isReviewing: boolean }) {
  const dispatch = useAppDispatch()
  const isDelivery = useAppState(state => state.SceneSale.createCustomerModalReason === 'delivery')
  const isTraditional = useIsTraditional()
  const { typed, change, read } = useCustomerForm(isReviewing)
  const title = isReviewing ? 'Confirme os dados do cliente' : 'Cadastrando novo cliente'

  /** Enter walks through the fields; in the last one it is the dialog's. */
  const moveOn = (event: KeyboardEvent) => {
    // The fields are looked up at each key press, in document order, because birthday, state
    // registration and the delivery fields come and go. Disabled ones are passed over: with pickup
    // ticked the address is skipped, and the time field becomes the last.
    const fields = [...event.currentTarget.querySelectorAll<HTMLInputElement>('input:enabled')]
    const field = event.target as HTMLInputElement
    // Behind the last field there is nothing, so next is undefined and Enter travels on to the
    // dialog. A target that is not in the list has index -1 and leads to the first field.
    const next = fields[fields.indexOf(field) + 1]
    if (event.key !== 'Enter' || !next) return
    // Marked and stopped before the focus moves, so that the dialog does not take the same Enter
    // as its confirm.
    markKeyUsed(event)
    event.stopPropagation()
    next.focus()
  }

  // The form is read when the dialog is confirmed, not while it renders, so the values saved are
  // those present at that moment.
  return (
    <StatusDialog
      status={STATUSES}
      title={isTraditional ? undefined : title}
      label={title}
      size="lg"
      className="CustomerRegistration belowPrompt"
      onCancel={() => dispatch(leaveCustomerRegistration())}
      onConfirm={() => dispatch(saveCustomerRegistration(read()))}
    >
      <fieldset onKeyDown={moveOn}>
        <PersonFields typed={typed} change={change} />
        {isDelivery && <DeliveryFields typed={typed} change={change} />}
        <hr />
        <AddressFields typed={typed} change={change} />
      </fieldset>
    </StatusDialog>
  )
}

/**
 * What each group of fields needs. A change names just the fields that differ, so a group can
 * update its own without knowing the rest.
 */
interface FieldsProps {
  typed: TypedCustomer
  change: (fields: Partial<TypedCustomer>) => void
}

/**
 * Builds the props that tie a text field to one key of the form. The pickup flag is excluded
 * because it is a boolean and has its own check field. Props written after the spread win, which
 * is how the state registration replaces the plain onChange.
 */
const bind = ({ typed, change }: FieldsProps, name: Exclude<keyof TypedCustomer, 'instorepickup'>) => ({
  name,
  value: typed[name],
  // The computed key makes the change partial: typing in the field bound to 'email' sends an
  // object with email alone.
  onChange: (text: string) => change({ [name]: text }),
})

function PersonFields(form: FieldsProps) {
  const { cpfcnpj, rgie } = form.typed
  // An empty document does not count as a person, so a blank form asks for the state registration.
  // The first character brings up the birthday, and growing past CPF_LENGTH swaps it back.
  const isPerson = cpfcnpj.length > 0 && cpfcnpj.length <= CPF_LENGTH
  // Birthday and state registration take the same place, and their different keys make React build
  // a new field instead of reusing the other's input. The registration is normalized from the new
  // text together with the previous value.
  return (
    <>
      {/* Selected, as a dialog's first field is else, a known name would be replaced by the first stray key. */}
      <TextField label="Nome do cliente" size="lg" className="wide" autoFocus {...bind(form, 'name')} />
      <TextField label="Telefone" inputMode="tel" format={CUSTOMER_MASKS.phone} {...bind(form, 'phone')} />
      <TextField label="CPF/CNPJ" format={CUSTOMER_MASKS.cpfcnpj} {...bind(form, 'cpfcnpj')} />
      {isPerson ? (
        <TextField key="birthday" label="Aniversário" type="date" {...bind(form, 'birthday')} />
      ) : (
        <TextField
          key="rgie"
          label="Inscrição estadual"
          placeholder="Sem IE: digite I (ISENTO)"
          {...bind(form, 'rgie')}
          onChange={text => form.change({ rgie: normalizeStateRegistration(text, rgie) })}
        />
      )}
      <TextField label="E-mail" inputMode="email" className="wide" {...bind(form, 'email')} />
    </>
  )
}

/**
 * The date and time stay open for pickup as well as delivery; the flag changes just the wording of
 * the date's label.
 */
function DeliveryFields(form: FieldsProps) {
  const { instorepickup } = form.typed
  return (
    <>
      <CheckField
        label="Cliente fará retirada na loja."
        className="pickup"
        checked={instorepickup}
        onChange={checked => form.change({ instorepickup: checked })}
      />
      <TextField
        label={`${instorepickup ? 'Retirada' : 'Entrega'} prevista (data)`}
        type="date"
        {...bind(form, 'forecastDate')}
      />
      <TextField label="Horário (opcional)" type="time" {...bind(form, 'forecastTime')} />
    </>
  )
}

function AddressFields(form: FieldsProps) {
  // Pickup locks the address without touching its values here. These fields are drawn for each
  // registration, though the check box that locks them belongs to the delivery group.
  const disabled = form.typed.instorepickup
  return (
    <>
      <TextField
        label="CEP"
        inputMode="numeric"
        format={CUSTOMER_MASKS.cep}
        disabled={disabled}
        {...bind(form, 'cep')}
      />
      <TextField label="Estado" disabled={disabled} {...bind(form, 'statename')} />
      <TextField label="Cidade" disabled={disabled} {...bind(form, 'cityname')} />
      <TextField label="Bairro" disabled={disabled} {...bind(form, 'neighborhood')} />
      <TextField label="Endereço" className="double" disabled={disabled} {...bind(form, 'address')} />
      <TextField label="Número" disabled={disabled} {...bind(form, 'addressnumber')} />
      <TextField label="Complemento" disabled={disabled} {...bind(form, 'addresscomplement')} />
      <TextField label="Referência do endereço" disabled={disabled} {...bind(form, 'addressreference')} />
    </>
  )
}
