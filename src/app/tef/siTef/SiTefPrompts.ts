import { type DialogRequest, dialogRemove, dialogShow } from '@/core/slices/dialogQueue'
import type { AppDispatch, AppState } from '@/core/store'
import { type OpenEntry, updateValueGetterReducer, valueGetterShow, watchEntry } from '@/core/valueGetter/valueGetter'
import { setLoading } from '@/core/veil/setLoading'
import { escapeHtml } from '@/helper/Function/text'
import { TefError } from '@/tef/TefCardResult'

export type MenuOption = { key: string; text: string }

/** How the library speaks to the operator. */
export interface SiTefPrompts {
  /** "0" for yes, "1" for no. */
  collectConfirmationFunction(text: string, onlyConfirm: boolean): Promise<string>
  collectOptionFunction(title: string, options: MenuOption[]): Promise<string>
  collectTextFunction(title: string, password: boolean): Promise<string>
  collectMoneyFunction(title: string): Promise<string>
  messageFunction(text: string): void
  /** Closes the open prompt, which then answers an empty text. */
  cancelCollectionFunction(): void
  /** The function has ended: its last message leaves the screen. */
  end(): void
}

type Opener = (answer: (text: string) => void, cancel: () => void) => OpenEntry

const WATCH_MS = 200
const TWENTY_DIGITS = '0'.repeat(20)

/** Questions are dialogs and the value entry; messages stand on the veil, which makes way for each question. */
export function createScreenPrompts(dispatch: AppDispatch): SiTefPrompts {
  const getState = dispatch((_dispatch, read): (() => AppState) => read)
  let lastMessage: string | null = null
  let abandon: (() => void) | null = null

  function collect(open: Opener): Promise<string> {
    dispatch(setLoading(false))
    return new Promise((resolve, reject) => {
      const settle = (finish: () => void) => {
        clearInterval(watch)
        abandon = null
        // What was typed may be a password: it stays in no state that a report could carry.
        if (!getState().HelperValueGetter.visible) dispatch(updateValueGetterReducer({ value: '' }))
        if (lastMessage !== null) dispatch(setLoading(true, lastMessage))
        finish()
      }
      const answer = (text: string) => settle(() => resolve(text))
      const cancel = () => settle(() => reject(new TefError('Cancelado pelo operador.')))
      const prompt = open(answer, cancel)
      // Others close dialogs too. A prompt that vanished would keep the TEF busy until a restart.
      const watch = setInterval(() => prompt.isOpen() || cancel(), WATCH_MS)
      abandon = () => {
        prompt.close()
        answer('')
      }
    })
  }

  function openDialog(request: DialogRequest): OpenEntry {
    const dialogId = crypto.randomUUID()
    dispatch(dialogShow({ ...request, dialogId }))
    const isOpen = () => getState().HelperDialog.dialogs.some(dialog => dialog.dialogId === dialogId)
    return { isOpen, close: () => dispatch(dialogRemove(dialogId)) }
  }

  return {
    collectConfirmationFunction: (text, onlyConfirm) =>
      collect(answer => {
        const yes = {
          text: onlyConfirm ? 'Confirmar' : 'Sim',
          color: 'success',
          hotkey: 'enter',
          onClick: () => answer('0'),
        } as const
        const no = { text: 'Não', color: 'danger', hotkey: 'escape', onClick: () => answer('1') } as const
        return openDialog({ title: 'Confirmação', text: escapeHtml(text), buttons: onlyConfirm ? [yes] : [yes, no] })
      }),
    collectOptionFunction: (title, options) =>
      collect(answer =>
        openDialog({
          title,
          text: 'Escolha uma opção:',
          buttons: options.map(({ key, text }) => ({
            text: `${key} - ${text}`,
            hotkey: key,
            onClick: () => answer(key),
          })),
        }),
      ),
    collectTextFunction: (title, password) =>
      collect((onConfirm, onCancel) => {
        const request = { title, mask: TWENTY_DIGITS, password, autoClose: true }
        dispatch(valueGetterShow({ ...request, onConfirm, onCancel }))
        return dispatch(watchEntry())
      }),
    collectMoneyFunction: title =>
      collect((answer, onCancel) => {
        const onConfirm = (_value: number, shown: string) => answer(shown)
        const request = { title, money: true, decimal: 2, autoClose: true }
        dispatch(valueGetterShow({ ...request, onConfirm, onCancel }))
        return dispatch(watchEntry())
      }),
    messageFunction(text) {
      lastMessage = text
      dispatch(setLoading(true, text))
    },
    cancelCollectionFunction: () => abandon?.(),
    end() {
      if (lastMessage !== null) dispatch(setLoading(false))
      lastMessage = null
    },
  }
}

/** For a reading on the PinPad, which leaves the screen to the sale. */
export function createSilentPrompts(unexpected: string): SiTefPrompts {
  const refuse = () => Promise.reject(new TefError(unexpected))
  const ignore = () => {}
  return {
    collectConfirmationFunction: refuse,
    collectOptionFunction: refuse,
    collectTextFunction: refuse,
    collectMoneyFunction: refuse,
    messageFunction: ignore,
    cancelCollectionFunction: ignore,
    end: ignore,
  }
}
