import { unbuilt } from '../unbuilt'

/** The address by which the terminal reaches an outside service: through the store's relay. */
export function corsRelayUrl(_address: string): string {
  return unbuilt('corsRelayUrl')
}
