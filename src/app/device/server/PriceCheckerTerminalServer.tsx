/** Serves price checkers in the store's network; off in this version. */
export function PriceCheckerTerminalServer() {
  return null
}
