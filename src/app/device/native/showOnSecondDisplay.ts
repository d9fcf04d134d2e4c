import { isAndroid } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { getNativePlugin } from './getNativePlugin'
import { tryDevice } from './tryDevice'

const LETTER_SIZES = { sm: 40, md: 60, lg: 80 }

/** Writes on the customer's display of a Gertec GS300, the only terminal that has one. Nobody waits for it. */
export function showOnSecondDisplay(text: string, alignment = 'left', size: keyof typeof LETTER_SIZES = 'sm'): void {
  if (!isAndroid() || getLocalSettings().printer?.address !== 'gs300') return
  const margin = text.includes('\n') ? '\n' : '\n\n'
  void tryDevice('escrever no visor do cliente', () =>
    getNativePlugin('GertecGS300').writeTextOnSubDisplay(margin + text, alignment, LETTER_SIZES[size]),
  )
}
