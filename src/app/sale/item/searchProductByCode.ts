/*
 * Takes a scanned or typed code to a product entry in the running sale. After the lookup the code
 * is dropped because the sale has ended, refused as unknown, held back by a dialog, or written to
 * the sale state and handed to `selectProduct`. The dialogs never finish an entry themselves:
 * their confirming buttons put the code back into the scan queue, and the whole search runs again
 * with changed options. The quantity travels through the sale state, where it is written before
 * the lookup and read after it.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import { lacksPermission } from '@/core/permission/hasPermission'
import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatMoney, formatNumber, parsePositiveNumber } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange } from '@/type/SceneSale'
import { STATUS_SHOWING_PRODUCT_NOT_FOUND } from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: a label that may enter twice joins the queue again
import { enqueueScan } from './enqueueScan'
import { findProductByCode, type UnknownCode } from './findProductByCode'
import { isAlwaysAskQuantity } from './isAlwaysAskQuantity'
import { isSoldByWeight } from './isSoldByWeight'
import { notifyStaleScanDiscarded, type ScanOptions } from './scanQueue'
import { selectProduct } from './selectProduct'

/**
 * An exclusive bound: "12" falls under it, "123" does not.
 */
const TRUNCATED_SCAN_LENGTH = 3

/** Enters the product of a scanned or typed code, with the quantity that the code itself carries. */
export function searchProductByCode(code: string, options: ScanOptions = {}): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    // Leaves before the quantity below is written, so an empty code changes nothing in the sale.
    if (!code) return
    const { allowDuplicateLabel = false, looksLikeTruncatedScan = false, entrySource = 'typed' } = options
    sendScanDiagnostic('search-start', { code, options })

    // Compared with undefined and not by truth, so that a 0 is written too.
    if (options.quantity !== undefined) dispatch(updateSaleReducer({ productQuantity: options.quantity }))

    const found = await findProductByCode(getState(), code, options.isSecret)
    // The sale can end while the lookup is awaited. Going on would put the product into whatever
    // sale comes next.
    if (dispatch(isSaleOver())) {
      sendScanDiagnostic('search-stale-abort', { code })
      // The mere presence of the `isSecret` key, not its value, keeps the code out of this notice.
      notifyStaleScanDiscarded('isSecret' in found ? 'O que foi lido' : `O código ${code}`, 'busca do produto')
      return
    }
    if (!found.product) {
      dispatch(refuseUnknownCode(code, looksLikeTruncatedScan, found))
      return
    }

    const { product, unitsPerReading, labelQuantity } = found
    // Read only now: a state taken before the lookup would miss what changed while it ran.
    const { HelperSettings, SceneSale } = getState()
    const { productList, productQuantity, productTotalValue } = SceneSale
    // Two pieces with the shop's own barcode carry the same code, and are two.
    if (labelQuantity !== null && !allowDuplicateLabel && HelperSettings.balance.warnDuplicateLabel !== false) {
      // Cancelled lines do not count, so a label whose line was cancelled enters again without a
      // question. An unset `warnDuplicateLabel` warns as well; only an explicit false turns it
      // off.
      const entered = productList.find(line => !line.cancelled && line.product_code === code)
      if (entered) {
        dispatch(warnOfRepeatedLabel(entered, code, options))
        return
      }
    }
    const multiplier = parsePositiveNumber(productQuantity) ?? 1
    const isTooShortToTrust = looksLikeTruncatedScan && code.length < TRUNCATED_SCAN_LENGTH
    // A label with its own quantity, or a multiplier other than 1, is enough to let a short code
    // through without asking.
    if (isTooShortToTrust && isSoldByWeight(product) && labelQuantity === null && multiplier === 1) {
      dispatch(confirmTruncatedScan(product, code, options))
      return
    }

    const entry: SaleChange = { productCode: code, productEntryMethod: entrySource }
    if (labelQuantity !== null) {
      // With a multiplier of 3, a label that carries 0.5 enters as 1.5, both as quantity and as
      // label weight.
      const labelWeight = multiplier * labelQuantity
      Object.assign(entry, { productQuantity: labelWeight, productQuantityInformed: true, labelWeight })
      // `selectProduct` prices by total value whenever one is set and would then replace the
      // label's quantity, so the value goes, together with the permission that was given for it.
      if (parsePositiveNumber(productTotalValue)) {
        Object.assign(entry, { productTotalValue: null, productTotalValuePermissionUser: null })
        showFastMessage('A etiqueta já traz o peso do produto; o valor informado foi desconsiderado.', 'warning')
      }
    } else if (!isSoldByWeight(product)) {
      // A code that stands for 12 units, read with a multiplier of 2, enters 24. A weighed product
      // without a label takes neither branch and leaves the quantity in the state as it is.
      entry.productQuantity = multiplier * unitsPerReading
    }
    sendScanDiagnostic('search-resolved', { code, idproduct: product.idproduct, labelQuantity })
    // Has to come before `selectProduct`, which reads the total value from the state and sets a
    // quantity itself only when selling by value.
    dispatch(updateSaleReducer(entry))
    await dispatch(selectProduct(product, code, isAlwaysAskQuantity(getState())))
  })
}

/** Nearly always the same packet has passed the scanner twice. */
function warnOfRepeatedLabel(line: SaleProduct, code: string, { entrySource }: ScanOptions): AppThunk<void> {
  return dispatch => {
    // Recorded as soon as the dialog opens, whichever button is pressed afterwards.
    registerSuspiciousAction('duplicated-balance-label', { code, idproduct: line.idproduct })
    const enterAnyway = () => {
      // Without `allowDuplicateLabel` the second pass would find the same line and open this
      // dialog again.
      dispatch(enqueueScan(code, { entrySource, allowDuplicateLabel: true }))
    }
    dispatch(
      dialogShow({
        title: 'Etiqueta já lançada nesta venda',
        text: `${escapeHtml(line.product_name)}\n${formatNumber(line.quantity, 3)} x ${formatMoney(line.price)}\n\nEsta mesma etiqueta já está na venda. Lançar de novo cobra o cliente em dobro.`,
        buttons: [
          { text: 'Não lançar', color: 'success', icon: 'check', hotkey: 'enter' },
          { text: 'Lançar mesmo assim', color: 'danger', icon: 'plus', onClick: enterAnyway },
        ],
      }),
    )
  }
}

/** The operator has to take notice, and one without the permission needs somebody who does. */
function refuseUnknownCode(code: string, isTruncated: boolean, unknown: UnknownCode): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSynchronizer } = getState()
    const { reason, message, isSecret } = unknown
    playSound('productNotFound')
    // A secret reading still sounds and still shows its message, but its text stays out of the
    // report.
    if (!isSecret) {
      reportError(
        'low',
        'terminal-sale-scan',
        `Produto não encontrado na leitura. motivo=${reason} codigo="${code}" len=${code.length} truncado=${isTruncated} loading=${SceneSale.loading} saleStatus=${SceneSale.saleStatus} synchronizingProduct=${HelperSynchronizer.synchronizingProduct}`,
      )
    }
    // Who corrects the code does not type its quantity again.
    dispatch(setInteractiveHuman(''))
    // With the permission, the message is shown through the sale status. Without it the status is
    // left alone and the message goes into the permission prompt.
    if (!lacksPermission('can_proceed_not_found_product')) {
      dispatch(updateSaleReducer({ interactiveError: message, saleStatus: STATUS_SHOWING_PRODUCT_NOT_FOUND }))
      return
    }
    // Passes itself on as the second callback, so the prompt can open again until somebody grants
    // it.
    const askUntilGranted = () => {
      dispatch(
        askPermission(
          'can_proceed_not_found_product',
          ({ iduser }) => {
            // The permission is recorded even for a secret reading, only without the code.
            const shownCode = isSecret ? null : code
            registerSuspiciousAction('not-found-product-proceed', { code: shownCode, iduserpermission: iduser })
          },
          askUntilGranted,
          message,
        ),
      )
    }
    askUntilGranted()
  }
}

/** A scanner that lost digits can leave the short code of something weighed. */
function confirmTruncatedScan(product: ProductRecord, code: string, { entrySource }: ScanOptions): AppThunk<void> {
  return dispatch => {
    reportError(
      'low',
      'terminal-sale-scan',
      `Leitura truncada resolveu para pesável; confirmação solicitada. codigo="${code}" len=${code.length} produto="${product.name}"`,
    )
    dispatch(
      dialogConfirm(`Pesar ${product.name}?`, `Código informado: ${escapeHtml(code)}`, () => {
        // `looksLikeTruncatedScan` is left out on purpose: with it the second pass would ask the
        // same question again.
        dispatch(enqueueScan(code, { entrySource }))
      }),
    )
  }
}
