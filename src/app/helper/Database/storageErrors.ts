export const STORAGE_FULL_MESSAGE =
  'Sem espaço de armazenamento no computador. Libere espaço em disco (arquivos temporários, downloads, lixeira) para voltar a sincronizar.'
export const ABORTED_WRITE_MESSAGE =
  'A gravação no computador foi cancelada e os dados não foram salvos. Normalmente isso acontece por falta de espaço em disco. Libere espaço e tente novamente; se continuar, chame o suporte.'

interface StorageFailure {
  name?: string
  message?: string
  inner?: { name?: string; message?: string } | null
}

/** Looks at the failure and at the one it wraps; a wrapped name counts only where the outer failure has none. */
function matchesFailure(error: unknown, name: string, texts: readonly string[]): boolean {
  if (typeof error !== 'object' || error === null) return false
  const failure: StorageFailure = error
  const messages = `${failure.message ?? ''} ${failure.inner?.message ?? ''}`.toLowerCase()
  return (failure.name || failure.inner?.name) === name || texts.some(text => messages.includes(text))
}

export function isStorageFullError(error: unknown): boolean {
  return matchesFailure(error, 'QuotaExceededError', ['quotaexceeded', 'full disk', 'no space left'])
}

export function isAbortedWriteError(error: unknown): boolean {
  return matchesFailure(error, 'AbortError', ['transaction was aborted'])
}

/** What the operator reads when a record could not be written; null for any other failure. */
export function storageErrorMessage(error: unknown): string | null {
  if (isStorageFullError(error)) return STORAGE_FULL_MESSAGE
  return isAbortedWriteError(error) ? ABORTED_WRITE_MESSAGE : null
}
