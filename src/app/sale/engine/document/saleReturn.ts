/*
 * Brings sold goods back in two steps, with the operator's choice between them. The first step
 * reads the lines of a sold document from the local database or the Portal, takes off what was
 * returned before and puts the offer into the sale state. The second step reads the selected lines
 * from that state, resets the sale, fills it anew as a return and settles whether an NF-e is
 * requested before the refund is chosen. The list, the VIP member and the origin document travel
 * between the steps in the SceneSale state, so loading has to come before confirming.
 */
import * as v from 'valibot'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import {
  isAuthorizedFiscalDocument,
  isNfeOnSaleReturnAsked,
  shouldIssueNfeOnSaleReturn,
} from '@/fiscal/rules/returnNfe'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { isRecord, parseJsonObject } from '@/helper/Function/json'
import { parseNumber, parsePositiveNumber, roundDecimals } from '@/helper/Function/numbers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { OptionalText, readAnswer } from '@/sync/client/answerShapes'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { server } from '@/sync/client/PortalClient'
import type { DocumentProductRecord } from '@/type/database'
import type { FoundDocument, ReturnOriginDocument, ReturnProduct } from '@/type/SceneSale'
import { OPERATION_SALE_RETURN, STATUS_CONFIRMING_PRODUCTS_FOR_RETURN } from '@/type/sale'
import { readReturnedQuantities } from './readReturnedQuantities'
import { restoreReturnLine } from './restoreReturnLine'
import { chooseRefund } from './returnType'
import { SOLD_LIMIT_MS } from './searchDocuments'

/**
 * Both loaders answer in this shape, so the steps after them need not know where the sale was
 * found.
 */
interface SoldDocument {
  lines: DocumentProductRecord[]
  idVipMember: string | null
}

/** Fetches the lines of a sold document, for the operator to choose what comes back. */
export function loadDocumentForReturn(document: FoundDocument): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isOnPortal = getState().HelperSettings.saleReturn.searchDocumentsOnPortal
    if (isOnPortal) dispatch(setLoading(true, 'Buscando a venda no Portal...'))
    try {
      const { lines, idVipMember } = isOnPortal ? await loadFromPortal(document) : await loadFromHere(document)
      const returned = await readReturnedQuantities(document)
      const offered = lines.map(line => offerLine(line, returned))
      // The size check matters for a document without lines: every() is true for an empty list,
      // and it would be reported as fully returned although nothing came back.
      if (returned.size > 0 && offered.every(line => line.quantity === 0)) {
        throw new Error('Todos os produtos desta venda já foram devolvidos.')
      }
      // A lone line is selected in advance. Lines with nothing left still count here: of two lines
      // with one used up, neither is preselected.
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_CONFIRMING_PRODUCTS_FOR_RETURN,
          productListForReturn: offered.map(line => ({ ...line, selected: offered.length === 1 })),
          returnIdVipMember: idVipMember,
          returnOriginDocument: summarizeOrigin(document),
        }),
      )
    } catch (error) {
      // The error ends here as a message in the state, so the promise resolves even when loading
      // failed.
      dispatch(updateSaleReducer({ interactiveError: getErrorMessage(error) }))
    } finally {
      if (isOnPortal) dispatch(setLoading(false))
    }
  }
}

function offerLine(line: DocumentProductRecord, returned: Map<number, number>): ReturnProduct {
  const sold_quantity = parsePositiveNumber(line.quantity) ?? 0
  // Rounding removes the noise of binary fractions: 0.3 sold less 0.1 returned gives
  // 0.19999999999999998, which becomes 0.2. The map has numeric keys, hence Number() for a
  // sequential that may be text. Below, a negative rest is raised to 0.
  const left = roundDecimals(sold_quantity - (returned.get(Number(line.sequential)) ?? 0), 6)
  return {
    ...line,
    complements: parseJsonObject(line.complements),
    quantity: Math.max(0, left),
    sold_quantity,
  }
}

async function loadFromHere({ iddocument, id_vip_member }: FoundDocument): Promise<SoldDocument> {
  const lines = await db.documentproduct.where('iddocument').equals(iddocument).sortBy('sequential')
  return { lines, idVipMember: id_vip_member ?? null }
}

/** A sold line as the Portal answers it. Its numbers may be texts: they are read when the line comes into the sale. */
const SoldLine = v.custom<DocumentProductRecord>(
  line => isRecord(line) && parseNumber(line.quantity) !== null && parseNumber(line.price) !== null,
)
/**
 * A null or absent document passes the check, so that loadFromPortal can report it as a sale not
 * found.
 */
const SoldAnswer = v.object({
  document: v.nullish(
    v.object({
      id_vip_member: OptionalText,
      documentproduct: v.array(SoldLine),
    }),
  ),
})

async function loadFromPortal(found: FoundDocument): Promise<SoldDocument> {
  const document = found.__iddocument ? await fetchSoldDocument(found.__iddocument) : undefined
  if (!document) throw new Error('Venda não encontrada no Portal. Pesquise a venda novamente.')
  // Compared as numbers, because as texts "10" would come before "2".
  const lines = document.documentproduct.sort((a, b) => Number(a.sequential) - Number(b.sequential))
  return { lines, idVipMember: document.id_vip_member ?? found.id_vip_member ?? null }
}

/**
 * The await stands inside the try, so a rejected request is caught here too and gets the message
 * for the operator.
 */
async function fetchSoldDocument(iddocument: string) {
  try {
    return readAnswer(SoldAnswer, await server.get('/document/load', { iddocument }, { timeout: SOLD_LIMIT_MS }))
      .document
  } catch (error) {
    throw new Error(`Não foi possível buscar a venda no Portal: ${describePortalFailure(error)}`)
  }
}

function summarizeOrigin(document: FoundDocument): ReturnOriginDocument {
  return {
    iddocument: document.iddocument ?? null,
    document_number: document.document_number ?? null,
    model: document.model ?? null,
    status: document.status ?? null,
    cancelled: document.cancelled ?? null,
    sale_key: document.sale_key ?? null,
    sale_protocol: document.sale_protocol ?? null,
    fiscal_status: document.fiscal_status ?? null,
    customer_cpf_cnpj: document.customer_cpf_cnpj ?? null,
  }
}

/** Starts the return of the chosen lines. A second press while it starts changes nothing. */
export function confirmProductsForReturn(): AppThunk<Promise<void>> {
  return runSaleCommand(startReturn(), { joinAs: 'confirmProductsForReturn' })
}

function startReturn(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productListForReturn, returnIdVipMember, returnOriginDocument } = getState().SceneSale
    // A line with nothing left is dropped even if it is selected.
    const productList = productListForReturn.filter(line => line.selected && line.quantity > 0).map(restoreReturnLine)
    if (productList.length === 0) {
      showFastMessage('Marque ao menos um produto para devolver.', 'warning')
      return
    }
    // The chosen values were read above, before this reset. It has to finish before the next
    // dispatch, so that it cannot clear the return being written.
    await dispatch(resetSaleState())
    dispatch(
      updateSaleReducer({
        operation: OPERATION_SALE_RETURN,
        productList,
        idVipMember: returnIdVipMember,
        returnOriginDocument,
        // More or less of a line comes back at its share of what was paid.
        productListForReturn,
      }),
    )
    await dispatch(decideReturnNfe(returnOriginDocument))
  }
}

/** A return of a sale with an authorized document may need one of its own. */
function decideReturnNfe(origin: ReturnOriginDocument | null): AppThunk<Promise<void>> {
  // Each path leads to chooseRefund once: directly, or through the button that the operator
  // presses in the dialog.
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    const mode = settings.fiscal.nfeOnSaleReturnMode
    const goOn = () => dispatch(chooseRefund())
    if (!settings.fiscal.active || !mode || mode === 'disabled') return goOn()

    if (isNfeOnSaleReturnAsked(origin, settings)) {
      const issue = () => {
        dispatch(updateSaleReducer({ returnNfeRequested: true }))
        return goOn()
      }
      dispatch(
        dialogShow({
          title: 'Emitir NF-e de devolução?',
          text: 'A venda original tem nota fiscal autorizada. A NF-e de devolução (modelo 55) referencia essa nota e exige o cliente identificado por CPF ou CNPJ, com cadastro completo.',
          buttons: [
            { text: 'Sem NF-e', icon: 'times', hotkey: 'enter', onClick: goOn },
            { text: 'Emitir NF-e de devolução', color: 'success', icon: 'file-invoice', onClick: issue },
          ],
        }),
      )
      // Without this return the refund would be chosen while the question is still open.
      return
    }
    // Three outcomes: the NF-e is requested without asking, the operator is told that the origin
    // has no authorized document, or an authorized origin that needs none goes on silently.
    if (shouldIssueNfeOnSaleReturn(origin, settings)) dispatch(updateSaleReducer({ returnNfeRequested: true }))
    else if (!isAuthorizedFiscalDocument(origin)) {
      const text = 'A venda original não tem nota fiscal autorizada: a devolução sai sem NF-e de devolução.'
      showFastMessage(text, 'warning', 8000)
    }
    await goOn()
  }
}
