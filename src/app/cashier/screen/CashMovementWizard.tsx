/** The steps of a cash movement; nothing opens them yet. */
export function CashMovementWizard() {
  return null
}
