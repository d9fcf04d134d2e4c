import type { AppState } from '@/core'
import { unbuilt } from './unbuilt'

/** What the operator is doing, as the screen's title: "Venda", "Orçamento", "Delivery", … */
export function getOperationTitle(_state: Pick<AppState, 'SceneSale' | 'HelperSettings'>): string {
  return unbuilt('getOperationTitle')
}
