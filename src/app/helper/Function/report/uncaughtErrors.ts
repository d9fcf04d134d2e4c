import { unbuilt } from '../unbuilt'

/** Reports a failure that nobody handled. */
export async function reportUncaughtError(
  _category: string,
  _message: string,
  _error: unknown,
  _stack: string,
): Promise<void> {
  unbuilt('reportUncaughtError')
}

export function onWindowError(_event: ErrorEvent): void {
  unbuilt('onWindowError')
}

export function onUnhandledRejection(_event: PromiseRejectionEvent): void {
  unbuilt('onUnhandledRejection')
}
