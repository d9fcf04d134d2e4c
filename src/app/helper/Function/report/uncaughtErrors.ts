/*
 * Takes in failures that reached the window unhandled, leaves a trace of each in the native log
 * and reports it to the Portal. Both handlers first boil down what they got to a message and
 * perhaps a stack, log that, and only then call the shared reporter. The reporter resolves the
 * stack asynchronously and sends its report afterwards. So a failure of the reporting itself has
 * two exits: the handlers catch what is thrown at once, the promise chain what fails later.
 */
import { appHistory } from '@/core/history'
import { isDatabaseVersionError } from '@/helper/Database/databaseErrors'
import { serializeError } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { describeRequest } from './describeRequest'
import { formatStack, locateSource } from './formatStack'
import { reportError } from './reportError'
import { resolveStack } from './resolveStack'

/** Reports a failure that nobody handled, with the scene and the request it belongs to. */
export function reportUncaughtError(category: string, message: string, error: unknown, stack = ''): void {
  // For a real Error the formatted stack wins. The caller's text counts for everything else, such
  // as the serialized reason of a rejection that was no Error.
  const frames = (error instanceof Error && formatStack(error.stack)) || stack
  const { reason } = (error ?? {}) as { reason?: unknown }
  // Without an Error the handlers pass null, so the message alone must be enough to recognise the
  // case.
  const isOldProgram = [error, reason, { message }].some(isDatabaseVersionError)
  const request = describeRequest(error)
  const circumstances = [`Route: ${appHistory.location}`, request && `Request: ${request}`]
  resolveStack(frames)
    .then(places =>
      reportError(isOldProgram ? 'low' : 'high', category, message, {
        stacktrace: [...circumstances, places].filter(Boolean).join('\n\n'),
        ...locateSource(places),
      }),
    )
    // Unhandled, this failure would be reported in turn, without end.
    .catch(failure => console.error('Falha ao enviar erro global para o Portal', failure))
}

/** The window's handler of errors that nobody caught. */
export function onWindowError(event: Partial<ErrorEvent>): void {
  const message = event.message || 'erro sem mensagem'
  // Without an Error object the report has only the message, since file, line and column go to the
  // native log alone.
  const error = event.error instanceof Error ? event.error : null
  const place = `file=${event.filename ?? ''} | line=${event.lineno ?? ''} | col=${event.colno ?? ''}`
  writeNativeLog(`[WINDOW_ERROR] ${message} | ${place}`, 'ERROR')
  if (error?.stack) writeNativeLog(`[WINDOW_ERROR_STACK] ${error.stack}`, 'ERROR')
  try {
    reportUncaughtError('window-error', message, error, error?.stack)
  } catch (failure) {
    console.error('Falha ao enviar erro global para o Portal', failure)
  }
}

/** The window's handler of asynchronous work whose failure nobody handled. */
export function onUnhandledRejection({ reason }: { reason?: unknown }): void {
  const { message, stack } = describeReason(reason)
  console.error('Unhandled Rejection:', message, stack)
  writeNativeLog(`[UNHANDLED_REJECTION] ${message}`, 'ERROR')
  if (stack) writeNativeLog(`[UNHANDLED_REJECTION_STACK] ${stack}`, 'ERROR')
  try {
    reportUncaughtError('unhandled-rejection', message, reason instanceof Error ? reason : null, stack)
  } catch (failure) {
    console.error('Falha ao enviar rejeicao nao tratada para o Portal', failure)
  }
}

/** Anything can be thrown, an object that can't be read included. */
function describeReason(reason: unknown): { message: string; stack: string } {
  try {
    // An Error without a message still gets a name: `new TypeError()` gives "TypeError".
    if (reason instanceof Error) return { message: reason.message || String(reason), stack: reason.stack ?? '' }
    if (typeof reason === 'string') return { message: reason, stack: '' }
    const { message, error } = (reason ?? {}) as { message?: unknown; error?: unknown }
    return {
      message: String(message || error || 'Rejeicao sem mensagem'),
      stack: reason ? safeStringify(serializeError(reason)) : '',
    }
  } catch {
    // An object whose `message` getter throws ends here, as "[object Object]".
    return { message: String(reason), stack: '' }
  }
}
