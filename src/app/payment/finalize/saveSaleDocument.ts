import { buildSaleCashRefunds } from '@/cashier/books/settleCashRefunds'
import { moveOpeningBackTo } from '@/cashier/books/shiftTimes'
import type { AppThunk } from '@/core/store'
import {
  type FiscalNumber,
  raiseNextNumber,
  reserveNumberOfNewDocument,
  type WrittenDocument,
} from '@/fiscal/fiscalNumbering'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { deleteDocumentRows } from '@/helper/Database/deleteDocumentWithLines'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { isPosServiceSaleEnabled, isServiceKind } from '@/helper/Function/product/serviceKind'
import { linkVerantisTransaction } from '@/payment/club/verantis/verantisTransactions'
import { deleteServiceReceipt } from '@/payment/records/serviceReceipt'
import { toIsoTime } from '@/sale/state/saleAttempt'
import {
  type CashierControlMovementRecord,
  type DocumentRecord,
  type ProductRecord,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, OPERATION_SALE_RETURN, type SaleOperation } from '@/type/sale'
import { buildDocument } from './buildDocument'
import { buildDocumentLines, type DocumentLines } from './buildDocumentLines'
import { buildDocumentPayment } from './buildDocumentPayment'
import { checkDocumentAddsUp } from './checkDocumentAddsUp'
import { nextNonFiscalNumber } from './nextNonFiscalNumber'
import { reconcileItemTotals } from './reconcileItemTotals'
import { type DocumentWithRows, splitByKind } from './splitByKind'

/** The sale as it is to be stored: checked, and with the operation it really has. */
export interface SaleToStore {
  sale: SceneSaleState
  operation: SaleOperation
  iddocument: string
  /** Before a power cut the sale was stored under the same identity, and never numbered. */
  replacesStored: boolean
  isReturnWithNfe: boolean
}

/** Turns the sale into its stored records, all or nothing. Throws in words before anything is written. */
export function saveSaleDocument(toStore: SaleToStore): AppThunk<Promise<WrittenDocument>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    const { sale, products } = await findProducts(toStore.sale)
    const services = checkServices(sale, products, toStore.operation, isPosServiceSaleEnabled(settings))

    const base = await dispatch(buildDocument({ ...toStore, sale }, services === 'only'))
    const { isReturnWithNfe } = toStore
    const built = buildDocumentLines({ sale, settings, document: base, products, isReturnWithNfe })
    const document = completeTotals(base, built)
    // The payments' times tell in which order they were made: on the coupon, and when they are taken back.
    // The cashier's balance relies on their being next to the document's, whatever the clock does meanwhile.
    const payments = sale.paymentList.map((payment, index) =>
      buildDocumentPayment(payment, document.iddocument, {
        created: new Date(Number(document.created) + index),
        ...(document.operation === 'budget' && {
          paymentmethod_discount: payment.paymentmethod_discount,
          paymentmethod_surcharge: payment.paymentmethod_surcharge,
        }),
      }),
    )
    const whole = { document, lines: reconcileItemTotals(built.lines, document.total_document), payments }
    const stored =
      services === 'apart' ? await splitByKind(whole, () => nextNonFiscalNumber('service', settings)) : [whole]
    stored.forEach(checkDocumentAddsUp)
    const refunds = await buildSaleCashRefunds(getState(), sale, document)
    const number = await writeRecords(toStore, stored, refunds, settings)
    if (number) dispatch(raiseNextNumber('65', number.next_number))
    return { ...stored[0], number }
  }
}

type Products = Map<string, ProductRecord>

/** The products of the sale's lines, as far as the catalogue still has them. */
export function readSoldProducts({ productList }: Pick<SceneSaleState, 'productList'>): Promise<ProductRecord[]> {
  const ids = [...new Set(productList.map(line => line.idproduct))]
  const read = async () => (await db.product.bulkGet(ids)).filter(product => product !== undefined)
  return readUntilChanged('productsOfSale', ['product'], read, ids.join())
}

/** A product may have been deleted and created anew since its line was entered: its name finds it. */
async function findProducts(sale: SceneSaleState): Promise<{ sale: SceneSaleState; products: Products }> {
  const found = await readSoldProducts(sale)
  const products: Products = new Map(found.map(product => [product.idproduct, product]))
  const productList = [...sale.productList]
  for (const [index, line] of productList.entries()) {
    if (products.has(line.idproduct)) continue
    const product = await db.product.where({ name: line.product_name }).first()
    if (!product) throw new Error(`ID do produto '${line.product_name}' não pôde ser encontrado.`)
    products.set(product.idproduct, product)
    productList[index] = { ...line, idproduct: product.idproduct }
  }
  return { sale: { ...sale, productList }, products }
}

/** Whether the sale's services are all that it holds, get a document apart, or ask for nothing special. */
function checkServices(
  { productList, serviceOrder }: SceneSaleState,
  products: Products,
  operation: SaleOperation,
  isEnabled: boolean,
): 'only' | 'apart' | null {
  const lines = productList.filter(line => !line.cancelled)
  const services = lines.filter(line => isServiceKind(products.get(line.idproduct)?.item_kind ?? line.item_kind))
  if (!services.length) return null
  if (!isEnabled) {
    throw new Error('A venda de serviços não está liberada neste caixa. Remova os serviços da venda para continuar.')
  }
  if (operation === OPERATION_SALE_RETURN) throw new Error('Serviço não pode ser devolvido por aqui.')
  // A budget is paid only when it bills a service order.
  if (operation !== OPERATION_SALE && !serviceOrder) return null
  return services.length < lines.length ? 'apart' : 'only'
}

function completeTotals(document: DocumentRecord, { lines, nettedAmount, taxTotals }: DocumentLines): DocumentRecord {
  const total_surcharge = roundDecimals(document.total_surcharge - nettedAmount, 2)
  return {
    ...document,
    ...taxTotals,
    total_discount: roundDecimals(document.total_discount - nettedAmount, 2),
    total_surcharge,
    total_delivery_fee: Math.min(document.total_delivery_fee ?? 0, total_surcharge),
    total_service_fee: Math.min(document.total_service_fee ?? 0, total_surcharge),
    total_vip_discount: roundDecimals(
      sumBy(lines, line => line.total_vip_discount ?? 0),
      2,
    ),
  }
}

/** The sale is on the disk once this has ended; what it replaces and what it bills changes in the same breath. */
async function writeRecords(
  { sale, replacesStored }: SaleToStore,
  stored: readonly DocumentWithRows[],
  refunds: CashierControlMovementRecord[],
  settings: HelperSettings,
): Promise<FiscalNumber | null> {
  const [{ document }] = stored
  const now = trustedNow()
  // What it replaces may have a number already. That of a 99Food order tells that its transmission has begun.
  const isNumberedHere = !document.document_number && !replacesStored && !sale.food99Order
  const { document: documents, documentproduct, documentpayment, ifoodorder, food99order } = db
  const cashierTables = [db.cashiercontrol, db.cashiercontrolmovement]
  return runCriticalWrite(() =>
    db.transaction(
      'rw',
      [
        documents,
        documentproduct,
        documentpayment,
        db.fiscalreservation,
        ifoodorder,
        food99order,
        db.verantistransaction,
        ...cashierTables,
      ],
      async () => {
        await markMarketplaceOrder(sale)
        if (replacesStored) {
          await deleteServiceReceipt(document.iddocument)
          await deleteDocumentRows(document.iddocument)
        }
        const addRecords = () =>
          Promise.all([
            documents.bulkAdd(stored.map(one => one.document)),
            documentproduct.bulkAdd(stored.flatMap(one => one.lines)),
            documentpayment.bulkAdd(stored.flatMap(one => one.payments)),
            db.cashiercontrolmovement.bulkPut(refunds),
          ])
        // Side by side: the customer waits for each round to the database.
        const [number] = await Promise.all([
          isNumberedHere ? reserveNumberOfNewDocument(document, settings, now) : null,
          moveOpeningBackTo(document.created).then(addRecords),
        ])
        await linkVerantisTransaction(sale.verantisTransaction, document.iddocument)
        if (sale.budgetOringinId) {
          const billed = { status: 'cancelled', cancelled: now, synchronization: SYNCHRONIZATION_WAITING } as const
          await documents.update(sale.budgetOringinId, billed)
        }
        return number
      },
    ),
  )
}

/** An order that knows its sale is not billed a second time after a crash. */
async function markMarketplaceOrder({ ifoodOrder, food99Order, saleAttemptId, saleStartedAt }: SceneSaleState) {
  const attempt = { saleAttemptId, saleStartedAt: toIsoTime(saleStartedAt) }
  if (ifoodOrder) await db.ifoodorder.update(ifoodOrder.idifoodorder, attempt)
  if (food99Order) await db.food99order.update(food99Order.idfood99order, attempt)
}
