/*
 * Asks whether returned goods are paid back as an exchange voucher or in cash. Each answer
 * dispatches one action of returnType, by its button or by the key bound to its keyAction. The
 * dialog sets no status itself and closes only when the sale has left STATUS_CHOOSING_RETURN_TYPE.
 * Cancelling dispatches resetSaleState, so it gives the return up instead of going back to the
 * choice of products.
 */
import { OptionList } from '@/core/kit/OptionList'
import { useAppDispatch } from '@/core/store'
import { chooseCashReturn, chooseExchangeVoucherReturn } from '@/sale/engine/document/returnType'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { STATUS_CHOOSING_RETURN_TYPE } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** What the customer gets for the goods that come back. */
export function ReturnTypeDialog() {
  const dispatch = useAppDispatch()
  return (
    <StatusDialog
      status={STATUS_CHOOSING_RETURN_TYPE}
      title="Como devolver para o cliente?"
      onCancel={() => dispatch(resetSaleState())}
    >
      <OptionList
        options={[
          {
            text: 'Gerar vale-troca',
            icon: 'receipt',
            color: 'primary',
            size: 'xl',
            keyAction: 'CHOOSE_EXCHANGE_VOUCHER',
            onClick: () => dispatch(chooseExchangeVoucherReturn()),
          },
          {
            text: 'Devolver em dinheiro',
            icon: 'money',
            color: 'success',
            size: 'xl',
            keyAction: 'CHOOSE_CASH_REFUND',
            onClick: () => dispatch(chooseCashReturn()),
          },
        ]}
      />
    </StatusDialog>
  )
}
