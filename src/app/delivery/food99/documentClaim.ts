/**
 * Every terminal of the store holds the same orders. The Portal lends one of them the right to emit an order's coupon, and
 * registers the id under which that coupon is written: its attempt.
 */

import * as v from 'valibot'
import { askPortal } from '@/delivery/order/askPortal'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { getErrorMessage } from '@/helper/Function/errors'
import { flag, recordOf, textOrNull } from '@/helper/Function/lenientFields'
import { escapeHtml } from '@/helper/Function/text'
import { readSavedSale } from '@/sale/state/savedSale'
import type { Food99SaleLink } from '@/type/SceneSale'
import type { Food99Integration } from './Food99Integration'
import { informFood99Document } from './informFood99Document'
import { showReportedDocument } from './linkFood99Document'

const INVALID_ANSWER = 'Resposta inválida do Portal ao reivindicar a emissão do cupom.'

/**
 * Strict where it matters: without a boolean `claimed` the parse fails and claimDocument throws. A
 * garbled answer must be read neither as owning the claim nor as having lost it.
 */
const ClaimAnswer = v.object({
  claimed: v.boolean(),
  reason: textOrNull,
  documentId: textOrNull,
  documentDevice: textOrNull,
  documentDeviceName: textOrNull,
  documentAttempt: textOrNull,
  documentAttemptAt: textOrNull,
  claimedAt: textOrNull,
})
export type Food99ClaimAnswer = v.InferOutput<typeof ClaimAnswer>

/**
 * Lenient, unlike ClaimAnswer, since the release has already been asked for when this is read.
 */
const ReleaseAnswer = recordOf({
  released: flag,
  linked: flag,
  documentId: textOrNull,
  documentDevice: textOrNull,
  documentAttempt: textOrNull,
})

/**
 * Prefers the readable name, then the device id, then a generic wording, so a message never shows
 * an empty terminal.
 */
export function nameOtherTerminal({ documentDeviceName, documentDevice }: Food99ClaimAnswer): string {
  return documentDeviceName ?? documentDevice ?? 'outro caixa'
}

/** `documentId` proposes an attempt; `force` takes the claim from a terminal that has gone silent. */
export function claimDocument(
  food99: Food99Integration,
  orderId: string,
  { force = false, documentId }: { force?: boolean; documentId?: string } = {},
): Promise<Food99ClaimAnswer> {
  // Claims and releases both go through food99.inTurn, which keeps the two from being started side
  // by side by this module.
  return food99.inTurn(async () => {
    const body = await askPortal('/food99/order-document-claim', { orderId, force, documentId }, INVALID_ANSWER)
    const answer = v.safeParse(ClaimAnswer, body)
    if (!answer.success) throw new Error(INVALID_ANSWER)
    return answer.output
  })
}

/** Keeps the claim of the open sale's order alive, and warns once when it was lost. */
export async function renewDocumentClaim(food99: Food99Integration): Promise<void> {
  // The sale in the state comes first; the saved sale counts only when the state holds no 99Food
  // order, so a sale not yet restored keeps its claim too.
  const orderId = (food99.getState().SceneSale.food99Order ?? readSavedSale()?.food99Order)?.idfood99order
  if (!orderId) return
  // logSilentPortal returns undefined, so a failed request ends the renewal at the next check.
  // Silence changes nothing: the order is neither marked as lost nor cleared.
  const claim = await claimDocument(food99, orderId).catch(error =>
    logSilentPortal(food99, 'renovar a reivindicação da emissão', orderId, error),
  )
  if (!claim) return
  if (claim.claimed) {
    // Forgetting the loss lets a later one warn again.
    food99.lostOrderIds.delete(orderId)
    return
  }
  const isEmitted = claim.reason === 'emitted'
  // The coupon was emitted on this very terminal, so nothing was lost to another one.
  if (isEmitted && claim.documentDevice === food99.ownDeviceId()) return
  // The other terminal's document is recorded before the warning, and again on later renewals,
  // because the check for an earlier warning comes after it.
  if (isEmitted) await showReportedDocument(food99, orderId, claim)
  const name = nameOtherTerminal(claim)
  food99.log(
    `Posse da emissão do pedido ${orderId} perdida para o caixa ${name} (${claim.reason}): a venda aberta aqui não poderá emitir o cupom.`,
  )
  // Renewals repeat while the sale is open. The log above is written on each loss reported, but
  // the cashier is warned once per order until the claim is regained.
  if (food99.lostOrderIds.has(orderId)) return
  food99.lostOrderIds.add(orderId)
  const text = isEmitted
    ? `O cupom do pedido da 99Food aberto nesta venda já foi emitido no caixa <b>${escapeHtml(name)}</b>.`
    : `O caixa <b>${escapeHtml(name)}</b> assumiu a emissão do pedido da 99Food aberto nesta venda.`
  food99.fastMessage(`${text} Cancele esta venda.`, 'warning', 10_000)
}

/**
 * The undefined result is deliberate: used in a catch, it turns a failed request into "no answer"
 * for the caller.
 */
export function logSilentPortal(food99: Food99Integration, action: string, orderId: string, error: unknown): undefined {
  food99.log(`Sem resposta do Portal ao ${action} do pedido ${orderId}: ${getErrorMessage(error)}`)
}

/** From here on the tax authority may know the attempt, and the claim stays with this terminal. */
export function markAttemptTransmitting(food99: Food99Integration, orderId: string, attempt: string): Promise<void> {
  // This mark is what attemptTransmissionStarted reads later; once set, releaseSaleClaim keeps the
  // claim.
  return food99.updateDbOrder(orderId, { documentattempttransmitting: attempt })
}

/**
 * Gives back the claim of an order whose sale ended without a document, unless its attempt became a coupon or may have become
 * one. Never fails.
 */
export function releaseSaleClaim(food99: Food99Integration, link: Food99SaleLink): Promise<void> {
  // Check and release run in the same turn, so another claim queued through inTurn does not come
  // between them.
  const release = async () => {
    if (await isSafeToRelease(food99, link)) await releaseDocumentClaim(food99, link)
  }
  return food99
    .inTurn(release)
    .catch(error =>
      food99.log(
        `Falha ao liberar a reivindicação da emissão do pedido ${link.idfood99order}: ${getErrorMessage(error)}`,
      ),
    )
}

/**
 * The order of the checks matters. A registered coupon is reported instead of released; a
 * transmission that began keeps the claim, its outcome being unknown; only then may the claim go.
 * Releasing earlier could let a second terminal emit another coupon for the same order.
 */
async function isSafeToRelease(food99: Food99Integration, link: Food99SaleLink): Promise<boolean> {
  const { idfood99order: orderId, documentAttempt: attempt } = link
  // The attempt is the id under which the coupon is written, so it is also the key of the local
  // document. A sale without an attempt has none to look up.
  const document = attempt ? await db.document.get(attempt) : undefined
  if (document && isDocumentRegistered(document)) {
    food99.log(
      `Venda do pedido ${orderId} encerrada, mas a tentativa ${attempt} já é um cupom gravado neste caixa: informando o vínculo em vez de liberar.`,
    )
    await informFood99Document(food99, orderId, document.iddocument)
    return false
  }
  const started = await attemptTransmissionStarted(link)
  if (started) {
    // The started attempt may come from an earlier sale of the same order. If this sale used B and
    // the mark says A, the log names both.
    const other = attempt && attempt !== started ? ` (esta venda usava a identidade ${attempt})` : ''
    food99.log(
      `Venda do pedido ${orderId} encerrada sem cupom numerado, mas a transmissão da tentativa ${started} foi iniciada neste caixa${other}: resultado desconhecido, a emissão fica com este caixa (não libera).`,
    )
    return false
  }
  // Reached with a local record that is not registered and no sign of transmission: it is a
  // leftover, not a coupon, and does not hold the claim.
  if (document) {
    food99.log(
      `Venda do pedido ${orderId} encerrada: a tentativa ${attempt} tem um registro local sem numeração fiscal e nunca foi transmitida (não é cupom); liberando a emissão.`,
    )
  }
  return true
}

/** The attempt whose transmission began on this terminal, if any. */
async function attemptTransmissionStarted({ idfood99order, documentAttempt }: Food99SaleLink): Promise<string | null> {
  // The mark on the order wins, even when it names an attempt other than this sale's. Without it,
  // a fiscal reservation stored under "document:" plus the attempt also counts as a start.
  const marked = (await db.food99order.get(idfood99order))?.documentattempttransmitting
  if (marked || !documentAttempt) return marked ?? null
  return (await db.fiscalreservation.get(`document:${documentAttempt}`)) ? documentAttempt : null
}

async function releaseDocumentClaim(food99: Food99Integration, link: Food99SaleLink): Promise<void> {
  const { idfood99order: orderId, documentAttempt } = link
  const refused = `Pedido ${orderId}: o Portal não liberou a emissão —`
  const body = await askPortal('/food99/order-document-release', { orderId, documentAttempt })
  const answer = v.parse(ReleaseAnswer, body)
  // The Portal already links a coupon to the order, so its document is recorded here instead of
  // treating the order as free.
  if (answer.linked && answer.documentId) {
    food99.log(`${refused} o cupom ${answer.documentId} da tentativa já está na nuvem; vínculo gravado.`)
    await showReportedDocument(food99, orderId, answer)
  } else if (!answer.released && answer.documentAttempt) {
    // Logs both identities, since a release can be refused because the registered attempt is not
    // the one this sale used.
    const own = documentAttempt ? `usava a identidade ${documentAttempt}` : 'não tinha identidade de tentativa'
    food99.log(`${refused} a tentativa ${answer.documentAttempt} continua registrada (esta venda ${own}).`)
  }
}
