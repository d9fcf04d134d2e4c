import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { addPayment } from '@/payment/entry/addPayment'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'
import './pixQrCode.css'

/** The code that the customer pays with the bank's app. The shop's own code is paid when the cashier says so. */
export function PixQrCodeDialog() {
  const dispatch = useAppDispatch()
  const image = useAppState(state => state.SceneSale.paymentQrCodeContent)
  const isStoreKey = useAppState(state => !state.SceneSale.paymentQrCodeId)
  return (
    <StatusDialog
      status={STATUS_WAITING_QRCODE_PAYMENT}
      when={Boolean(image)}
      title="Pagamento via PIX"
      confirmText="Pagamento realizado"
      onConfirm={isStoreKey ? () => dispatch(confirmStaticPix()) : undefined}
    >
      {isStoreKey && <strong>Devido a problemas de internet, efetue o pagamento via PIX.</strong>}
      <img
        className="PixQrCode"
        alt="Código QR do Pix"
        src={image?.includes('data:image') ? image : `data:image/png;base64,${image}`}
      />
    </StatusDialog>
  )
}

function confirmStaticPix(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentQrCodeContent } = getState().SceneSale
    if (!paymentQrCodeContent) return
    // A second press finds no dialog.
    dispatch(updateSaleReducer({ paymentQrCodeContent: null }))
    const method = getState().HelperSettings.finance?.idpaymentmethodOfflinePix
    const isRefused = (await dispatch(addPayment(method ? { idpaymentmethod: String(method) } : {}))) === false
    if (isRefused) dispatch(updateSaleReducer({ paymentQrCodeContent }))
  }
}
