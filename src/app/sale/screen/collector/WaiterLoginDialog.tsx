/*
 * Asks the waiter for his login and password before the sale goes on. The outer component mounts
 * the form just while the sale waits for a seller and the shop's rules ask for a login, so the
 * typed text is gone once the form closes. Confirming passes both texts to loginSeller, and a
 * refusal is read back from SceneSale.sellerLoginError and shown at the password. Cancelling
 * dispatches skipSeller instead.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import { asksSellerLogin } from '@/order/rules/asksSellerLogin'
import { loginSeller, skipSeller } from '@/sale/engine/seller'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_USER_SELLER } from '@/type/sale'

/** Where the shop wants it, the waiter proves who he is before he takes an order. */
export function WaiterLoginDialog() {
  const isShown = useAppState(
    ({ SceneSale, HelperSettings }) =>
      SceneSale.saleStatus === STATUS_WAITING_USER_SELLER && asksSellerLogin(HelperSettings, SceneSale),
  )
  return isShown ? <LoginForm /> : null
}

function LoginForm() {
  const dispatch = useAppDispatch()
  const term = useAppState(state => state.HelperSettings.presale.term) || 'a comanda'
  const error = useAppState(state => state.SceneSale.sellerLoginError)
  const [login, setLogin] = useState('')
  const [password, setPassword] = useState('')
  const passwordField = useRef<KeyboardField>(null)
  // The error lives in the store and outlasts the form, so one from an earlier attempt is wiped
  // when the form is mounted.
  useEffect(() => {
    dispatch(updateSaleReducer({ sellerLoginError: '' }))
  }, [dispatch])
  // The password has to be typed again for each attempt, while the login stays. Emptying it first
  // is harmless, because this closure still holds the text that was typed.
  const confirm = () => {
    setPassword('')
    return dispatch(loginSeller(login, password))
  }
  // Enter in the login field leads to the password. Without marking and stopping the key, the
  // dialog around the form could take the same Enter as its confirm, with the password still
  // empty. Other keys pass untouched.
  const goOnToPassword = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    markKeyUsed(event)
    event.stopPropagation()
    passwordField.current?.focus()
  }
  return (
    <StatusDialog
      status={STATUS_WAITING_USER_SELLER}
      title="Identificação do garçom"
      className="PreSaleForm"
      onCancel={() => dispatch(skipSeller())}
      onConfirm={confirm}
    >
      <p>{`Informe seu usuário e sua senha para lançar ${term}.`}</p>
      <TextField
        label="Usuário (CPF, e-mail ou matrícula)"
        value={login}
        onChange={setLogin}
        onKeyDown={goOnToPassword}
      />
      <TextField label="Senha" secret value={password} onChange={setPassword} inputRef={passwordField} error={error} />
    </StatusDialog>
  )
}
