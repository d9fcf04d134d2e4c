import type { AppState } from '@/core/store'

/** The club has counted this payment, whatever the type of its method: no money came over the counter. */
export function isClubCashback(
  { crescevendas, mercafacil }: AppState['HelperSettings'],
  { idpaymentmethod }: { idpaymentmethod: string },
): boolean {
  return [crescevendas, mercafacil].some(club => String(club?.idpaymentmethodCashback) === idpaymentmethod)
}
