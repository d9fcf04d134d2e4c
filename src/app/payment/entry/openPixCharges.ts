import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'

/** A code that the customer may still pay. It outlives a restart, and whoever watches it does not. */
export interface OpenPixCharge {
  id: string
  paymentValue: number
}

const KEY = 'openPixCharges'

export const readOpenPixCharges = () => parseJson<OpenPixCharge[]>(storage.getItem(KEY)) ?? []

/** A code is open until somebody has learned what became of it. */
export const isPixChargeOpen = (id: string) => readOpenPixCharges().some(charge => charge.id === id)

export function noteOpenPixCharge(charge: OpenPixCharge): void {
  storage.setItem(KEY, JSON.stringify([...withoutCharge(charge.id), charge]))
}

export function forgetOpenPixCharge(id: string): void {
  const others = withoutCharge(id)
  if (others.length > 0) storage.setItem(KEY, JSON.stringify(others))
  else storage.removeItem(KEY)
}

const withoutCharge = (id: string) => readOpenPixCharges().filter(charge => charge.id !== id)
