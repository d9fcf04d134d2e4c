/*
 * Puts a small button on guest screens that asks for a password and, once admitStaff accepts it,
 * opens the admin menu. Whether the dialog is open is kept in the sale's state, while the typed
 * password lives only in the dialog and is gone when that closes.
 */
import { type KeyboardEvent, useState } from 'react'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { Button } from '@/core/kit/Button'
import { Icon } from '@/core/kit/Icon'
import { Modal } from '@/core/kit/Modal'
import { TextField } from '@/core/kit/TextField'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { openAdminMenu } from '@/sale/screen/dialog/openAdminMenu'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { admitStaff } from './admitStaff'

/**
 * The value is used as a class name too, so a new corner needs its own style.
 */
type Corner = 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right'

/** The staff's door on a screen that guests use. */
export function SelfCheckoutAdminAccess({ position = 'top-left' }: { position?: Corner }) {
  const dispatch = useAppDispatch()
  // The flag is shared because getAbandonSeconds reads it: while the password is asked for, the
  // sale doesn't count as left behind.
  const isAsking = useAppState(state => state.SceneSale.askingAdminPassword)
  return (
    <>
      <button
        type="button"
        className={`SelfCheckoutAdminAccess ${position}`}
        aria-label="Acesso administrativo"
        onMouseDown={event => event.preventDefault()}
        onClick={() => dispatch(updateSaleReducer({ askingAdminPassword: true }))}
      >
        <Icon name="cogs" />
      </button>
      {isAsking && <PasswordDialog />}
    </>
  )
}

function PasswordDialog() {
  const dispatch = useAppDispatch()
  const close = () => dispatch(updateSaleReducer({ askingAdminPassword: false }))
  const [password, setPassword] = useState('')
  // Serves both the button and Enter. A refusal is shown as a message and the dialog stays open
  // for another try; after admission it closes before the menu opens.
  const confirm = async () => {
    // Empties the field at once, yet the check still gets what was typed: `password` is this
    // render's constant, which setPassword doesn't alter.
    setPassword('')
    const refusal = await admitStaff(password)
    if (refusal) return showFastMessage(refusal, 'danger')
    close()
    dispatch(openAdminMenu(false))
  }
  // Other keys pass untouched to the field. Confirming by Enter works only while the field has the
  // focus, since the button has no hotkey.
  const confirmAtEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    markKeyUsed(event)
    void confirm()
  }
  const footer = (
    <>
      <Button text="Cancelar" color="danger" icon="undo" hotkey="Escape" onClick={close} />
      <Button text="Confirmar" color="success" icon="check" keepsFocusAway onClick={confirm} />
    </>
  )
  return (
    <Modal show size="sm" title="Informe a senha" footer={footer}>
      <p>
        Usuário: <strong>{getLoggedUser()?.name}</strong>
      </p>
      <TextField
        secret
        size="lg"
        name="SelfCheckoutBackHomePassword"
        placeholder="Senha de acesso..."
        aria-label="Senha de acesso"
        // Any later, the on-screen keyboard would move the dialog from under a finger.
        autoFocus
        value={password}
        onChange={setPassword}
        onKeyDown={confirmAtEnter}
      />
    </Modal>
  )
}
