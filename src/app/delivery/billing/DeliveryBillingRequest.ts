import type { DeliveryOrder } from '@/delivery/order/DeliveryOrder'
import type { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'
import type { ErrorCode } from '@/helper/Function/errors'
import type { SaleChange } from '@/type/SceneSale'
import type { SaleOperation } from '@/type/sale'

export interface BillingOptions {
  /** A batch that nobody watches: no veil, no notices, and an order that needs a person stays pending. */
  isExternal?: boolean
  operation?: SaleOperation
  ignoreDocumentPrint?: boolean
}

export interface DeliveryBillingSettings {
  /** Without it every order is opened on the sale scene. */
  paymentMethodReference: string | null
  idproductDefault: string | null
  sumDiscountsOnSale: boolean
  searchProductByGtin: boolean
}

export interface DeliveryBillingRequest extends BillingOptions {
  integration: MarketplaceIntegration
  /** "iFood" or "99Food". */
  providerLabel: string
  orderId: string
  settings: DeliveryBillingSettings
  loadOrder: () => Promise<{
    order: DeliveryOrder
    existingDocumentId: string | null
    /** The fields that tie the sale to the order. */
    saleOrderLink: SaleChange
  }>
}

/** Why a billing ended without a document; null when it has one, or was handed to the operator. */
export type BillingFailure = (Error & { code?: ErrorCode }) | null
