import type { Table } from 'dexie'
import { forgetNotice, setNotices } from '@/core/dialog/noticeQueue'
import type { Notice } from '@/core/slices/HelperNotices'
import { playSound } from '@/helper/Function/playSound'
import { logFailure } from '@/helper/Function/report/logFailure'
import { isRefusal } from '@/order/production/kitchenOrders'
import { getOrderId, listRecentOrders, type OrderRow } from './listOrders'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

/** What only the store can answer about an order; false where it has nothing to answer. */
export type OrderQuestion<Row> = (row: Row) => Notice | false | Promise<Notice | false>

/** Says all that the marketplace's orders wait for now. */
export async function askOrderQuestions<Row extends OrderRow>(
  { dispatch, provider }: MarketplaceIntegration,
  table: Table<Row, string>,
  questions: readonly OrderQuestion<Row>[],
  getWantedTime?: (row: Row) => string | null,
): Promise<void> {
  const ask = async (row: Row, question: OrderQuestion<Row>): Promise<Notice[]> => {
    const notice = await question(row)
    if (!notice) return []
    const buttons = notice.buttons?.map(button => ({
      ...button,
      async onClick() {
        try {
          await button.onClick?.()
        } catch (error) {
          // A refusal would be the same again; without any reply nobody has answered.
          if (!isRefusal(error)) dispatch(forgetNotice(notice.dialogId))
          throw error
        }
      },
    }))
    // Somebody may have answered it on the list.
    const stillHolds = async () => {
      const current = await table.get(getOrderId(row))
      return current !== undefined && Boolean(await question(current))
    }
    return [{ ...notice, buttons, stillHolds }]
  }
  try {
    const rows = await listRecentOrders(table, getWantedTime)
    const open = await Promise.all(rows.flatMap(row => questions.map(question => ask(row, question))))
    if (dispatch(setNotices(provider, open.flat()))) playSound('notificationLong')
  } catch (error) {
    logFailure('As perguntas sobre os pedidos não foram feitas:', error)
  }
}
