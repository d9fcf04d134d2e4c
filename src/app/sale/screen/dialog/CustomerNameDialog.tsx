/*
 * Asks for the customer's name in a dialog and passes it to confirmCustomerName. The typed text is
 * held in the inner field, and the ref from useRequiredText links that field with the dialog's
 * confirm.
 */
import { type RefObject, useState } from 'react'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import { cancelCustomerName, confirmCustomerName } from '@/payment/customer/customerName'
import { STATUS_WAITING_CUSTOMER_NAME } from '@/type/sale'
import { StatusDialog } from './StatusDialog'
import { useRequiredText } from './useRequiredText'

/**
 * One wording serves as the title, as the field's accessible name and as the question given to
 * useRequiredText.
 */
const QUESTION = 'Informe o nome do cliente'

/** Asks the customer's name where there is no prompt band to type it into. */
export function CustomerNameDialog() {
  const dispatch = useAppDispatch()
  const { field, confirm } = useRequiredText(QUESTION, name => dispatch(confirmCustomerName(name)))
  return (
    <StatusDialog
      status={STATUS_WAITING_CUSTOMER_NAME}
      title={QUESTION}
      onConfirm={confirm}
      onCancel={() => dispatch(cancelCustomerName())}
    >
      <CustomerNameField inputRef={field} />
    </StatusDialog>
  )
}

function CustomerNameField({ inputRef }: { inputRef: RefObject<KeyboardField | null> }) {
  const [name, setName] = useState('')
  const lines = useAppState(state => state.SceneSale.productList)
  // Offers the names already on the sale's lines. Lines without a name add nothing, the Set drops
  // repeats, and the result is sorted by locale: B, none, A, B becomes A, B.
  const known = [...new Set(lines.flatMap(line => line.customer_name || []))].sort((a, b) => a.localeCompare(b))
  return (
    <TextField
      name="saleCustomerName"
      aria-label={QUESTION}
      size="lg"
      value={name}
      onChange={setName}
      suggestions={known}
      inputRef={inputRef}
    />
  )
}
