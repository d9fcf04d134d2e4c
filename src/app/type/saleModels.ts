/** What each sale model is. Who wants to know whether guests stand there asks here, and keeps no list of models. */

import * as is from './sale'

interface SaleModelTraits {
  /** Who works it. A cashier stands at a counter, with the action bar below the sale. */
  readonly user: 'cashier' | 'waiter' | 'guest'
  /** Where its sales end: they are paid here, or stand on a comanda. Without it nothing is sold. */
  readonly ends?: 'paid' | 'on comanda'
  /** Shifts are opened and closed here. */
  readonly hasCashier?: true
}

export const SALE_MODELS = {
  [is.SALEMODEL_TRADITIONAL]: { user: 'cashier', ends: 'paid', hasCashier: true },
  [is.SALEMODEL_CATEGORIZED]: { user: 'cashier', ends: 'paid', hasCashier: true },
  [is.SALEMODEL_SELFCHECKOUT]: { user: 'guest', ends: 'paid' },
  [is.SALEMODEL_PRESALECOLLECTOR]: { user: 'waiter', ends: 'on comanda' },
  [is.SALEMODEL_CATALOG]: { user: 'guest', ends: 'on comanda', hasCashier: true },
  [is.SALEMODEL_PRICECHECKER]: { user: 'guest', hasCashier: true },
  [is.SALEMODEL_SELFSERVICESCALE]: { user: 'guest' },
} as const satisfies Record<string, SaleModelTraits>

type ChosenModel = { readonly saleModel?: string } | null | undefined

/** Of the model that the section "general" names. A stored one may be unknown to this version, and has no traits. */
export function getSaleModelTraits(general: ChosenModel): Partial<SaleModelTraits> {
  const known: { readonly [saleModel: string]: SaleModelTraits | undefined } = SALE_MODELS
  return known[general?.saleModel ?? ''] ?? {}
}

export const isCounter = (general: ChosenModel) => getSaleModelTraits(general).user === 'cashier'
export const isForGuests = (general: ChosenModel) => getSaleModelTraits(general).user === 'guest'
