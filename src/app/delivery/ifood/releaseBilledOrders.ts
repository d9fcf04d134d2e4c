import { db } from '@/helper/Database/database'

/** A cancelled coupon bills nothing: its iFood order can get another one. Runs in the transaction that cancels. */
export async function releaseBilledOrders(cancelledIds: readonly string[]): Promise<void> {
  await db.ifoodorder
    .where('iddocument')
    .anyOf([...cancelledIds])
    .modify({ iddocument: null, saleAttemptId: null, saleStartedAt: null })
}
