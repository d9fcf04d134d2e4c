/** The place of the Portal's requests to this terminal, which are not answered yet. */
export function RemoteRequestPoller() {
  return null
}
