declare global {
  /** Set in the console by the support: writes every step of a reading there. */
  var debugWeightBalance: boolean | undefined
}

export function traceScale(...details: unknown[]): void {
  if (globalThis.debugWeightBalance) console.info('debugWeightBalance', ...details)
}
