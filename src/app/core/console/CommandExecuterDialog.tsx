/*
 * Shows a dialog where a command is typed, run and answered. Its state lives in the
 * HelperCommandExecuter slice: typing updates `command`, the button dispatches executeCommand,
 * which reads it from there and stores `result`, and the read-only field shows that.
 */
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { TextField } from '@/core/kit/TextField'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import { useAppDispatch, useAppState } from '@/core/store'
import { executeCommand } from './executeCommand'
import './console.css'

/** The diagnostic console of the support staff; `openCommandExecuter` opens it. */
export function CommandExecuterDialog() {
  const dispatch = useAppDispatch()
  const { show, command, result } = useAppState(state => state.HelperCommandExecuter)
  // Only hides the dialog; the command and its result stay in the slice, and a run still under way
  // can store its result.
  const close = () => dispatch(HelperCommandExecuter.updateReducer({ show: false }))
  return (
    <Modal
      show={show}
      title="Executor de comandos"
      className="CommandExecuterDialog"
      footer={
        <>
          <Button icon="undo" text="Voltar" onClick={close} />
          <Button
            color="success"
            icon="bolt-lightning"
            text="Executar comando"
            onClick={() => dispatch(executeCommand())}
          />
        </>
      }
    >
      <TextField
        label="Comando"
        rows={5}
        autoFocus
        value={command}
        onChange={text => dispatch(HelperCommandExecuter.updateReducer({ command: text }))}
      />
      <TextField label="Resultado" rows={10} readOnly value={result} />
    </Modal>
  )
}
