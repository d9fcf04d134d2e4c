import { isOn, not } from '@/settings/field/conditions'
import { hint } from '@/settings/field/fields'

export const hasSellerControl = isOn('general.activeSellerControl')

/** Says why the boxes about sellers are disabled. */
export const SellerControlHint = hint(
  'Para usar, ligue "Ativar controle de vendedores" no Portal (Configurações > Venda) e sincronize o PDV.',
  { isShown: not(hasSellerControl) },
)
