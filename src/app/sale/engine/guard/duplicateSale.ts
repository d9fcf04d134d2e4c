/*
 * Keeps a sale that already became a document from being registered again. The check looks first
 * for a registered document holding one of the sale's card charges, then for one with the same
 * attempt id, and hands a hit to the matching block thunk. That thunk reports the duplicate,
 * resets the sale and shows the operator which document to reprint. Whatever is needed from the
 * sale has to be read before the reset. The two error classes carry the same findings that the
 * block thunks take as arguments.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { linkIFoodDocument } from '@/delivery/ifood/linkIFoodDocument'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { closePaidPreSales } from '@/order/presale/closePaidPreSales'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { findRegisteredSaleAttempt } from '@/sale/state/saleAttempt'
import { clearTefPending } from '@/tef/tefPending'
import type { DocumentRecord } from '@/type/database'
import { OPERATION_SALE } from '@/type/sale'
import { findRegisteredTefPayment, type RegisteredTefPayment } from './findRegisteredTefPayment'

/**
 * Carries the document, so whoever catches it can pass it straight to blockDuplicateSaleAttempt.
 */
export class SaleAttemptAlreadyRegisteredError extends Error {
  override name = 'SaleAttemptAlreadyRegisteredError'

  constructor(readonly document: DocumentRecord) {
    super('Esta venda já foi registrada.')
  }
}

/**
 * Carries the whole finding, in the shape that blockDuplicateTefSale takes.
 */
export class TefPaymentAlreadyRegisteredError extends Error {
  override name = 'TefPaymentAlreadyRegisteredError'

  constructor(readonly registered: RegisteredTefPayment) {
    super('O pagamento TEF desta venda já foi usado em uma venda registrada.')
  }
}

/**
 * Discards a restored sale, return or budget that became a document before the terminal went down; true when it did. A
 * look-up that fails is reported and the sale stays.
 */
export function checkRestoredSaleDuplicates(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Read once, before any waiting: the look-ups below all judge this same sale, even if the
    // store changes meanwhile.
    const { operation, paymentList, idDocument, budgetOringinId, ...sale } = getState().SceneSale
    // A sale that already has a document id finds its own record too, and that is no duplicate.
    // Without an id, any document found is another one.
    const isAnother = (document: DocumentRecord) => !idDocument || document.iddocument !== idDocument

    // The two look-ups have separate blocks: if this one fails, even while closing presales, the
    // attempt id is still checked below.
    try {
      // The power may have gone before the presales of the registered sale were closed.
      const paying = await findRegisteredSaleAttempt(sale)
      // Only closes the presales here and does not discard yet. It also runs for a 99Food order,
      // which the second look-up leaves out.
      if (paying && isAnother(paying)) {
        await dispatch(closePaidPreSales(sale.preSaleListForPayment, paying.iddocument))
      }
      // Returns and budgets are not checked by charge. A budget being billed brings payments
      // already stored with its own document, so that document is ignored.
      const registered =
        operation === OPERATION_SALE &&
        (await findRegisteredTefPayment(paymentList, { ignoreDocument: budgetOringinId }))
      if (registered && isAnother(registered.document)) {
        await dispatch(blockDuplicateTefSale(registered))
        return true
      }
    } catch (error) {
      reportCaughtError('medium', 'tef-restore-check', getErrorMessage(error), error)
    }
    try {
      // The sale of a 99Food order has a check of its own, which tells the Portal first.
      const document = !sale.food99Order && (await findRegisteredSaleAttempt(sale))
      if (document && isAnother(document)) {
        await dispatch(blockDuplicateSaleAttempt(document))
        return true
      }
    } catch (error) {
      reportCaughtError('medium', 'sale-restore-check', getErrorMessage(error), error)
    }
    return false
  }
}

/** Discards the sale on screen, whose card payment belongs to a registered one, and tells the operator. */
export function blockDuplicateTefSale({ payment, document }: RegisteredTefPayment): AppThunk<Promise<void>> {
  return async dispatch => {
    const nsu = payment.card_nsu || '-'
    reportError(
      'medium',
      'tef-duplicate-blocked',
      `Venda em duplicidade bloqueada: pagamento TEF já usado. NSU=${nsu} autorização=${payment.card_authorization_code || '-'} iddocument=${document.iddocument || '-'} documento=${document.document_number || '-'}`,
    )
    // Done only on this path; a duplicate found by its attempt id leaves the pending TEF state
    // alone.
    clearTefPending()
    await dispatch(resetSaleState({ skipSideEffects: true }))
    const sale = nameSale(document)
    dispatch(
      showRegisteredSale(
        sale,
        `O pagamento no cartão desta venda (NSU ${escapeHtml(nsu)}) já foi usado n${sale}.`,
        'venda em duplicidade',
      ),
    )
  }
}

/** Discards the sale on screen, which already became this document, and tells the operator. */
export function blockDuplicateSaleAttempt(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read before the reset below empties the sale. The order is linked to the registered
    // document, so it does not lose its coupon along with the discarded sale.
    const { ifoodOrder } = getState().SceneSale
    if (ifoodOrder) await dispatch(linkIFoodDocument(ifoodOrder.idifoodorder, document.iddocument))
    reportError(
      'medium',
      'sale-duplicate-blocked',
      `Venda em duplicidade bloqueada: a tentativa de venda já virou cupom. iddocument=${document.iddocument || '-'} documento=${document.document_number || '-'} tentativa=${document.sale_attempt_id || '-'}`,
    )
    await dispatch(resetSaleState({ skipSideEffects: true }))
    const sale = nameSale(document)
    // Empty when the date is missing or unreadable, and the sentence then leaves out the time.
    const time = formatTime(document.created)
    dispatch(
      showRegisteredSale(
        sale,
        `Esta venda já foi finalizada n${sale}${time ? ` às ${time}` : ''}.`,
        'cupom, caixa e estoque em duplicidade',
      ),
    )
  }
}

/**
 * The article is part of the name because the messages put an "n" before it: "a venda nº 41"
 * becomes "na venda nº 41", and "o orçamento" becomes "no orçamento". Any other operation is
 * called "a venda".
 */
const KINDS: Record<string, string | undefined> = { 'sale-return': 'a devolução', budget: 'o orçamento' }

/** With its article: "a venda nº 41". */
function nameSale({ document_number: number, operation }: DocumentRecord): string {
  const kind = KINDS[operation] ?? 'a venda'
  return number ? `${kind} nº ${escapeHtml(number)}` : `${kind} anterior`
}

/**
 * The finding is placed in the text as HTML, so values in it must be escaped by the caller, as
 * nameSale and the NSU message do.
 */
function showRegisteredSale(sale: string, finding: string, avoided: string): AppThunk {
  return dialogShow({
    title: 'Venda já registrada',
    text: `${finding}<br>Para não gerar ${avoided}, a venda que estava em tela foi descartada e nada foi lançado de novo.<br><br>Se precisar do cupom, reimprima ${sale}. Se o cliente ainda não pagou, refaça a venda.`,
  })
}

function formatTime(created: Date | string | null | undefined): string {
  // A null passed to Date would give the start of 1970, so a missing value is turned into NaN and
  // caught by the next line.
  const time = new Date(created ?? Number.NaN)
  if (Number.isNaN(time.getTime())) return ''
  // Local time with two digits each: five past nine gives "09:05".
  return [time.getHours(), time.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')
}
