/*
 * Shows a customer's open instalments with their total, beside the payment methods that can settle
 * them. The bills and the total come ready from SceneSale.customerBillPaymentData, and nothing is
 * summed here. The outer component reads and filters the methods, and IncomeMethods turns them
 * into buttons with a highlight that keys and clicks share. Either way, choosing one dispatches
 * startReceivablePayment with that method.
 */
import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { getPaymentMethodColor } from '@/helper/Function/colors'
import { dateIsoToBr } from '@/helper/Function/dates'
import { getPaymentMethodKey } from '@/helper/Function/keys'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { startReceivablePayment } from '@/payment/bills/startReceivablePayment'
import { useActivePaymentMethods } from '@/sale/screen/customerOrder/useActivePaymentMethods'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import type { PaymentMethodRecord } from '@/type/database'
import { STATUS_CUSTOMER_PAYING_BILL } from '@/type/sale'
import { useIsTraditional } from './useIsTraditional'

/** A customer's open bills, and the ways to pay them. The sale's keys leave it, or show the statement. */
export function CustomerBillPaymentDialog() {
  // The defaults let the hidden dialog render before any bills are loaded, with an empty table and
  // a total of zero. They fill in undefined fields, not null ones, and the data object itself must
  // exist.
  const {
    customername = '',
    installments = [],
    totalpending = 0,
  } = useAppState(state => state.SceneSale.customerBillPaymentData)
  const isTraditional = useIsTraditional()
  // Read while the dialog is hidden: an Enter that comes as it opens must find them.
  const methods = useActivePaymentMethods()?.filter(method => Number(method.cashierincome) === 1) ?? []
  // The label always carries the customer's name, because the traditional look leaves out the
  // visible title.
  const title = `Cliente: ${customername}`
  // An empty financecode falls back to the document number. The instalment is shown against their
  // count, so the second of six reads 2/6.
  return (
    <StatusDialog
      status={STATUS_CUSTOMER_PAYING_BILL}
      title={isTraditional ? undefined : title}
      label={title}
      size="lg"
      className="CustomerBills belowPrompt"
    >
      <div className="columns">
        <div className="DialogTable">
          <table className="table">
            <thead>
              <tr>
                <th>Código</th>
                <th>Parcela</th>
                <th>Emissão</th>
                <th>Vencimento</th>
                <th className="number">Valor</th>
              </tr>
            </thead>
            <tbody>
              {installments.map((bill, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a bill has no identity, and the list is replaced whole
                <tr key={index}>
                  <td>{bill.financecode || bill.documentnumber}</td>
                  <td className="whole">{`${bill.installment}/${bill.installments}`}</td>
                  <td className="whole">{dateIsoToBr(bill.issuedate)}</td>
                  <td className="whole">{dateIsoToBr(bill.duedate)}</td>
                  <td className="number">{formatMoney(bill.totalinstallment)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
        <div>
          <dl className="totalPending">
            <dt>Total em aberto</dt>
            <dd>{formatMoney(totalpending)}</dd>
          </dl>
          <IncomeMethods methods={methods} />
        </div>
      </div>
    </StatusDialog>
  )
}

/**
 * The methods arrive already narrowed to those whose cashierincome converts to 1, so the text "1"
 * counts as well as the number. An index here refers to this narrowed list, not to all active
 * methods.
 */
function IncomeMethods({ methods }: { methods: PaymentMethodRecord[] }) {
  const dispatch = useAppDispatch()
  // While a value is being typed, the buttons are disabled, so that a click cannot start another
  // payment behind the prompt.
  const isTyping = useAppState(state => state.HelperValueGetter.visible)
  // The index must lie within the list, since one outside it would pass undefined on. Clicks take
  // theirs from the map below, and the key handling is told the list's length.
  const pay = (index: number) => dispatch(startReceivablePayment(methods[index]))
  const [selected, select] = useState(0)
  // The buttons stay out of the tab order and do not take the focus, so the chosen method is
  // marked by the active flag instead. The returned ref ties the key handling to the element that
  // holds them.
  const list = useListKeys({ length: methods.length, selected, select, onConfirm: pay })
  return (
    <div className="methods" ref={list}>
      {methods.map((method, index) => (
        <Button
          key={method.idpaymentmethod}
          text={escapeHtml(method.name)}
          color={getPaymentMethodColor(method)}
          size="lg"
          active={index === selected}
          hotkey={getPaymentMethodKey(method)}
          disabled={isTyping}
          tabIndex={-1}
          keepsFocusAway
          onClick={() => {
            // The highlight follows the click, so later keys continue from there. Paying takes the
            // index and not the selected state, which still has its old value until the next
            // render.
            select(index)
            pay(index)
          }}
        />
      ))}
    </div>
  )
}
