/*
 * Takes in an iFood order or an update of one, stores it and refreshes the order list. The input
 * is checked before anything is written, and only an order that wasn't stored yet rings and shows
 * a message. For groceries, the picked items are merged into the detail before it is saved.
 */
import * as v from 'valibot'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { refreshIFoodOrderList } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isRecord } from '@/helper/Function/json'
import { filledText, parseJsonOrDefault } from '@/helper/Function/lenientFields'
import { playSound } from '@/helper/Function/playSound'
import { escapeHtml } from '@/helper/Function/text'
import { applyVirtualBag, keepPreviousItems } from './applyVirtualBag'
import { type RawIFoodDetail, readIFoodDetail } from './IFoodOrderDetail'

const News = v.object({
  orderId: filledText,
  status: filledText,
  detail: v.custom<RawIFoodDetail>(isRecord),
  concludedWithoutIFood: v.optional(v.unknown()),
})

/** Stores a grocery order, which reaches the store through the Portal, or the news of one. */
export function receiveIFoodOrder(input: unknown): AppThunk<Promise<{ received: true }>> {
  return async dispatch => {
    if (!v.is(News, input)) throw new Error('Pedido do iFood sem orderId, status ou detalhes.')
    const { orderId, status, detail, concludedWithoutIFood } = v.parse(News, input)
    // Reading and writing share one transaction, so two messages about the same order can't both
    // find it missing and both announce it.
    const isNew = await db.transaction('rw', db.ifoodorder, async () => {
      const stored = await db.ifoodorder.get(orderId)
      // A put replaces the whole row, so the stored fields are spread first; otherwise an update
      // would lose the document link and the creation time. locallyconcluded changes only when the
      // message carries concludedWithoutIFood.
      await db.ifoodorder.put({
        ...(stored ?? { idifoodorder: orderId, created: trustedNow() }),
        status,
        detail: JSON.stringify(detail.category === 'GROCERY' ? withPickedItems(detail, stored?.detail) : detail),
        ...(concludedWithoutIFood !== undefined && { locallyconcluded: concludedWithoutIFood === true }),
      })
      return !stored
    })
    await dispatch(refreshIFoodOrderList())
    if (isNew) {
      playSound('notificationLong')
      showFastMessage(`Novo pedido iFood Mercado: ${escapeHtml(readIFoodDetail(detail).displayId)}`, 'info')
    }
    return { received: true }
  }
}

/** News without a bag must not bring back the items as they were ordered. */
function withPickedItems({ virtualBag, ...detail }: RawIFoodDetail, storedDetail: unknown): RawIFoodDetail {
  // The bag is left out of the stored detail. Both helpers change the detail in place, which is
  // why it is returned afterwards.
  if (!applyVirtualBag(detail, virtualBag)) keepPreviousItems(detail, parseJsonOrDefault(storedDetail, null))
  return detail
}
