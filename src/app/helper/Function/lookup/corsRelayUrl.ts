import { startRecord } from '@/core/shell'

/** The address by which the terminal reaches an outside service: through the store's relay, when it has one. */
export function corsRelayUrl(address: string): string {
  const relay = startRecord.relayAddress.replace(/\/+$/, '')
  return relay ? `${relay}/${address}` : address
}
