/** Opens the ticket gate for paid orders; off in this version. */
export function TicketGatePoller() {
  return null
}
