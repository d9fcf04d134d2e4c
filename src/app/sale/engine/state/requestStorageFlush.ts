/** Has the shell write local storage to disk: at once, or with the next one within a second. */
export function requestStorageFlush(_options: { immediate?: boolean } = {}): void {
  throw new Error('requestStorageFlush is not filled in yet')
}
