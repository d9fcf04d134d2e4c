import type { AppThunk } from '@/core'

export interface SaleSurchargeOptions {
  skipPermission?: boolean
  keepStatus?: boolean
  serviceFee?: boolean
}

/** Spreads a surcharge, a delivery fee or a service fee over the lines. */
export function applySaleSurcharge(
  _value: number,
  _valueType?: 'value' | 'percent',
  _silent = false,
  _isDeliveryFee = false,
  _options: SaleSurchargeOptions = {},
): AppThunk<Promise<void>> {
  throw new Error('applySaleSurcharge is not filled in yet')
}
