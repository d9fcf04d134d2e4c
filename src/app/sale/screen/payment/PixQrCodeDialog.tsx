import { useEffect, useState } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { addPayment } from '@/payment/entry/addPayment'
import { watchPixCharge } from '@/payment/entry/watchPixCharge'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import './pixQrCode.css'

const READING_MS = 1000

/** The code that the customer pays with the bank's app. The shop's own code is paid when the cashier says so. */
export function PixQrCodeDialog() {
  const dispatch = useAppDispatch()
  const image = useAppState(state => state.SceneSale.paymentQrCodeContent)
  const isStoreKey = useAppState(state => !state.SceneSale.paymentQrCodeId)
  const [isRead, setIsRead] = useState(false)
  // One Enter too many on the amount must not say that a code was paid which nobody has seen yet. A touch always counts.
  useEffect(() => {
    const timer = image && window.setTimeout(() => setIsRead(true), READING_MS)
    return () => {
      window.clearTimeout(timer || undefined)
      setIsRead(false)
    }
  }, [image])
  // The counters go back by the key of `CANCEL`.
  const isAtCounter = useAppState(({ HelperSettings }) => isCounter(HelperSettings.general))
  const waitingId = useAppState(({ SceneSale }) =>
    SceneSale.saleStatus === STATUS_WAITING_QRCODE_PAYMENT ? SceneSale.paymentQrCodeId : null,
  )
  useEffect(() => {
    if (waitingId) void dispatch(watchPixCharge())
  }, [dispatch, waitingId])
  return (
    <StatusDialog
      status={STATUS_WAITING_QRCODE_PAYMENT}
      when={Boolean(image)}
      hasKeys={isRead}
      title="Pagamento via PIX"
      onCancel={isAtCounter ? undefined : () => dispatch(backToPaymentMethods())}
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
    const { paymentQrCodeContent, paymentMethodList, selectedPaymentMethodIndex } = getState().SceneSale
    if (!paymentQrCodeContent) return
    // A second press finds no dialog.
    dispatch(updateSaleReducer({ paymentQrCodeContent: null }))
    const method = getState().HelperSettings.finance?.idpaymentmethodOfflinePix
    // Stands in for one that the store has deleted: the customer has paid.
    const chargedMethod = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    const recordedUnder = method ? { idpaymentmethod: String(method), chargedMethod } : {}
    const isRefused = (await dispatch(addPayment(recordedUnder))) === false
    if (isRefused) dispatch(updateSaleReducer({ paymentQrCodeContent }))
  }
}
