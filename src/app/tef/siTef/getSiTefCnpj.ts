import type { AppState } from '@/core/store'

/** A store may be known to SiTef under another CNPJ than its own. */
export function getSiTefCnpj({ HelperSettings }: AppState): string {
  return HelperSettings.tef.sitefCnpj?.trim() || (HelperSettings.store.cnpj ?? '')
}
