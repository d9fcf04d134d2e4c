/*
 * Mounts the customer dialogs side by side and dispatches the recovery of customer bills once they
 * are mounted. None of them gets props from here, so each has to learn from elsewhere when to show
 * itself.
 */
import { useEffect } from 'react'
import { useAppDispatch } from '@/core/store'
import { recoverCustomerBills } from '@/payment/bills/recoverCustomerBills'
import { CustomerBillPaymentDialog } from './CustomerBillPaymentDialog'
import { CustomerLastPurchasesDialog } from './CustomerLastPurchasesDialog'
import { CustomerRegistrationDialog } from './CustomerRegistrationDialog'
import { CustomerSearchDialog } from './CustomerSearchDialog'
import { CustomerStatementDialog } from './CustomerStatementDialog'
import '@/sale/screen/dialog/dialogs.css'
import './customer.css'

/** Finding a customer, his record and his account. */
export function CustomerDialogs() {
  const dispatch = useAppDispatch()
  // The void discards what dispatch returns, because React would take a returned value for the
  // effect's cleanup function.
  useEffect(() => void dispatch(recoverCustomerBills()), [dispatch])
  return (
    <>
      <CustomerSearchDialog />
      <CustomerRegistrationDialog />
      <CustomerBillPaymentDialog />
      <CustomerStatementDialog />
      <CustomerLastPurchasesDialog />
    </>
  )
}
