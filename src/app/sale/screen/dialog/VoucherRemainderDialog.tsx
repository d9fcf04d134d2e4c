/*
 * Asks what becomes of the rest when an exchange voucher exceeds the payment: it stays on the
 * voucher or is given back in cash. The balance, the part used and the rest come ready from
 * exchangeVoucherRemainder and are only formatted here. Both answers and the cancellation are
 * actions of exchangeVoucher that get no argument.
 */
import { OptionList } from '@/core/kit/OptionList'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import {
  cancelExchangeVoucherRemainder,
  keepExchangeVoucherRemainder,
  refundExchangeVoucherRemainder,
} from '@/payment/entry/exchangeVoucher'
import { STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER } from '@/type/sale'
import { StatusDialog } from './StatusDialog'
import './dialogs.css'

/** An exchange voucher is worth more than what is left to pay. */
export function VoucherRemainderDialog() {
  const dispatch = useAppDispatch()
  // Null means that there is no rest to decide on, and the dialog stays closed even in its status.
  // What it holds is evaluated all the same, before StatusDialog decides, which is why the amounts
  // are read with a question mark.
  const left = useAppState(state => state.SceneSale.exchangeVoucherRemainder)
  // Where the settings allow no return in cash, only keeping the rest and cancelling are left.
  const isRefundable = useAppState(state => state.HelperSettings.saleReturn.enableCashReturn)
  return (
    <StatusDialog
      status={STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER}
      when={left !== null}
      title="Sobrou valor no vale-troca"
      onCancel={() => dispatch(cancelExchangeVoucherRemainder())}
    >
      <dl className="VoucherRemainder">
        <div>
          <dt>Saldo do vale-troca</dt>
          <dd>{formatMoney(left?.balance)}</dd>
        </div>
        <div>
          <dt>Usado nesta compra</dt>
          <dd>{formatMoney(left?.paymentValue)}</dd>
        </div>
      </dl>
      <p className="VoucherRemainderValue">Sobra de {formatMoney(left?.remainder)}</p>
      <OptionList
        options={[
          {
            text: 'Manter a sobra no vale-troca',
            icon: 'receipt',
            color: 'primary',
            size: 'xl',
            keyAction: 'CHOOSE_EXCHANGE_VOUCHER',
            onClick: () => dispatch(keepExchangeVoucherRemainder()),
          },
          {
            text: 'Devolver a sobra em dinheiro',
            icon: 'money',
            color: 'success',
            size: 'xl',
            keyAction: 'CHOOSE_CASH_REFUND',
            hidden: !isRefundable,
            onClick: () => dispatch(refundExchangeVoucherRemainder()),
          },
        ]}
      />
    </StatusDialog>
  )
}
