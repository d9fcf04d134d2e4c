/*
 * Carries out order actions and queries for 99Food by asking the Portal, and keeps the local
 * `food99order` rows in step with the answers. An action waits for the Portal's answer, then
 * patches the stored row and refreshes the list, so a request that throws leaves the row as it
 * was. Queries pass through `ask`, which checks the answer against a valibot schema before a
 * method uses it. The instance is kept in the store, so callers of `createFood99Instance` share
 * its set of lost orders and its queue of turns.
 */
import * as v from 'valibot'
import { HelperFood99 } from '@/core/slices/HelperFood99'
import type { AppThunk } from '@/core/store'
import { askPortalInWords } from '@/delivery/order/askPortal'
import { withAnswer } from '@/delivery/order/customerRequests'
import { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'
import { refreshFood99OrderList } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isRecord } from '@/helper/Function/json'
import { filledText, flag, number, recordOf, text, textOrNull } from '@/helper/Function/lenientFields'
import type { Food99OrderRecord } from '@/type/database'
import { MERCHANT } from './normalizeFood99Order'

/**
 * A missing or null list becomes an empty one, so `fetchCancellationReasons` can filter it without
 * a check.
 */
const ReasonsAnswer = v.object({
  reasons: v.nullish(v.array(v.object({ id: filledText, description: text, merchantDeliveryOnly: flag })), []),
})
export type Food99CancellationReason = v.InferOutput<typeof ReasonsAnswer>['reasons'][number]

const StatusAnswer = v.object({
  known: v.boolean(),
  status: textOrNull,
  confirmation: textOrNull,
  concludedWithoutFood99: flag,
  documentId: v.optional(textOrNull),
  documentDevice: textOrNull,
})

/**
 * `detail` is let through unchecked here; `updateOrderDetail` tests it together with `httpcode`
 * before storing it.
 */
const DetailAnswer = recordOf({ httpcode: number, detail: v.optional(v.unknown()), message: text })

export interface ItemCancellation {
  appItemId: string
  mduId: string
  cancelAmount: number
}

type Changes = Partial<Food99OrderRecord>

interface OrderAction {
  action: string
  data?: object | null
  failure: string
  /** What the action makes of the row, without waiting for the Portal's next message. */
  mirror?: (row: Food99OrderRecord) => Changes
}

export const updateHelperFood99 = HelperFood99.updateReducer

/** Answers the one integration of this run; the first call creates it. */
export function createFood99Instance(): AppThunk<Food99Integration> {
  // There is no await between the look into the store and the dispatch, so two callers can't each
  // create an instance.
  return (dispatch, getState) => {
    const known = getState().HelperFood99.instance
    if (known instanceof Food99Integration) return known
    const instance = new Food99Integration(dispatch, getState)
    dispatch(updateHelperFood99({ instance }))
    return instance
  }
}

/** The terminal's line to 99Food, which always goes through the Portal. */
export class Food99Integration extends MarketplaceIntegration {
  readonly provider = 'food99'
  /** Orders of open sales whose claim was lost, which the operator has read. */
  readonly lostOrderIds = new Set<string>()
  /**
   * The tail of the queue in `inTurn`. It must never reject, or the work chained to it would be
   * skipped.
   */
  private lastTurn: Promise<unknown> = Promise.resolve()

  get settings() {
    return this.getState().HelperSettings.food99
  }

  ownDeviceId(): string | null {
    return this.getState().HelperSettings.server.deviceId ?? null
  }

  confirmOrder(orderId: string): Promise<void> {
    return this.portalOrderAction(orderId, {
      action: 'confirm',
      failure: 'Erro ao confirmar o pedido na 99Food.',
      mirror: () => ({ status: 'CONFIRMED', confirmation: 'CONFIRMED' }),
    })
  }

  readyOrder(orderId: string): Promise<void> {
    const failure = 'Erro ao informar que o pedido está pronto na 99Food.'
    return this.portalOrderAction(orderId, { action: 'ready', failure, mirror: () => ({ status: 'READY' }) })
  }

  deliveredOrder(orderId: string): Promise<void> {
    const failure = 'Erro ao informar a entrega do pedido na 99Food.'
    return this.portalOrderAction(orderId, { action: 'delivered', failure, mirror: () => ({ status: 'DELIVERED' }) })
  }

  /**
   * Has no mirror: the row only loses its error message and gets a new `updated` time.
   */
  payConfirmOrder(orderId: string): Promise<void> {
    const failure = 'Erro ao confirmar o recebimento do dinheiro na 99Food.'
    return this.portalOrderAction(orderId, { action: 'payConfirm', failure })
  }

  cancelOrder(orderId: string, reasonId: number, reason = '', description = ''): Promise<void> {
    return this.portalOrderAction(orderId, {
      action: 'cancel',
      data: { reasonId, reason: reason || null },
      failure: 'Erro ao cancelar o pedido na 99Food.',
      // Only `reason` goes to the Portal; `description` serves the stored text. 'Loja fechada' and
      // 'sem luz' give 'Loja fechada: sem luz', one alone stands without the colon, and neither
      // gives null.
      mirror: () => ({
        status: 'CANCELLED',
        cancellationreason: [description, reason].filter(Boolean).join(': ') || null,
      }),
    })
  }

  answerCancellation(orderId: string, accept: boolean, reason = ''): Promise<void> {
    return this.portalOrderAction(orderId, {
      action: accept ? 'acceptCancellation' : 'denyCancellation',
      data: reason ? { reason } : null,
      failure: `Erro ao ${accept ? 'aceitar' : 'recusar'} o cancelamento do pedido na 99Food.`,
      // A refusal spreads `false`, which adds nothing, so the status stays. An acceptance keeps a
      // cancellation reason the row already has.
      mirror: row => ({
        cancelrequest: withAnswer(row.cancelrequest, accept),
        ...(accept && {
          status: 'CANCELLED',
          cancellationreason: row.cancellationreason || 'Cancelamento solicitado pelo consumidor',
        }),
      }),
    })
  }

  /**
   * `reasonId` and `reason` only travel with a refusal; an acceptance ignores them.
   */
  answerRefund(orderId: string, accept: boolean, reasonId = '', reason = ''): Promise<void> {
    return this.portalOrderAction(orderId, {
      action: accept ? 'acceptRefund' : 'denyRefund',
      data: accept ? null : { reasonId: reasonId || null, reason },
      failure: `Erro ao ${accept ? 'aceitar' : 'recusar'} o reembolso do pedido na 99Food.`,
      mirror: row => ({ refundrequest: withAnswer(row.refundrequest, accept) }),
    })
  }

  /** `soldOut` marks their products in 99Food's catalogue: 0 not at all, 1 for today, 2 for good. */
  cancelItems(orderId: string, items: readonly ItemCancellation[], soldOut = 0): Promise<void> {
    const failure = 'Erro ao cancelar itens do pedido na 99Food.'
    return this.portalOrderAction(orderId, { action: 'cancelItems', data: { items, soldOut }, failure })
  }

  async fetchCancellationReasons(orderId: string, deliveryType?: string): Promise<Food99CancellationReason[]> {
    const failure = 'Erro ao obter os motivos de cancelamento da 99Food.'
    const { reasons } = await ask('/food99/cancellation-reasons', orderId, ReasonsAnswer, failure)
    // Without a delivery type no reason is dropped, just as for `MERCHANT`. Other types lose the
    // reasons marked `merchantDeliveryOnly`.
    return reasons.filter(reason => !deliveryType || deliveryType === MERCHANT || !reason.merchantDeliveryOnly)
  }

  fetchOrderStatus(orderId: string) {
    return ask('/food99/order-status', orderId, StatusAnswer, 'Erro ao consultar o status do pedido na nuvem.')
  }

  async updateOrderDetail(orderId: string): Promise<void> {
    const failure = 'Erro ao obter os detalhes do pedido da 99Food.'
    const { httpcode, detail, message } = await ask('/food99/order-detail', orderId, DetailAnswer, failure)
    // Throws before the write, so a failed reading leaves the stored detail in place. The answer's
    // own message goes before the general one.
    if (httpcode !== 200 || !isRecord(detail)) throw new Error(message || failure)
    await this.updateDbOrder(orderId, { detail: JSON.stringify(detail) })
    await this.refreshList()
  }

  async updateDbOrder(orderId: string, changes: Changes): Promise<void> {
    // `updated` comes after the spread, so a value in `changes` can't replace the trusted time.
    await db.food99order.update(orderId, { ...changes, updated: trustedNow() })
  }

  refreshList(): Promise<void> {
    return this.dispatch(refreshFood99OrderList())
  }

  /** Runs claims and releases one after the other: a late release would free the next claim. */
  inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    // `work` must not await another `inTurn` of the same instance: the inner turn would wait for
    // the outer one, which waits for it. If a claim fails, the release queued behind it still
    // runs, because the tail swallows the error.
    const turn = this.lastTurn.then(work)
    this.lastTurn = turn.catch(() => undefined) // the caller has the failure
    return turn
  }

  private async portalOrderAction(orderId: string, { action, data = null, failure, mirror }: OrderAction) {
    await askPortalInWords('/food99/order-action', { orderId, action, data }, failure)
    // Read after the answer, so `mirror` builds on what the row holds now and not on its state
    // before the request.
    const row = await db.food99order.get(orderId)
    // The Portal has accepted the action by now, so an order without a local row counts as done
    // and not as a failure.
    if (!row) return
    await this.updateDbOrder(orderId, { errormessage: null, ...mirror?.(row) })
    await this.refreshList()
  }
}

async function ask<Shape extends v.GenericSchema>(path: string, orderId: string, shape: Shape, failure: string) {
  const answer = v.safeParse(shape, await askPortalInWords(path, { orderId }, failure))
  // The caller gets the readable failure text instead of valibot's list of issues.
  if (!answer.success) throw new Error(failure)
  return answer.output
}
