/*
 * Lets an operator log in on a registered terminal or recover a password. LoginScene runs
 * initializeLogin and shows the card once SceneLogin.initialized is true; a failure shows a card
 * that offers another attempt. LoginCard swaps LoginForm for PasswordRecovery, and both work on
 * the SceneLogin slice, so the user name carries over. LoginForm feeds keys and changes to one
 * scan detector per field, whose findings go to singIn along with the request to enter. A refresh
 * from the portal runs beside all this and holds nothing up.
 */
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { CREDENTIAL_SCAN_INTER_KEY_MS, createScanDetector, isCredentialScanned } from '@/core/keyboard/scanDetector'
import { Button } from '@/core/kit/Button'
import { CheckField } from '@/core/kit/CheckField'
import { keepKeyboardOnScreen } from '@/core/kit/keepKeyboardOnScreen'
import { Particles } from '@/core/kit/Particles'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/scene/Scene'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { findUserByBadgeCode } from '@/helper/Function/findUsers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { synchronizeUser } from '@/sync/download/synchronizeUser'
import { synchronizeAll } from '@/sync/synchronizeAll'
import { BrandLogo, BrandMark } from './BrandLogo'
import { initializeLogin } from './initializeLogin'
import { PasswordRecovery } from './PasswordRecovery'
import { singIn } from './singIn'
import { TerminalIdentity } from './TerminalIdentity'
import './login.css'

/** The store's users as they are now, and whatever else changed since the last synchronization. */
function refreshFromPortal(): AppThunk<Promise<unknown>> {
  // The two synchronizations run side by side. The first failure rejects the whole, though the
  // other one still runs on.
  return (dispatch, getState) => {
    // With automatic synchronization off or not set, the second entry below is plain false, which
    // Promise.all accepts as already settled.
    const isAutomatic = getState().HelperSettings.synchronization.active === true
    return Promise.all([dispatch(synchronizeUser(true)), isAutomatic && dispatch(synchronizeAll(false))])
  }
}

/** Where an operator enters the terminal. */
export function LoginScene() {
  const dispatch = useAppDispatch()
  const isRegistered = useAppState(state => state.HelperSettings.system.initialized === true)
  const isReady = useAppState(state => state.SceneLogin.initialized)
  // Empty means no failure; any other text brings up the failure card.
  const [failure, setFailure] = useState('')
  // Its value is not used for anything but change: raising it runs the layout effect below once
  // more.
  const [attempt, setAttempt] = useState(0)

  // Begins before the form is first painted, and not behind that.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt prepares the form again
  useLayoutEffect(() => {
    // On an unregistered terminal nothing is prepared and no failure is set.
    if (!isRegistered) return
    setFailure('')
    // Rejections end here as text on the screen, so the operator can retry without restarting the
    // terminal.
    dispatch(initializeLogin()).catch((error: Error) => setFailure(error.message))
  }, [dispatch, isRegistered, attempt])

  // Takes the form away: the next operator must not see what this one typed.
  useEffect(
    () => () => {
      // Sits in the cleanup function, so it runs when the scene is left and not when it opens. The
      // next visit then finds isReady false and shows no card until the form is prepared again.
      dispatch(SceneLogin.updateReducer({ initialized: false }))
    },
    [dispatch],
  )

  // Kept apart from the preparation above and without the attempt counter as a dependency, so
  // pressing retry does not repeat the synchronization. A failure is reported and not shown, since
  // it does not stop the form from being used.
  useEffect(() => {
    if (!isRegistered) return
    dispatch(refreshFromPortal()).catch(error => reportCaughtError('medium', 'terminal-login', error.message, error))
  }, [dispatch, isRegistered])

  return (
    <Scene className="EntryScene" showCloseButton showUpdateButton>
      <Particles className="LoginScene">
        <BrandLogo />
        {isReady && <LoginCard />}
        {failure && (
          <div className="card">
            <h1>Houve uma falha</h1>
            <p>{failure}</p>
            <Button icon="undo" text="Tentar novamente" onClick={() => setAttempt(attempt + 1)} />
          </div>
        )}
        <BrandMark />
      </Particles>
    </Scene>
  )
}

/**
 * The two cards are never mounted together. Coming back from recovery mounts LoginForm anew, with
 * fresh detectors and a fresh choice of the first field.
 */
function LoginCard() {
  const dispatch = useAppDispatch()
  const [isRecovering, setRecovering] = useState(false)
  const lockNote = useAppState(({ SceneLogin: form }) => (form.cashierIsOpen ? describeOpenCashier(form) : undefined))
  // Drops the password and the login error but leaves the user name, which recovery then starts
  // with.
  const recover = () => {
    dispatch(SceneLogin.updateReducer({ loginError: '', password: '' }))
    setRecovering(true)
  }
  if (isRecovering) return <PasswordRecovery lockNote={lockNote} onLeave={() => setRecovering(false)} />
  return <LoginForm onForgot={recover} />
}

function LoginForm({ onForgot }: { onForgot: () => void }) {
  const dispatch = useAppDispatch()
  const form = useAppState(state => state.SceneLogin)
  const badgeRequired = useAppState(state => state.HelperSettings.general.requireBadgeScanOnLogin === true)
  const loginField = useRef<KeyboardField>(null)
  const passwordField = useRef<KeyboardField>(null)
  // Made in a state initializer so that one pair lives as long as the form. Built in the render
  // body, they would be replaced after each keystroke and lose what they had recorded. Each field
  // has its own, so keys in one don't disturb the other.
  const [detectors] = useState(() => ({
    login: createScanDetector({ interKeyMs: CREDENTIAL_SCAN_INTER_KEY_MS }),
    password: createScanDetector({ interKeyMs: CREDENTIAL_SCAN_INTER_KEY_MS }),
  }))
  const change = (data: Partial<typeof form>) => dispatch(SceneLogin.updateReducer(data))

  // The form is mounted anew for each login: the first empty field waits for the typing.
  const [startsAtPassword] = useState(form.login !== '' && (form.rememberLogin || form.cashierIsOpen))
  // The choice is fixed at mount; otherwise typing a name could move the cursor away mid-word. A
  // remembered name, or one held by an open cashier, starts at the password; a name left over
  // without either starts at the user field, selected.
  useEffect(() => {
    const field = startsAtPassword ? passwordField : loginField
    field.current?.focus()
    // Another operator types over the name that stands there.
    field.current?.select()
  }, [startsAtPassword])
  // After a refusal the cursor goes to the field that is missing or wrong, also when the button was pressed.
  const refusedField = form.loginError ? loginField : form.passwordError ? passwordField : null
  // Fires when the refused field changes. Typing clears the error and brings this back to null, so
  // the same refusal a second time moves the cursor again. With both errors present the user field
  // wins.
  useEffect(() => {
    refusedField?.current?.focus()
  }, [refusedField])

  // Both the Entrar button and the Enter key come through here, so the scan check can't be skipped
  // by either road.
  const enter = () =>
    dispatch(singIn(true, isCredentialScanned(form.login, form.password, detectors.login, detectors.password)))

  // Enter moves on or submits, depending on what is filled. Without a user name the cursor goes to
  // the user field. With the name ana and no password, pressed in the user field, it goes to the
  // password and the name is tried as a badge code. Pressed in the password field, with a password
  // present, or with a name containing a colon, it submits.
  const handleEnter = async (event: KeyboardEvent, field: 'login' | 'password') => {
    // Comes before the test for Enter because the detector needs the whole run of keys, Enter
    // included.
    detectors[field].onKeyDown(event.nativeEvent)
    if (event.key !== 'Enter') return
    // Must stand before the first await: after one, the browser has already carried out its
    // default action.
    event.preventDefault()
    // The disabled button doesn't stop the keyboard, so a second Enter during a running login is
    // dropped here.
    if (form.buttonLoading) return
    if (!form.login) loginField.current?.focus()
    else if (field === 'password' || form.password || form.login.includes(':')) await enter()
    else {
      // The cursor moves at once: what is typed while the badge is looked up belongs to the password.
      passwordField.current?.focus()
      // A known badge code submits by itself, without a password being typed. If nobody has that
      // code, nothing more happens and the cursor waits in the password field.
      if (await findUserByBadgeCode(form.login)) await enter()
    }
  }

  // A user name with a colon is hidden like a password, the same mark that lets Enter submit it
  // alone. While the cashier is open the user field is locked and its note says why. "Manter
  // conectado" is not offered where a badge scan is required.
  return (
    <section className="card">
      <h1>Login de acesso</h1>
      <TextField
        label="Usuário de acesso"
        value={form.login}
        secret={form.login.includes(':')}
        disabled={form.cashierIsOpen}
        error={form.loginError}
        note={form.cashierIsOpen ? describeOpenCashier(form) : undefined}
        inputRef={loginField}
        onChange={login => {
          // The detector follows the field's value as well as its keys, and is later asked about
          // the very text that stands in the form.
          detectors.login.onChange(login)
          // Clears just its own error; a password error stays until the password is edited.
          change({ login, loginError: '' })
        }}
        onKeyDown={event => void handleEnter(event, 'login')}
      />
      <div>
        <TextField
          label={badgeRequired ? 'Senha de acesso (passe o crachá no leitor)' : 'Senha de acesso'}
          value={form.password}
          secret
          error={form.passwordError}
          inputRef={passwordField}
          onChange={password => {
            // Same path as the user field, with the detector that belongs to the password.
            detectors.password.onChange(password)
            change({ password, passwordError: '' })
          }}
          onKeyDown={event => void handleEnter(event, 'password')}
        />
        <button type="button" className="btn-link" onMouseDown={keepKeyboardOnScreen} onClick={onForgot}>
          Esqueci minha senha
        </button>
      </div>
      <Button size="lg" disabled={form.buttonLoading} loading={form.buttonLoading} onClick={enter}>
        {form.buttonLoading ? 'Aguarde...' : 'Entrar'}
      </Button>
      <div className="checks">
        <CheckField
          label="Lembrar usuário"
          checked={form.rememberLogin}
          onChange={rememberLogin => change({ rememberLogin })}
        />
        {!badgeRequired && (
          <CheckField
            label="Manter conectado"
            checked={form.keepConnected}
            onChange={keepConnected => change({ keepConnected })}
          />
        )}
      </div>
      <footer>
        <TerminalIdentity />
      </footer>
    </section>
  )
}

/**
 * Asks for just the two fields it reads, so callers can hand over the whole slice.
 */
function describeOpenCashier({
  cashierOpenedBy,
  cashierOpenedAt,
}: Pick<(typeof SceneLogin)['initialState'], 'cashierOpenedBy' | 'cashierOpenedAt'>): string {
  // Each part brings its own leading space and vanishes entirely when unknown. Ana and 08:00 give
  // "Caixa aberto por Ana desde 08:00."; with neither it reads "Caixa aberto."
  const opener = cashierOpenedBy ? ` por ${cashierOpenedBy}` : ''
  const since = cashierOpenedAt ? ` desde ${cashierOpenedAt}` : ''
  return `Caixa aberto${opener}${since}. Feche o caixa para trocar de operador.`
}
