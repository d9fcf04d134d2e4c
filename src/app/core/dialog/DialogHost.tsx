import { useEffect, useRef, useState } from 'react'
import { whenAlone } from '@/core/keyboard/keyRoad'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { scrollByKey } from '@/core/kit/scrollByKey'
import { Text } from '@/core/kit/Text'
import { dialogHide } from '@/core/slices/dialogQueue'
import type { DialogDescriptor } from '@/core/slices/HelperDialog'
import { useAppState, useAppStore } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { findButtonOfKey, findDefaultButton, findEscapeButton, getButtonKeyLabel, getDialogStep } from './dialogKeys'
import { runDialogAction } from './runDialogAction'

/** Shows the dialog at the front of the queue and answers it from the keyboard. */
export function DialogHost() {
  const store = useAppStore()
  const dialog = useAppState(state => state.HelperDialog.dialogs[0])
  const buttons = dialog?.buttons ?? []
  const defaultButton = dialog?.needsChoice ? -1 : findDefaultButton(buttons)
  const hasKeyOfEach = !dialog?.needsChoice && !dialog?.interrupts
  /** The arrows move it; every dialog starts at its default button, also one that comes back. */
  const [moved, setMoved] = useState({ dialog, button: defaultButton })
  const active = moved.dialog === dialog ? moved.button : defaultButton
  const setActive = (button: number) => setMoved({ dialog, button })

  const press = (index: number) => {
    const button = buttons[index]
    // A click or the countdown may have answered it in the meantime.
    const isInFront = dialog?.dialogId === store.getState().HelperDialog.dialogs[0]?.dialogId
    if (!button || button.disabled || !isInFront) return
    if (dialog?.hideOnButtonClick) store.dispatch(dialogHide())
    runDialogAction(button.onClick)
  }

  const text = useRef<HTMLDivElement>(null)
  useKeys('dialog', (event, note) => {
    if (event.key === 'Enter' || note.actions.includes('CONFIRM')) {
      press(active)
      return true
    }
    if (event.key === 'Escape' || note.actions.includes('CANCEL')) {
      press(findEscapeButton(buttons))
      return true
    }
    const step = getDialogStep(event.key, note.actions)
    if (step && buttons.length > 1) {
      setActive((active + step + buttons.length) % buttons.length)
      return true
    }
    const index = hasKeyOfEach ? findButtonOfKey(buttons, event.key) : -1
    if (index < 0) return scrollByKey(text.current?.parentElement, event.key)
    return whenAlone(event, note, () => press(index))
  })

  const secondsLeft = useCountdown(dialog, () => press(defaultButton))
  if (!dialog) return null
  return (
    <Modal
      // Each is drawn anew, over whatever opened since the one before it: it has the keys.
      key={dialog.dialogId}
      show
      className="QueuedDialog"
      ownsKeyboard={false}
      title={dialog.title}
      label="Aviso"
      footer={
        buttons.length > 0 &&
        buttons.map(({ hotkey: _hotkey, text, ...button }, index) => (
          <Button
            // biome-ignore lint/suspicious/noArrayIndexKey: a dialog's buttons keep their places
            key={`${dialog.dialogId} ${index}`}
            {...button}
            text={escapeHtml(index === defaultButton && secondsLeft > 0 ? `${text} (${secondsLeft})` : text)}
            hotkeyLabel={hasKeyOfEach ? getButtonKeyLabel(buttons, index) : ''}
            active={index === active}
            keepsFocusAway
            onFocus={() => setActive(index)}
            onClick={() => press(index)}
          />
        ))
      }
    >
      {dialog.text && (
        <div ref={text}>
          <Text as="div">{dialog.text.replace(/\r\n|\r|\n/g, '<br/>')}</Text>
        </div>
      )}
    </Modal>
  )
}

/** The seconds until the dialog at the front answers itself; 0 for one that waits for the operator. */
function useCountdown(dialog: DialogDescriptor | undefined, onEnd: () => void): number {
  const { dialogId, autoConfirmSeconds = 0 } = dialog ?? {}
  const [passed, setPassed] = useState({ dialogId, seconds: 0 })
  const end = useRef(onEnd)
  useEffect(() => {
    end.current = onEnd
  })
  useEffect(() => {
    if (!dialogId || !(autoConfirmSeconds > 0)) return
    let seconds = 0
    setPassed({ dialogId, seconds })
    const timer = window.setInterval(() => {
      seconds += 1
      setPassed({ dialogId, seconds })
      if (seconds < autoConfirmSeconds) return
      window.clearInterval(timer)
      end.current()
    }, 1000)
    return () => window.clearInterval(timer)
  }, [dialogId, autoConfirmSeconds])
  return Math.max(0, autoConfirmSeconds - (passed.dialogId === dialogId ? passed.seconds : 0))
}
