import { type RefObject, useEffect, useState } from 'react'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { setCustomerEmail } from '@/sale/engine/customer/setCustomerEmail'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_CUSTOMER_EMAIL } from '@/type/sale'
import { StatusDialog } from './StatusDialog'
import { useRequiredText } from './useRequiredText'

const QUESTION = 'Informe o e-mail do cliente'

/** Where the receipt is sent, asked where there is no prompt band to type it into. */
export function CustomerEmailDialog() {
  const dispatch = useAppDispatch()
  const { field, confirm } = useRequiredText(QUESTION, email => dispatch(setCustomerEmail(email)))
  const isSelfCheckout = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT)
  return (
    <StatusDialog
      status={STATUS_WAITING_CUSTOMER_EMAIL}
      title={isSelfCheckout ? 'Informe seu e-mail' : QUESTION}
      onConfirm={confirm}
      // Back to whatever asked: the printout on screen, or the question whether to print.
      onCancel={() => dispatch(handleSaleKeyPress({ keyAction: 'CANCEL' }))}
    >
      <EmailField inputRef={field} isGuest={isSelfCheckout} />
    </StatusDialog>
  )
}

function EmailField({ inputRef, isGuest }: { inputRef: RefObject<KeyboardField | null>; isGuest: boolean }) {
  // Nobody sees whose CPF a guest types: the address of another would be his to read.
  const customer = useAppState(state => !isGuest && state.SceneSale.printerScreenDocument?.customer_cpf_cnpj)
  const [known, setKnown] = useState('')
  const [typed, setTyped] = useState<string | null>(null)
  useEffect(() => {
    if (!customer) return
    let isOpen = true
    findLastEmail(customer).then(email => {
      if (isOpen && email) setKnown(email)
    })
    return () => {
      isOpen = false
    }
  }, [customer])
  // The first key replaces a known address.
  useEffect(() => {
    if (known) inputRef.current?.select()
  }, [known, inputRef])
  return (
    <TextField
      aria-label={QUESTION}
      inputMode="email"
      size="lg"
      placeholder="cliente@exemplo.com.br"
      value={typed ?? known}
      onChange={setTyped}
      inputRef={inputRef}
    />
  )
}

/** Where this customer had a receipt sent the last time. */
async function findLastEmail(customer: string): Promise<string | null | undefined> {
  const documents = await db.document.where('customer_cpf_cnpj').equals(customer).sortBy('created')
  return documents.findLast(({ customer_email }) => customer_email)?.customer_email
}
