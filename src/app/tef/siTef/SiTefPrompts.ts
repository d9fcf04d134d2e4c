import { dialogHide, dialogShow } from '@/core/slices/dialogQueue'
import type { AppDispatch, AppThunk } from '@/core/store'
import { updateValueGetterReducer, valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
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

type Opener = (answer: (text: string) => void, cancel: () => void) => AppThunk

const TWENTY_DIGITS = '0'.repeat(20)

/** Questions are dialogs and the value entry; messages stand on the veil, which makes way for each question. */
export function createScreenPrompts(dispatch: AppDispatch): SiTefPrompts {
  let lastMessage: string | null = null
  let abandon: (() => void) | null = null

  async function collect(open: Opener): Promise<string> {
    dispatch(setLoading(false))
    try {
      return await new Promise((resolve, reject) => {
        abandon = () => resolve('')
        dispatch(open(resolve, () => reject(new TefError('Cancelado pelo operador.'))))
      })
    } finally {
      abandon = null
      // What was typed may be a password: it stays in no state that a report could carry.
      dispatch(updateValueGetterReducer({ value: '' }))
      if (lastMessage !== null) dispatch(setLoading(true, lastMessage))
    }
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
        return dialogShow({ title: 'Confirmação', text: escapeHtml(text), buttons: onlyConfirm ? [yes] : [yes, no] })
      }),
    collectOptionFunction: (title, options) =>
      collect(answer =>
        dialogShow({
          title,
          buttons: options.map(({ key, text }) => ({
            text: `${key} - ${text}`,
            hotkey: key,
            onClick: () => answer(key),
          })),
        }),
      ),
    collectTextFunction: (title, password) =>
      collect((onConfirm, onCancel) =>
        valueGetterShow({ title, mask: TWENTY_DIGITS, password, autoClose: true, onConfirm, onCancel }),
      ),
    collectMoneyFunction: title =>
      collect((answer, onCancel) => {
        const onConfirm = (_value: number, shown: string) => answer(shown)
        return valueGetterShow({ title, money: true, decimal: 2, autoClose: true, onConfirm, onCancel })
      }),
    messageFunction(text) {
      lastMessage = text
      dispatch(setLoading(true, text))
    },
    cancelCollectionFunction() {
      if (!abandon) return
      dispatch(dialogHide())
      dispatch(valueGetterHide())
      abandon()
    },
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
