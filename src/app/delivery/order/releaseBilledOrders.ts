import { db } from '@/helper/Database/database'

/**
 * A cancelled coupon bills nothing: its order can get another one. Runs in the transaction that cancels, and answers how many
 * orders there were.
 */
export async function releaseBilledOrders(cancelledIds: readonly string[]): Promise<number> {
  const ids = [...cancelledIds]
  const released = [
    await db.ifoodorder
      .where('iddocument')
      .anyOf(ids)
      .modify({ iddocument: null, saleAttemptId: null, saleStartedAt: null }),
    await db.food99order.where('iddocument').anyOf(ids).modify({
      iddocument: null,
      documentdevice: null,
      documentinformpending: false,
      documentattempttransmitting: null,
    }),
  ]
  return released[0] + released[1]
}
