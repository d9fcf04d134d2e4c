import type { Table } from 'dexie'
import { askAgain, setNotices } from '@/core/dialog/noticeQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { Notice } from '@/core/slices/HelperNotices'
import { playSound } from '@/helper/Function/playSound'
import { logFailure } from '@/helper/Function/report/logFailure'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { getOrderId, listRecentOrders, type OrderRow } from './listOrders'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

/** What only the store can answer about an order. */
export interface OrderQuestion<Row> {
  isOpen: (row: Row) => boolean | Promise<boolean>
  ask: (row: Row) => Notice
}

/** Says all that the marketplace's orders wait for now. */
export async function askOrderQuestions<Row extends OrderRow>(
  { dispatch, provider }: MarketplaceIntegration,
  table: Table<Row, string>,
  questions: readonly OrderQuestion<Row>[],
  getWantedTime?: (row: Row) => string | null,
): Promise<void> {
  const answer = async (dialogId: string, button: DialogButton) => {
    try {
      await button.onClick?.()
    } catch (error) {
      if (!isRefused(error)) dispatch(askAgain(dialogId))
      throw error
    }
  }
  try {
    const open: Notice[] = []
    for (const row of await listRecentOrders(table, getWantedTime)) {
      for (const { isOpen, ask } of questions) {
        if (!(await isOpen(row))) continue
        const { buttons, ...notice } = ask(row)
        open.push({
          ...notice,
          buttons: buttons?.map(button => ({ ...button, onClick: () => answer(notice.dialogId, button) })),
          // Somebody may have answered it on the list.
          async stillHolds() {
            const current = await table.get(getOrderId(row))
            return current !== undefined && isOpen(current)
          },
        })
      }
    }
    if (dispatch(setNotices(provider, open)).length > 0) playSound('notificationLong')
  } catch (error) {
    logFailure('As perguntas sobre os pedidos não foram feitas:', error)
  }
}

/** The marketplace has answered, and will answer the same again. */
function isRefused(error: unknown): boolean {
  const response = error instanceof Error ? error.cause : null
  const status = getHttpStatus(error) ?? getHttpStatus({ response })
  return status !== null && status < 500
}
