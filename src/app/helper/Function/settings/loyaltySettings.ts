import type { StoredSettings } from '@/type/HelperSettings'

export function isFidelityOrVipActive({ fidelity, vip }: StoredSettings): boolean {
  return Boolean(fidelity?.active || vip?.active)
}

/** Whether the sale asks the customer's CPF for the loyalty club or for VIP prices. */
export function shouldAskFidelityOrVipCpf({ fidelity, vip }: StoredSettings): boolean {
  return Boolean(fidelity?.active || (vip?.active && vip.askCpf))
}
