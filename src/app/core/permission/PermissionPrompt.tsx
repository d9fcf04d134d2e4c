import { type KeyboardEvent, useEffect, useRef } from 'react'
import { getKeyNote, markKeyUsed } from '@/core/keyboard/keyRoad'
import {
  CREDENTIAL_SCAN_INTER_KEY_MS,
  createScanDetector,
  getKeyEventTime,
  isCredentialScanned,
  SCAN_ENTER_MAX_GAP_MS,
} from '@/core/keyboard/scanDetector'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { isEditableElement } from '@/core/kit/isEditableElement'
import { Modal } from '@/core/kit/Modal'
import { Text } from '@/core/kit/Text'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { useAppDispatch, useAppState } from '@/core/store'
import { findUserByBadgeCode, findUsersByLogin } from '@/helper/Function/findUsers'
import { cancelAskPermission, updateAskPermissionReducer } from './askPermission'
import { validateAskPermission } from './validateAskPermission'

const FOCUS_AGAIN_MS = 500

interface PermissionPromptProps {
  /** Tells of a product that was scanned over the question. The code may be a badge that nobody here knows yet. */
  onStrayScan: () => void
}

/** Asks somebody who may to let the operator go on: by login and password, or by a badge. */
export function PermissionPrompt(props: PermissionPromptProps) {
  const isVisible = useAppState(state => state.HelperAskPermission.visible)
  return isVisible ? <OpenPrompt {...props} /> : null
}

function OpenPrompt({ onStrayScan }: PermissionPromptProps) {
  const dispatch = useAppDispatch()
  const { login, password, error, extraText, success } = useAppState(state => state.HelperAskPermission)
  const loginField = useRef<KeyboardField>(null)
  const passwordField = useRef<KeyboardField>(null)
  const detectors = useRef({ login: newDetector(), password: newDetector() })

  // A new request, also one that replaces the request being shown, starts afresh.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `success` belongs to one request only
  useEffect(() => {
    detectors.current = { login: newDetector(), password: newDetector() }
    loginField.current?.focus()
    // The second touch of a finger that touches everything twice takes it away.
    const timer = window.setTimeout(() => {
      if (!isEditableElement(document.activeElement)) loginField.current?.focus()
    }, FOCUS_AGAIN_MS)
    return () => window.clearTimeout(timer)
  }, [success])

  // Wherever the focus is, and before a field has it.
  useKeys('permission', event => {
    if (event.key !== 'Escape') return false
    dispatch(cancelAskPermission())
    return true
  })

  // After a refusal the typing goes to the field that has to be filled in again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refusal empties fields; what is typed then moves nothing
  useEffect(() => {
    if (error) (login ? passwordField : loginField).current?.focus()
  }, [error])

  const isScanned = () => isCredentialScanned(login, password, detectors.current.login, detectors.current.password)
  const submit = () => dispatch(validateAskPermission(isScanned()))

  // A badge needs no Enter: once the burst is over the prompt sends itself. A newer change starts the wait again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: armed by every change of the fields
  useEffect(() => {
    const isJoined = !password && /:./.test(login)
    const isComplete = isJoined || (login !== '' && password !== '')
    const isBadge = login !== '' && !password && !login.includes(':')
    if (!(isComplete || isBadge) || !isScanned()) return
    let isNewest = true
    const timer = window.setTimeout(async () => {
      if (isBadge && !(await findUserByBadgeCode(login))) return
      if (isNewest) submit()
    }, SCAN_ENTER_MAX_GAP_MS)
    return () => {
      isNewest = false
      window.clearTimeout(timer)
    }
  }, [login, password])

  const takeKey = (name: 'login' | 'password') => async (event: KeyboardEvent<KeyboardField>) => {
    detectors.current[name].onKeyDown(event.nativeEvent, getKeyEventTime(event.nativeEvent))
    if (event.key !== 'Enter') return
    markKeyUsed(event)
    if (!login) {
      loginField.current?.focus()
      return
    }
    if (password || login.includes(':')) {
      submit()
      return
    }
    // At once, so that a password typed while the badge is looked up never shows in the login field.
    passwordField.current?.focus()
    if (name !== 'login') return
    const note = getKeyNote(event.nativeEvent)
    if (await findUserByBadgeCode(login)) submit()
    else if (note?.scannedProduct && (await findUsersByLogin(login)).length === 0) {
      // Whoever goes on scanning has not seen the question.
      dispatch(updateAskPermissionReducer({ login: '' }))
      loginField.current?.focus()
      onStrayScan()
    }
  }
  const change = (name: 'login' | 'password') => (text: string) => {
    detectors.current[name].onChange(text)
    dispatch(updateAskPermissionReducer({ [name]: text }))
  }

  return (
    <Modal
      show
      ownsKeyboard={false}
      title="Permissão"
      className="PermissionPrompt"
      footer={
        <>
          <Button text="Confirmar" color="success" icon="check" onClick={submit} />
          <Button text="Cancelar" color="danger" icon="undo" onClick={() => dispatch(cancelAskPermission())} />
          <p className="invalid-feedback" role="alert">
            {error}
          </p>
        </>
      }
    >
      {extraText && <Text as="p">{extraText}</Text>}
      <div className="fields">
        <TextField
          label="Informe o usuário"
          // Whoever stands ready types, or scans his badge, at once.
          autoFocus
          value={login}
          secret={login.includes(':')}
          inputRef={loginField}
          onChange={change('login')}
          onKeyDown={takeKey('login')}
        />
        <TextField
          label="Informe a senha"
          value={password}
          secret
          inputRef={passwordField}
          onChange={change('password')}
          onKeyDown={takeKey('password')}
        />
      </div>
    </Modal>
  )
}

const newDetector = () => createScanDetector({ interKeyMs: CREDENTIAL_SCAN_INTER_KEY_MS, minLength: 3 })
