declare global {
  /** Set in the console by the support. From 1, the default: prompts, writes and weights; from 2: the raw bytes too. */
  var microTerminalDebugLevel: number
}

globalThis.microTerminalDebugLevel ??= 1

export function traceMicroTerminal(level: number, ...details: unknown[]): void {
  if (globalThis.microTerminalDebugLevel >= level) console.debug('[MICROTERMINAL]', ...details)
}
