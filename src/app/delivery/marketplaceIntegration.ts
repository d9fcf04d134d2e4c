import type { AppDispatch, AppState } from '@/core/store'
import { createCodedError } from '@/helper/Function/errors'

type BillingFailure = Error & { code?: string }

/** What both marketplaces offer to the rest of the terminal. */
abstract class MarketplaceIntegration {
  constructor(
    protected readonly dispatch: AppDispatch,
    protected readonly getState: () => AppState,
  ) {}

  protected abstract readonly label: string

  /** Bills one order. Orders can't be billed here yet, so each one stays pending, in words, for its manager. */
  generateDocument(
    _order: unknown,
    _external: boolean,
    _operation: string,
    _onSuccess: () => void,
    onFailure: (failure: BillingFailure) => void,
    _withoutPrinting = false,
  ): void {
    onFailure(createCodedError('REVIEW_REQUIRED', `Este terminal ainda não gera vendas de pedidos ${this.label}.`))
  }
}

export class IFoodIntegration extends MarketplaceIntegration {
  protected readonly label = 'do iFood'
}

export class Food99Integration extends MarketplaceIntegration {
  protected readonly label = 'da 99Food'

  /** Gives back the right to bill an order. Orders aren't billed here yet, so none is ever claimed. */
  async releaseSaleClaim(_order: unknown): Promise<void> {}
}
