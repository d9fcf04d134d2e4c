import type { AppThunk } from '@/core'

export function confirmPromotionCpfCnpj(_text: string, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('confirmPromotionCpfCnpj is not filled in yet')
}

export function skipPromotionCpfCnpj(): AppThunk<Promise<void>> {
  throw new Error('skipPromotionCpfCnpj is not filled in yet')
}

export function acceptPromotionCpfCnpjOnDocument(): AppThunk<Promise<void>> {
  throw new Error('acceptPromotionCpfCnpjOnDocument is not filled in yet')
}

export function declinePromotionCpfCnpjOnDocument(): AppThunk<Promise<void>> {
  throw new Error('declinePromotionCpfCnpjOnDocument is not filled in yet')
}

export function reidentifyPromotionCustomer(): AppThunk<Promise<void>> {
  throw new Error('reidentifyPromotionCustomer is not filled in yet')
}

export function identifyFidelityCustomer(): AppThunk<Promise<void>> {
  throw new Error('identifyFidelityCustomer is not filled in yet')
}
