import type { SynchronizationMarkerKey } from '@/helper/Function/settings/synchronizationMarkers'
import type { DatabaseRecords } from '@/type/database'

/** The tables of which the Portal is the master and this terminal keeps a copy. */
export type DownloadedTable = Extract<
  keyof DatabaseRecords,
  | 'category'
  | 'product'
  | 'productcode'
  | 'pricelist'
  | 'pricelistproduct'
  | 'paymentmethod'
  | 'user'
  | 'promotion'
  | 'documenttrigger'
>

interface TableTransfer {
  /** The field in which the Portal's `reference` is kept. */
  idField: string
  /** Where the settings keep the time of the last complete download; null for a table that is always fetched whole. */
  markerKey: SynchronizationMarkerKey | null
  pageSize: number
  /** Large enough that a broken line must not throw away what has arrived. */
  isResumable: boolean
}

const PAGE = 2_000
const CODE_PAGE = 5_000

export const TABLE_TRANSFERS: Readonly<Record<DownloadedTable, TableTransfer>> = {
  category: { idField: 'idcategory', markerKey: 'categorySynchronizedAt', pageSize: PAGE, isResumable: false },
  product: { idField: 'idproduct', markerKey: 'productSynchronizedAt', pageSize: PAGE, isResumable: true },
  productcode: {
    idField: 'idproductcode',
    markerKey: 'productCodeSynchronizedAt',
    pageSize: CODE_PAGE,
    isResumable: true,
  },
  pricelist: { idField: 'idpricelist', markerKey: null, pageSize: PAGE, isResumable: false },
  pricelistproduct: {
    idField: 'idpricelistproduct',
    markerKey: 'priceListProductSynchronizedAt',
    pageSize: PAGE,
    isResumable: true,
  },
  paymentmethod: {
    idField: 'idpaymentmethod',
    markerKey: 'paymentMethodSynchronizedAt',
    pageSize: PAGE,
    isResumable: false,
  },
  user: { idField: 'iduser', markerKey: 'userSynchronizedAt', pageSize: PAGE, isResumable: false },
  promotion: { idField: 'idpromotion', markerKey: 'promotionSynchronizedAt', pageSize: PAGE, isResumable: false },
  documenttrigger: {
    idField: 'iddocumenttrigger',
    markerKey: 'documentTriggerSynchronizedAt',
    pageSize: PAGE,
    isResumable: false,
  },
}
