/** Asks the Portal for requests to this terminal. */
export function RemoteRequestPoller() {
  return null
}
