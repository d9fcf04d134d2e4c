import { type AppState, type AppThunk, askPermission, setLoading, showFastMessage } from '@/core'
import { db } from '@/helper/Database'
import { escapeHtml, getLoggedUser, isParsableBalanceLabel, parsePositiveNumber } from '@/helper/Function'
import { openPizzaAssembly } from '@/order'
import { askPriceList, getLowestPrice, getSalePriceListIds } from '@/payment'
import { isPaymentStatus, runSaleCommand, updateSaleReducer } from '@/sale/engine'
import {
  getActiveScanGeneration,
  isStaleScanGeneration,
  notifyStaleScanDiscarded,
  requestScanHold,
  sendScanDiagnostic,
} from '@/sale/input'
import type { PriceListRecord, ProductRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_SELFCHECKOUT,
  type SaleStatus,
  STATUS_WAITING_PRODUCT_PRICE,
} from '@/type/sale'
import { askForEntry, isEntryQuestion } from './askForEntry'
import { confirmProduct } from './confirmProduct'
import { isSoldByWeight } from './isSoldByWeight'
import { priceByTotalValue, type ValuePurchase } from './priceByTotalValue'
import { refuseEntry } from './refuseEntry'
import { resetProduct } from './resetProduct'

/**
 * Decides whether the product may be sold here and now, fixes its price for this sale and goes on to `confirmProduct`.
 * Without a code the product is entered by touch. The second pass after a supervisor's permission sets the last flag.
 */
export function selectProduct(
  product: ProductRecord | null,
  code: string | null = null,
  askQuantity = false,
  scanGeneration: number | null = null,
  permissionGranted = false,
): AppThunk<Promise<void>> {
  return (outerDispatch, getState) => {
    const { saleStatus: statusWhenAsked } = getState().SceneSale
    return outerDispatch(
      runSaleCommand(async dispatch => {
        if (!product) return
        if (!isStillWanted(getState().SceneSale, statusWhenAsked)) {
          showFastMessage(
            `${escapeHtml(product.name)} não foi lançado: a tela parou pedindo um dado ao operador. Passe o produto novamente.`,
            'warning',
          )
          return
        }
        const generation = scanGeneration ?? getActiveScanGeneration()
        const isStale = (stage: string) => {
          if (!isStaleScanGeneration(generation)) return false
          sendScanDiagnostic('select-stale-abort', { idproduct: product.idproduct, stage })
          notifyStaleScanDiscarded(escapeHtml(product.name), stage)
          return true
        }
        sendScanDiagnostic('select-start', { idproduct: product.idproduct, code, scanGeneration: generation })
        if (isStale('selecao do produto')) return

        const { HelperSettings } = getState()
        const { general, balance, pricelist } = HelperSettings
        const isSelfCheckout = general.saleModel === SALEMODEL_SELFCHECKOUT
        if (general.saleModel === SALEMODEL_PRESALECOLLECTOR) dispatch(setLoading(true))

        const productCode = code ?? getState().SceneSale.productCode
        if (isSelfCheckout && !general.enableBalanceProductOnSelfCheckout) {
          const needsWeighing = isSoldByWeight(product) && !isParsableBalanceLabel(productCode, balance)
          if (product.variable_price || needsWeighing) {
            dispatch(refuseEntry('Produto indisponível para venda'))
            return
          }
        }
        if (await dispatch(openPizzaAssembly(product, generation))) return

        const goOn = (isGranted: boolean) => {
          dispatch(selectProduct(product, productCode, askQuantity, generation, isGranted))
        }
        const supervisedAs = permissionGranted || isSelfCheckout ? null : getSupervisedKind(getState(), product)
        if (supervisedAs) {
          dispatch(setLoading(false))
          dispatch(
            askPermission(
              'can_sell_variable_price_product',
              () => goOn(true),
              () => dispatch(resetProduct()),
              `${supervisedAs}: ${escapeHtml(product.name)}`,
            ),
          )
          return
        }

        const { selectedPriceList } = getState().SceneSale
        const isPriceListAsked = pricelist.active && pricelist.askPriceListEverySale
        if (isPriceListAsked && !selectedPriceList) {
          requestScanHold()
          dispatch(askPriceList(() => goOn(permissionGranted)))
          dispatch(setLoading(false))
          return
        }
        const price = isPriceListAsked
          ? await getListPrice(product, selectedPriceList)
          : await getLowestPrice(product, getSalePriceListIds(getState().SceneSale))
        if (isStale('consulta do preco')) {
          dispatch(setLoading(false))
          return
        }

        let purchase: ValuePurchase | null = null
        if (parsePositiveNumber(getState().SceneSale.productTotalValue)) {
          const priced = priceByTotalValue(getState(), product, price ?? 0)
          if ('refusal' in priced) {
            dispatch(refuseEntry(priced.refusal))
            return
          }
          purchase = priced
        }

        const entry: Partial<SceneSaleState> = {
          product,
          productCode,
          productPrice: purchase?.price ?? price,
          productScanGeneration: generation,
          ...(code === null && { productEntryMethod: null }),
          // A name asked for each item is asked again.
          ...(!general.askCustomerNameOnStartSale && { customerName: null }),
          ...(purchase && {
            productQuantity: purchase.quantity,
            productQuantityInformed: true,
            productPriceBeforeManualEdit: purchase.priceBeforeManualEdit,
            productSplitQuantity: purchase.splitQuantity,
          }),
        }
        sendScanDiagnostic('select-state-written', { idproduct: product.idproduct, price: entry.productPrice })

        const mayAskQuantity = askQuantity && !isSelfCheckout && mayMultiply()
        if (product.variable_price && !purchase) {
          dispatch(askForEntry(STATUS_WAITING_PRODUCT_PRICE, { ...entry, askQuantity: mayAskQuantity }))
          return
        }
        dispatch(updateSaleReducer(entry))
        await dispatch(confirmProduct(mayAskQuantity))
      }),
    )
  }
}

/** A touch that waited its turn behind another is no answer to a question that opened meanwhile. */
function isStillWanted({ saleStatus, lastSaleStatus }: SceneSaleState, statusWhenAsked: SaleStatus | null): boolean {
  if (saleStatus === statusWhenAsked) return true
  return !isEntryQuestion(saleStatus) && !isPaymentStatus(saleStatus, lastSaleStatus)
}

/** What the supervisor reads when this operator may not sell the product alone; null when he may. */
function getSupervisedKind({ HelperSettings }: AppState, product: ProductRecord): string | null {
  const permission = getLoggedUser()?.can_sell_variable_price_product
  if (permission === undefined || permission === null || permission) return null
  const miscProductIds = (HelperSettings.general.miscProductIds ?? []).map(String)
  if (miscProductIds.length) return miscProductIds.includes(product.idproduct) ? 'Produto diversos' : null
  return product.variable_price ? 'Produto de preço variável' : null
}

function mayMultiply(): boolean {
  const user = getLoggedUser()
  return !user || Boolean(user.can_multiply_product)
}

async function getListPrice(product: ProductRecord, priceList: PriceListRecord | null): Promise<number> {
  const row = priceList
    ? await db.pricelistproduct
        .where('[idpricelist+idproduct]')
        .equals([priceList.idpricelist, product.idproduct])
        .first()
    : undefined
  return row?.price ?? product.price
}
