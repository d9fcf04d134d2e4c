import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { createCodedError, toError } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import type { Food99SaleLink } from '@/type/SceneSale'
import { claimDocument, type Food99ClaimAnswer, logSilentPortal, nameOtherTerminal } from './documentClaim'
import type { Food99Integration } from './Food99Integration'
import { informFood99Document } from './informFood99Document'
import { showReportedDocument } from './linkFood99Document'

/** The order's coupon exists, or another terminal emits it: the sale is to be discarded. */
export class LostFood99ClaimError extends Error {
  override name = 'LostFood99ClaimError'

  constructor(
    readonly code: 'ALREADY_EMITTED' | 'CLAIMED_ELSEWHERE',
    readonly title: string,
    finding: string,
    /** Another checkout bills the order: what its customer has paid here goes back to him. */
    readonly isElsewhere: boolean,
  ) {
    super(`${finding} Esta venda foi descartada.`)
  }
}

/**
 * Claims the order once more, just before its sale is stored. Answers the id under which the document must be written;
 * throws when the claim is lost or the Portal is silent.
 */
export async function registerFood99DocumentAttempt(food99: Food99Integration, link: Food99SaleLink): Promise<string> {
  const { idfood99order: orderId, documentAttempt: proposed = crypto.randomUUID() } = link
  const claim = await claimDocument(food99, orderId, { documentId: proposed }).catch(error => {
    logSilentPortal(food99, 'registrar a tentativa de emissão', orderId, error)
    throw createCodedError(
      'PORTAL_UNAVAILABLE',
      'Sem comunicação com o Portal: não é possível garantir que o cupom deste pedido da 99Food não foi emitido em outro caixa. Tente novamente.',
      toError(error).cause,
    )
  })
  if (!claim.claimed) throw await describeLostFood99Claim(food99, orderId, claim)

  const attempt = claim.documentAttempt ?? proposed
  if (attempt !== proposed) {
    food99.log(
      `Pedido ${orderId}: o Portal já tinha a tentativa ${attempt} deste caixa (esta venda propôs ${proposed}); o cupom usa a tentativa registrada.`,
    )
  }
  if (!isDocumentRegistered(await db.document.get(attempt))) return attempt
  await informFood99Document(food99, orderId, attempt)
  const finding = 'O cupom deste pedido da 99Food já foi gravado neste caixa numa tentativa anterior.'
  throw new LostFood99ClaimError('ALREADY_EMITTED', 'Cupom já emitido', finding, false)
}

/** Also links the order to the other terminal's coupon, when there already is one. */
export async function describeLostFood99Claim(
  food99: Food99Integration,
  orderId: string,
  claim: Food99ClaimAnswer,
): Promise<LostFood99ClaimError> {
  const name = nameOtherTerminal(claim)
  if (claim.reason !== 'emitted') {
    food99.log(`Pedido ${orderId}: emissão assumida pelo caixa ${name}; esta venda não será emitida.`)
    const finding = `O caixa ${name} assumiu a emissão do cupom deste pedido da 99Food.`
    return new LostFood99ClaimError('CLAIMED_ELSEWHERE', 'Emissão assumida por outro caixa', finding, true)
  }
  await showReportedDocument(food99, orderId, claim)
  food99.log(`Pedido ${orderId}: cupom ${claim.documentId} já emitido no caixa ${name}; esta venda não será emitida.`)
  const title = claim.documentDevice ? 'Cupom já emitido em outro caixa' : 'Cupom já emitido'
  return new LostFood99ClaimError(
    'ALREADY_EMITTED',
    title,
    `O cupom deste pedido da 99Food já foi emitido no caixa ${name}.`,
    claim.documentDevice !== food99.ownDeviceId(),
  )
}

export function showLostFood99ClaimDialog({ title, message }: LostFood99ClaimError): AppThunk {
  return dialogShow({ title, text: escapeHtml(message) })
}
