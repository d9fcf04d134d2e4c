/** The state of the sale on screen. */
export interface SceneSaleState {
  saleStatus: string | null
}

export const INITIAL_SALE_STATE: SceneSaleState = { saleStatus: null }
