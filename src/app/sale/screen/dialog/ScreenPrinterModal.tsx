import { Modal } from '@/core/kit/Modal'
import { Text } from '@/core/kit/Text'
import { useAppState } from '@/core/store'
import {
  SALEMODEL_TRADITIONAL,
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'

/** A printout on screen instead of on paper. The keys of the sale close it. */
export function ScreenPrinterModal() {
  const isShown = useAppState(({ SceneSale: { saleStatus, lastSaleStatus }, HelperSettings }) => {
    if (saleStatus === STATUS_WAITING_SCREEN_PRINTER) return true
    return (
      HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL &&
      saleStatus === STATUS_WAITING_CUSTOMER_EMAIL &&
      lastSaleStatus !== STATUS_CONFIRMING_DOCUMENT_PRINT
    )
  })
  const content = useAppState(state => state.SceneSale.printerScreenContent)
  return (
    <Modal show={isShown} size="sm" className="ScreenPrinterModal" ownsKeyboard={false}>
      <Text as="div">{typeof content === 'string' ? content : ''}</Text>
    </Modal>
  )
}
