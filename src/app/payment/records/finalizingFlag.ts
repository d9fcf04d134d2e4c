declare global {
  /** A sale is being turned into a document: whatever would touch it or its records stands aside. */
  var __executingFinalizeSale: boolean | undefined
}

export function isFinalizingSale(): boolean {
  return globalThis.__executingFinalizeSale === true
}

export function setFinalizingSale(isRunning: boolean): void {
  globalThis.__executingFinalizeSale = isRunning
}
