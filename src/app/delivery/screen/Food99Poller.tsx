/** Looks for new 99Food orders; the integration is off in this version. */
export function Food99Poller() {
  return null
}
