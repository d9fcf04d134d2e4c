/** Sends the live events of the sale. */
export function SaleLiveEventSender() {
  return null
}
