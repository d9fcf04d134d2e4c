import { getMessage } from '../file/log'
import { loadDll, type NativeLibrary } from './functions'

const DISPLAY = {
  Clear_Disp: { result: 'void', arguments: [] },
  Disp: { result: 'void', arguments: ['pointer'] },
  Cursor_Off: { result: 'void', arguments: [] },
} as const

let smak: NativeLibrary<typeof DISPLAY> | undefined

/** The display's library ends the process that calls it when the keyboard is not there: here it ends only this one. */
function getSmak(): NativeLibrary<typeof DISPLAY> {
  smak ??= loadDll('sk_access', DISPLAY, process.argv[2] ?? '')
  return smak
}

process.on('message', ({ text }: { text: string }) => {
  try {
    const display = getSmak()
    display.Clear_Disp()
    // The display takes one byte for each letter; a text passed as such would arrive in UTF-8.
    display.Disp(Buffer.from(`${text.replace(/[^\x20-\xff]/gu, ' ')}\0`, 'latin1'))
    display.Cursor_Off()
  } catch (error) {
    process.send?.({ ok: false, error: getMessage(error) })
  }
})
