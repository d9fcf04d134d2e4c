/** Prices here are whole cents. */

export type PizzaPriceRule = 'highest' | 'average'

export interface OfferedFlavor {
  idpizzaflavor: string
  name: string
  description: string | null
  displayorder: number
  price_cents: number
}

/** What one size of pizza may be made of. */
export interface SizeFlavors {
  idproduct: string
  maxflavors: number
  flavors: OfferedFlavor[]
  idpricelist: string | null
}

export interface ChosenFlavor {
  idpizzaflavor: string
  name: string
  note: string
}

export interface PricedFlavor extends ChosenFlavor {
  price_cents: number
}

/** The pizza being assembled. */
export interface PizzaDraft {
  flavors: PricedFlavor[]
  note: string
}

/** A crust or an extra. */
export interface PizzaOption {
  idcomplementgroup: string | null
  group: string
  idcomplement: string | null
  name: string
  quantity: number
  price_cents: number
  idproduct: string | null
}

/** A pizza as it was sold: it travels with its line into documents, presales and printouts. */
export interface PizzaSnapshot {
  version: 1
  idpricelist: string | null
  rule: PizzaPriceRule
  size: { idproduct: string; name: string; max_flavors: number }
  flavor_count: number
  flavors: { idpizzaflavor: string; name: string; fraction: string; price_cents: number; note: string | null }[]
  /** The price without options. */
  base_cents: number
  options: PizzaOption[]
  unit_cents: number
  note: string | null
}
