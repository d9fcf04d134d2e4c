import type { AppDispatch, AppState } from '@/core/store'
import { cleanPrinterText } from './cleanPrinterText'
import { printContent } from './printContent'

/** Prints the slip of a TEF client: a text from outside, whose commands could open the drawer. */
export async function printCardSlip(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  slip: string | null | undefined,
): Promise<void> {
  const text = (slip ?? '')
    .split(/\r\n?|\n/)
    .map(cleanPrinterText)
    .join('\n')
  if (text.trim()) await printContent(state, dispatch, text)
}
