import { lazy, Suspense, type SyntheticEvent, useEffect, useLayoutEffect } from 'react'
import { createPortal } from 'react-dom'
import { useAppDispatch, useAppState } from '@/core/store'
import { hideVirtualKeyboard, updateKeyboardReducer } from './virtualKeyboard'

const KeyboardKeys = lazy(() => import('./KeyboardKeys'))

/** Here a press may still belong to what is being typed: a dialog that refuses an answer waits for another. */
const TYPING_GOES_ON = '.OnScreenKeyboard, .field, .modal'

/** A keyboard at the foot of the window that types into the field which asked for it. */
export function OnScreenKeyboard() {
  const dispatch = useAppDispatch()
  const { visible, inputElement, onInputChange } = useAppState(state => state.HelperKeyboard)

  useLayoutEffect(() => {
    if (!visible || !inputElement) return
    // Scenes and dialogs leave room for the keyboard (overlays.css); the field moves out from under it.
    document.documentElement.classList.add('with-keyboard')
    inputElement.scrollIntoView({ block: 'nearest' })
    return () => document.documentElement.classList.remove('with-keyboard')
  }, [visible, inputElement])

  useEffect(() => {
    if (!visible || !inputElement) return
    const openedAt = performance.now()
    const closeAfterPress = (press: Event) => {
      const isFinished = press.type === 'click' || press.defaultPrevented // else its click is still to come
      const goesOn = press.target instanceof Element && press.target.closest(TYPING_GOES_ON)
      if (isFinished && !goesOn && press.timeStamp > openedAt) dispatch(hideVirtualKeyboard())
    }
    // Whoever presses something else is done with the field. Closed any earlier, it would move that from under the finger.
    window.addEventListener('click', closeAfterPress)
    window.addEventListener('touchend', closeAfterPress)
    return () => {
      window.removeEventListener('click', closeAfterPress)
      window.removeEventListener('touchend', closeAfterPress)
    }
  }, [dispatch, visible, inputElement])

  if (!visible || !inputElement) return null

  // The browser edits the field as for a real key: at its cursor, within its length, heard by whatever listens to it.
  const edit = (command: 'insertText' | 'delete', text?: string) => {
    document.execCommand(command, false, text)
    onInputChange?.({ target: inputElement })
  }
  const pressEnter = () => {
    const key = { key: 'Enter', code: 'Enter', keyCode: 13, bubbles: true, cancelable: true }
    for (const type of ['keydown', 'keyup']) inputElement.dispatchEvent(new KeyboardEvent(type, key))
  }
  // "Enter" and "Fechar" may take the keyboard away: any earlier, the click of the same touch would fall on what stands
  // behind. A finger acts without its click, which the browser leaves out while another one is down.
  const release = (event: SyntheticEvent) => {
    const key = event.target instanceof Element && event.target.closest<HTMLElement>('[data-skbtn]')?.dataset.skbtn
    if (key !== '{enter}' && key !== '{close}') return
    event.preventDefault()
    if (key === '{enter}') pressEnter()
    else dispatch(hideVirtualKeyboard())
  }
  return createPortal(
    // The focus stays in the field, or every key would close the keyboard.
    // biome-ignore lint/a11y: no key of a real keyboard gets here
    <div
      className="OnScreenKeyboard"
      onMouseDown={event => event.preventDefault()}
      onTouchEnd={release}
      onClick={release}
    >
      <Suspense fallback={null}>
        <KeyboardKeys
          onReady={keyboard => dispatch(updateKeyboardReducer({ keyboard }))}
          onType={text => edit('insertText', text)}
          onDelete={() => edit('delete')}
        />
      </Suspense>
    </div>,
    document.body,
  )
}
