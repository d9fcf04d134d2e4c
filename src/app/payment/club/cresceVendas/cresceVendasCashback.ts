/*
 * Ties the store's payment methods to the customer's cashback at the club: one check compares a
 * method with the settings, the other asks the club whether the balance covers an amount.
 */
import * as v from 'valibot'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { readClubAnswer } from '@/payment/club/callClub'
import { cresceVendasService, type SettingsState } from './cresceVendasService'

const Answer = v.object({ response: v.object({ has_balance: v.boolean() }) })

/** Whether this payment method stands for the customer's cashback at CresceVendas. */
export function isCresceVendasCashback({ HelperSettings }: SettingsState, idpaymentmethod: string): boolean {
  const { crescevendas: club } = HelperSettings
  // A club that is not active matches no method, even with an equal id. String lets a numeric id
  // in the settings match.
  return Boolean(club?.active) && String(club?.idpaymentmethodCashback) === idpaymentmethod
}

/** Whether the customer's cashback covers the amount. */
export async function checkCresceVendasBalance(state: SettingsState, cpfCnpj: string, value: number): Promise<boolean> {
  const body = { registration: onlyNumbers(cpfCnpj), balance: value }
  const data = await cresceVendasService(state, '/admin/api/v2/shops/check_balance', body, 'Erro ao verificar saldo.')
  return readClubAnswer(Answer, data).response.has_balance
}
