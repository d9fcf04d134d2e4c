import { PaymentMethods } from './PaymentMethods'
import { PaymentSummary } from './PaymentSummary'
import { PaymentsMade } from './PaymentsMade'
import './payment.css'

/** How the customer pays, what he has paid, and what he still owes. */
export function PaymentPanel() {
  return (
    <div className="panels PaymentPanel">
      <PaymentMethods />
      <div className="column">
        <PaymentsMade />
        <PaymentSummary />
      </div>
    </div>
  )
}
