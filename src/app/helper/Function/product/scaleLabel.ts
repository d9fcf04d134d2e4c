import type { ProductCodeRecord, ProductRecord } from '@/type/database'
import type { HelperSettings, StoredSettings } from '@/type/HelperSettings'
import { unbuilt } from '../unbuilt'

export type BalanceSettings = Partial<HelperSettings['balance']>

/** What a scale's label tells; what it does not tell is absent. */
export interface BalanceLabel {
  code?: string
  quantity?: number
  /** In reais. */
  total?: number
  product?: ProductRecord
  productcode?: ProductCodeRecord
}

export function isBalanceLabelCode(code: unknown): code is string {
  return typeof code === 'string' && code.length === 13 && code.startsWith('2')
}

export function isParsableBalanceLabel(code: unknown, balance: BalanceSettings | null | undefined): code is string {
  return Boolean(balance?.parseLabel) && isBalanceLabelCode(code)
}

/** Whether the fields leave the 13th position to the check digit, which then can be verified. */
export function isBalanceLabelLayoutValid(_balance: BalanceSettings): boolean {
  return unbuilt('isBalanceLabelLayoutValid')
}

/** Why labels can't be composed with these settings, in the operator's words; null when they can. */
export function validateBalanceLabelLayout(_balance: BalanceSettings): string | null {
  return unbuilt('validateBalanceLabelLayout')
}

export async function findBalanceProductByCode(
  _balance: BalanceSettings,
  _code: string,
): Promise<Pick<BalanceLabel, 'product' | 'productcode'>> {
  return unbuilt('findBalanceProductByCode')
}

export async function parseBalanceLabel(
  _state: { readonly HelperSettings: StoredSettings },
  _code: string,
): Promise<BalanceLabel> {
  return unbuilt('parseBalanceLabel')
}

export interface BalanceLabelValues {
  code: string | number
  quantityGrams: number
  totalCents: number
}

/** The 13 digits of a label; throws with a message for the operator when the values don't fit. */
export function composeBalanceLabel(_balance: BalanceSettings, _values: BalanceLabelValues): string {
  return unbuilt('composeBalanceLabel')
}

export function computeBalanceLabelValues(_weighing: { grossGrams: number; tareGrams?: number; unitPrice: number }): {
  netGrams: number
  totalCents: number
} {
  return unbuilt('computeBalanceLabelValues')
}

export interface WeighingState {
  phase: 'idle' | 'weighing' | 'printing' | 'printed' | 'error'
  lastGrams: number | null
  stableCount: number
  /** True exactly once, when printing must start. */
  print: boolean
}

export const INITIAL_WEIGHING: WeighingState = { phase: 'idle', lastGrams: null, stableCount: 0, print: false }

export function nextWeighingState(
  _state: WeighingState,
  _reading: { grossGrams: number; tareGrams: number; minNetGrams: number },
): WeighingState {
  return unbuilt('nextWeighingState')
}
