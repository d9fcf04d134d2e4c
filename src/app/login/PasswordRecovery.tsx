/*
 * Replaces a forgotten password in two steps that share one card. The local flag hasCode tells
 * which step is on, while the typed values, the errors and the loading state live in the
 * SceneLogin slice. The function advance dispatches the thunk of the current step and moves on
 * only if it answers truthy. After the password is changed, the OK button of the dialog leaves the
 * card; Voltar goes back one step at a time.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { keepKeyboardOnScreen } from '@/core/kit/keepKeyboardOnScreen'
import { TextField } from '@/core/kit/TextField'
import { dialogShow, hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { useAppDispatch, useAppState } from '@/core/store'
import { leaveRecovery, sendForgot, updatePassword } from './recoverPassword'

interface PasswordRecoveryProps {
  /** Why the user field is locked, while it is. */
  lockNote?: string
  /**
   * Called after leaveRecovery has been dispatched; the owner then takes this card away.
   */
  onLeave: () => void
}

/** First the user, to whom a code is sent; then the code and the new password. */
export function PasswordRecovery({ lockNote, onLeave }: PasswordRecoveryProps) {
  const dispatch = useAppDispatch()
  const form = useAppState(state => state.SceneLogin)
  // True while a dialog that has buttons lies over the card.
  const isCovered = useAppState(hasDialogWithButtons)
  const [hasCode, setHasCode] = useState(false)
  const loginField = useRef<KeyboardField>(null)
  const tokenField = useRef<KeyboardField>(null)
  const passwordField = useRef<KeyboardField>(null)
  const change = (data: Partial<typeof form>) => dispatch(SceneLogin.updateReducer(data))

  useEffect(() => {
    // Leaves the focus alone under a dialog, whose hotkeys and buttons need the keyboard. When the
    // dialog closes the effect runs again and puts the cursor in the first field of the current
    // step.
    if (!isCovered) (hasCode ? tokenField : loginField).current?.focus()
  }, [hasCode, isCovered])

  // Dispatches before telling the owner, because onLeave unmounts this component.
  const leave = () => {
    dispatch(leaveRecovery())
    onLeave()
  }
  const advance = async () => {
    // A falsy answer keeps the step and everything typed in it.
    if (!(await dispatch(hasCode ? updatePassword() : sendForgot()))) return
    if (hasCode) {
      // The const assertion keeps 'success', 'check' and 'enter' as literal types; in an object
      // built outside the call they would widen to string.
      const ok = { text: 'OK', color: 'success', icon: 'check', hotkey: 'enter', onClick: leave } as const
      dispatch(dialogShow({ title: 'Alteração de senha', text: 'Sua senha foi alterada com sucesso!', buttons: [ok] }))
    } else {
      // Set once the code was requested successfully, so the token and password fields don't
      // appear for a request that failed.
      setHasCode(true)
      dispatch(dialogShow({ title: 'E-mail enviado', text: 'Enviamos um token para o seu e-mail cadastrado.' }))
    }
  }
  // Builds a key handler around an action. Enter in the token field merely moves to the new
  // password; in the user and password fields it advances.
  const onEnter = (act: () => unknown) => (event: KeyboardEvent) => {
    if (event.key === 'Enter') void act()
  }

  // Spaces around a pasted token are trimmed on entry. In the second step Voltar returns to the
  // user field and leaves the slice untouched; in the first it leaves recovery.
  return (
    <section className="card">
      <h1>Recuperar senha</h1>
      <TextField
        label="Usuário de acesso"
        value={form.login}
        secret={form.login.includes(':')}
        disabled={form.cashierIsOpen}
        error={form.loginError}
        note={lockNote}
        inputRef={loginField}
        onChange={login => change({ login, loginError: '' })}
        onKeyDown={onEnter(advance)}
      />
      {hasCode && (
        <>
          <TextField
            label="Token"
            inputMode="numeric"
            value={form.token}
            error={form.tokenError}
            inputRef={tokenField}
            onChange={token => change({ token: token.trim(), tokenError: '' })}
            onKeyDown={onEnter(() => passwordField.current?.focus())}
          />
          <TextField
            label="Nova senha"
            secret
            value={form.newPassword}
            error={form.newPasswordError}
            inputRef={passwordField}
            onChange={newPassword => change({ newPassword, newPasswordError: '' })}
            onKeyDown={onEnter(advance)}
          />
        </>
      )}
      <Button size="lg" text="Avançar" loading={form.buttonLoading} onClick={advance} />
      <button
        type="button"
        className="btn-link"
        onMouseDown={keepKeyboardOnScreen}
        onClick={hasCode ? () => setHasCode(false) : leave}
      >
        Voltar
      </button>
    </section>
  )
}
