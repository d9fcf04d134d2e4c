import { plainText } from '@/core/kit/plainText'
import { hasShell, sendToShell } from '@/core/shell'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { removeAccents } from '@/helper/Function/text'

/** Writes on the display built into the keyboard, where there is one, what is read of a markup. Never fails. */
export function writeKeyboardDisplay(markup: string): void {
  try {
    if (!hasShell() || getLocalSettings().general?.keyboardModel !== 'smak') return
    sendToShell('keyboard_screen_write', { text: removeAccents(plainText(markup)) })
  } catch (error) {
    console.error('Erro ao escrever na tela do teclado:', error)
  }
}
