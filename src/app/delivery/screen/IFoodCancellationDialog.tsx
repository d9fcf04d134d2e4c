/** Asks why an iFood order is cancelled; the integration is off in this version. */
export function IFoodCancellationDialog() {
  return null
}
