import type { AppThunk } from '@/core/store'
import { showScreenPrint } from '@/device/print/showScreenPrint'
import { buildDocumentPrintout, printDocumentSafely } from '@/device/printout/printDocument'
import { hasDanfe, isDanfePrinted } from '@/fiscal/danfe'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'

/** Prints a stored document again; whoever had a coupon printed twice is on record. */
export function reprintDocument({ iddocument, operation }: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { fiscal, budget } = getState().HelperSettings
    const isBudget = operation === 'budget'
    if (!isBudget) {
      const iduserpermission = getState().SceneSale.documentReprintPermissionUser?.iduser ?? null
      registerSuspiciousAction('reprint-document', { iddocument, iduserpermission })
    }
    // The operator goes on while it prints; a printout on screen comes over that, and gives it back.
    dispatch(setInteractiveHuman(''))
    dispatch(
      updateSaleReducer({
        saleStatus: getState().SceneSale.initialSaleStatus,
        documentReprintPermissionUser: null,
      }),
    )
    if (isBudget && !parsePositiveNumber(budget.printViasNumber)) return
    const document = isDanfePrinted({ fiscal }) ? await db.document.get(iddocument) : undefined
    if (document && hasDanfe(document)) {
      // An NF-e also opens on screen, from where it can be sent: at once, since its sheet takes seconds.
      const content = await buildDocumentPrintout(getState(), iddocument, 'screen')
      if (content) dispatch(showScreenPrint(content, document))
    }
    await dispatch(printDocumentSafely(iddocument))
  }
}
