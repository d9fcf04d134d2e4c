import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { getErrorMessage } from '@/helper/Function/errors'
import { ExpectedRequestFailure, invalidInput, type RequestResult, readInput } from './remoteRequest'

const PrintInput = v.object({
  printer: v.nullish(v.object({ address: v.nullish(v.string()) })),
  content: v.pipe(v.string(), v.nonEmpty()),
})

/** Prints what another terminal or the back office left for this one, once on each printer that it names. */
export function printRemotely(input: unknown): AppThunk<Promise<RequestResult>> {
  return async (dispatch, getState) => {
    const { printer, content } = readInput(PrintInput, input)
    const bytes = decodeBytes(content)
    if (!getState().HelperSettings.printer.active) {
      throw new ExpectedRequestFailure('A impressora deste terminal está desativada.')
    }
    const failures: string[] = []
    for (const address of listAddresses(printer?.address)) {
      await printContent(getState(), dispatch, bytes, address).catch(error => failures.push(getErrorMessage(error)))
    }
    if (failures.length > 0) throw new ExpectedRequestFailure(failures.join('\n'))
    return { output: {} }
  }
}

/** One character for each byte: these are commands in the printer's code page, not UTF-8. */
function decodeBytes(base64: string): string {
  try {
    return atob(base64)
  } catch {
    throw invalidInput('content')
  }
}

/** null stands for this terminal's own printer. */
function listAddresses(list: string | null | undefined): (string | null)[] {
  const entries = (list ?? '')
    .split(',')
    .map(entry => entry.trim())
    .filter(Boolean)
  return entries.length === 0 ? [null] : entries.map(entry => (entry === 'localhost' ? null : entry))
}
