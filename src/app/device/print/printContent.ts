import type { AppDispatch, AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeLocalFile } from '@/helper/Function/localFiles'
import { reportError } from '@/helper/Function/report/reportError'
import type { HelperSettings } from '@/type/HelperSettings'
import { concatPrintContent, DOTS_PER_LINE, PrintBuilder, type PrintContent } from './PrintBuilder'
import { sendToPrinter } from './sendToPrinter'
import { showScreenPrint } from './showScreenPrint'

type PrinterSettings = HelperSettings['printer']

/** The most dots that one cut command feeds. */
const CUT_FEED_LIMIT = 255

const margin = (value: unknown) => Math.max(0, Number(value) || 0)

/** Feeds past the knife, cuts, and feeds the next paper forward, in the language of the printout. */
export function buildCutCommand(printer: PrinterSettings, builder = new PrintBuilder({ printer })): string {
  const before = Math.round(margin(printer.maginBeforeCut) * DOTS_PER_LINE)
  const cutFeed = Math.min(CUT_FEED_LIMIT, before)
  return [
    builder.feed((before - cutFeed) / DOTS_PER_LINE),
    builder.cut(cutFeed),
    builder.feed(margin(printer.maginAfterCut)),
  ].join('')
}

/** The end of every printout: commands, whatever the dialect. */
function buildClosing(printer: PrinterSettings): string {
  const builder = new PrintBuilder({ printer })
  return builder.withCommands(() =>
    printer.guillotine
      ? `\n${buildCutCommand(printer, builder)}`
      : builder.feed(margin(printer.maginBeforeCut) + margin(printer.maginAfterCut)),
  )
}

/**
 * The one road from a finished printout to paper or screen. Answers true when the printer took it; throws when it
 * failed. A pure content (the drawer's pulse) gets neither margin nor cut.
 */
export async function printContent(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  content: PrintContent,
  address: string | null = null,
  keepPure = false,
): Promise<true | undefined> {
  const { printer } = state.HelperSettings
  const text = concatPrintContent(content)
  if (!printer.active || !text) return undefined
  if (printer.model === 'screen') {
    dispatch(showScreenPrint(text))
    return undefined
  }
  const closed = keepPure || printer.model === 'inkjet' ? text : text + buildClosing(printer)
  void keepCopy(closed)
  try {
    await sendToPrinter(closed, printer, address)
    return true
  } catch (error) {
    reportError('low', 'terminal-printer', getErrorMessage(error))
    throw error
  }
}

/** Support looks at the last printout; a copy that can't be written stops nothing. */
async function keepCopy(content: string): Promise<void> {
  try {
    await writeLocalFile('printContent.txt', content)
  } catch (error) {
    console.error('Erro ao gravar temporário da impressão.', error)
  }
}
