/** Looks for new iFood orders; the integration is off in this version. */
export function IFoodPoller() {
  return null
}
