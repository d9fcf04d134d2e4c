/*
 * Bills a 99Food order on this terminal once the Portal has answered a claim for it. A row that
 * already names a document skips the claim; a failed request or a claim that is not granted
 * becomes a refusal, made of a coded failure for the caller and a dialog for the operator.
 * Otherwise an attempt id is put on the order link of the sale, and the common billing in
 * billDeliveryOrder takes over with the loader defined here.
 */
import type { DialogRequest } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import {
  claimDocument,
  type Food99ClaimAnswer,
  logSilentPortal,
  nameOtherTerminal,
} from '@/delivery/food99/documentClaim'
import { createFood99Instance, type Food99Integration } from '@/delivery/food99/Food99Integration'
import { showReportedDocument } from '@/delivery/food99/linkFood99Document'
import { normalizeFood99Order } from '@/delivery/food99/normalizeFood99Order'
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { type CodedError, createCodedError, getErrorMessage, toError } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import type { Food99OrderRecord } from '@/type/database'
import { billDeliveryOrder } from './billDeliveryOrder'
import type { BillingFailure, BillingOptions } from './DeliveryBillingRequest'

/**
 * Used as the message of the coded failure and also, followed by an invitation to try again, as
 * the dialog text when the Portal sent no message of its own.
 */
const PORTAL_SILENT =
  'Sem comunicação com o Portal: não é possível garantir que o cupom não foi emitido em outro caixa.'

/** Why this terminal may not bill the order now. */
interface Refusal {
  /**
   * Goes back to the caller in both modes, while the dialog is opened only for a billing that is
   * not external. A batch such as the cashier closing therefore works from the code alone.
   */
  failure: CodedError
  dialog: DialogRequest
}

/** Bills an order once the Portal has given this terminal its claim. `takeOver` starts the billing again, by force. */
export function billFood99Order(
  row: Food99OrderRecord,
  { force, ...options }: BillingOptions & { force?: boolean },
  takeOver: () => unknown,
): AppThunk<Promise<BillingFailure>> {
  return async dispatch => {
    const food99 = dispatch(createFood99Instance())
    const orderId = row.idfood99order
    const refuse = ({ failure, dialog }: Refusal) => {
      if (!options.isExternal) food99.dialog(dialog)
      return failure
    }
    food99.log(`Iniciando geração de documento para o pedido: ${safeStringify(row)}`)

    let claim: Food99ClaimAnswer | undefined
    try {
      // With a document on the row the claim stays undefined, neither refusal applies, and the id
      // reaches billDeliveryOrder as existingDocumentId.
      if (!row.iddocument) claim = await claimDocument(food99, orderId, { force })
    } catch (error) {
      return refuse(explainSilence(food99, orderId, error))
    }
    if (claim?.claimed === false) {
      return refuse(
        claim.reason === 'emitted'
          ? await explainEmission(food99, orderId, claim)
          : explainHolder(food99, orderId, claim, takeOver),
      )
    }

    // An attempt id that the claim already holds is used again, so a retry after a lost answer
    // writes under the id the Portal knows. Only without one is a new UUID made.
    const food99Order = { ...row, documentAttempt: claim?.documentAttempt ?? crypto.randomUUID() }
    return dispatch(
      billDeliveryOrder({
        ...options,
        integration: food99,
        providerLabel: '99Food',
        orderId,
        settings: food99.settings,
        // The call inside goes to the module function below, not to this property. The link is
        // added here because only this closure knows the attempt id; fillSale copies it into the
        // sale.
        loadOrder: async () => ({ ...loadOrder(row), saleOrderLink: { food99Order } }),
      }),
    )
  }
}

function loadOrder(row: Food99OrderRecord) {
  const order = normalizeFood99Order(row.detail, row)
  // A divergence does not stop the billing at this point: it is reported, and the order goes on
  // with its requiresReview flag set.
  if (order.requiresReview) {
    const text = `Total do pedido ${row.idfood99order} da 99Food não confere com os itens (diferença R$ ${order.totalDivergence.toFixed(2)}). A venda abre na tela para conferência. Totais: ${JSON.stringify(order.total)}`
    reportError('medium', 'food99-order', text)
  }
  return { order, existingDocumentId: row.iddocument ?? null }
}

function explainSilence(food99: Food99Integration, orderId: string, error: unknown): Refusal {
  logSilentPortal(food99, 'reivindicar a emissão', orderId, error)
  const text = isPortalMessage(error) ? escapeHtml(getErrorMessage(error)) : `${PORTAL_SILENT} Tente novamente.`
  // The failure keeps the fixed text whatever the dialog says, and takes over the cause of the
  // original error. The cashier closing looks at such a failure to tell a refusal by the Portal
  // from silence, which ends its round.
  return {
    failure: createCodedError('PORTAL_UNAVAILABLE', PORTAL_SILENT, toError(error).cause),
    dialog: { title: 'Não foi possível gerar o cupom', text },
  }
}

async function explainEmission(food99: Food99Integration, orderId: string, claim: Food99ClaimAnswer): Promise<Refusal> {
  const name = nameOtherTerminal(claim)
  // Awaited before the refusal is returned, so the dialog opens only after this has finished.
  await showReportedDocument(food99, orderId, claim)
  food99.log(`Pedido ${orderId} já tem cupom ${claim.documentId} emitido no caixa ${name}.`)
  return {
    failure: createCodedError('ALREADY_EMITTED', `Cupom já emitido no caixa ${name}.`),
    dialog: {
      title: 'Cupom já emitido',
      text: `O cupom fiscal deste pedido já foi emitido no caixa <b>${escapeHtml(name)}</b>.`,
    },
  }
}

/** A terminal that began to write the coupon may have emitted it: nobody takes over from that one. */
function explainHolder(
  food99: Food99Integration,
  orderId: string,
  claim: Food99ClaimAnswer,
  takeOver: () => unknown,
): Refusal {
  const name = nameOtherTerminal(claim)
  // With an attempt the time is the one at which writing began, otherwise the one of the claim. An
  // empty time drops the whole phrase from the dialog and from the log.
  const time = formatOrderTime(claim.documentAttempt ? claim.documentAttemptAt : claim.claimedAt, 'HH:mm')
  const who = `O caixa <b>${escapeHtml(name)}</b>`
  const when = time && ` às <b>${time}</b>`
  const logged = `caixa ${name}${time && ` às ${time}`}`
  if (claim.documentAttempt) {
    food99.log(
      `Emissão do pedido ${orderId} iniciada no ${logged} (tentativa ${claim.documentAttempt}) sem resultado informado.`,
    )
    // No buttons are passed here, so takeOver is not offered, although the code is the same as for
    // a claim without an attempt.
    return {
      failure: createCodedError('CLAIMED_ELSEWHERE', `Emissão iniciada no caixa ${name}, sem resultado informado.`),
      dialog: {
        title: 'Emissão iniciada em outro caixa',
        text: `${who} começou a gravar o cupom deste pedido${when} e o resultado ainda não foi confirmado.<br><br>Enquanto isso o pedido não pode ser emitido em outro caixa: ligue aquele caixa e abra o Quenvar nele (ele informa o cupom ou libera a emissão sozinho). Se o caixa foi perdido, acione o suporte.`,
      },
    }
  }
  food99.log(`Emissão do pedido ${orderId} reivindicada pelo ${logged}.`)
  return {
    failure: createCodedError('CLAIMED_ELSEWHERE', `Emissão em andamento no caixa ${name}.`),
    dialog: {
      title: 'Emissão em andamento em outro caixa',
      text: `${who} começou a emitir o cupom deste pedido${when} e ainda não informou o resultado.<br><br>Assumir só é aceito pelo Portal quando aquele caixa está há mais de 3 minutos sem dar sinal de vida (desligado, sem rede ou travado); depois de assumida, ele não consegue mais emitir o cupom deste pedido.`,
      buttons: [
        { text: 'Fechar', color: 'secondary', icon: 'times', hotkey: 'escape' },
        { text: 'Assumir a emissão', color: 'danger', icon: 'receipt', onClick: takeOver },
      ],
    },
  }
}
