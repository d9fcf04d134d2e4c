/** Serves micro terminals in the store's network; off in this version. */
export function MicroTerminalServer() {
  return null
}
