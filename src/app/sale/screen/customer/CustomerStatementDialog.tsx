/*
 * Shows the customer statement that lies in the sale state: an opening balance, the entries with
 * their running balance, and a closing balance. The dialog keeps no state of its own. Choosing a
 * period dispatches a load for that many days, and the table follows when the store's statement
 * changes. The rows and the closing balance come from one call of getStatementRows, while the
 * opening balance is read straight from the statement.
 */
import { SelectField } from '@/core/kit/SelectField'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { dateIsoToBr } from '@/helper/Function/dates'
import { formatMoney } from '@/helper/Function/numbers'
import { loadCustomerStatement } from '@/payment/bills/customerBills'
import { getStatementRows } from '@/payment/records/getStatementRows'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { CUSTOMER_STATEMENT_PERIODS, type CustomerStatement, FIRST_STATEMENT_PERIOD } from '@/type/customerBills'
import { STATUS_VIEWING_CUSTOMER_STATEMENT } from '@/type/sale'

/** What a customer was charged and what he paid in a period. The sale's keys print it. */
export function CustomerStatementDialog() {
  const dispatch = useAppDispatch()
  const statement = useAppState(state => state.SceneSale.customerStatementData)
  // The default applies only to undefined, so a period of 0 is kept. The line below the fields
  // then speaks of the whole history, as it also does when a positive period comes without a
  // cutoff date.
  const { customername, customercpfcnpj, cutoffDate, periodDays = FIRST_STATEMENT_PERIOD } = statement
  return (
    <StatusDialog
      status={STATUS_VIEWING_CUSTOMER_STATEMENT}
      title={`Extrato do cliente${customername ? ` — ${customername}` : ''}`}
      size="lg"
      className="CustomerStatement belowPrompt"
    >
      {/* The arrows step the period through the sale's keys: a focused select would turn a second time. */}
      <fieldset onKeyDown={event => ['ArrowLeft', 'ArrowRight'].includes(event.key) && event.preventDefault()}>
        <SelectField
          label="Período"
          value={periodDays}
          options={CUSTOMER_STATEMENT_PERIODS}
          onChange={days => dispatch(loadCustomerStatement(days))}
        />
        {customercpfcnpj && <TextField label="CPF/CNPJ" value={customercpfcnpj} readOnly />}
      </fieldset>
      <p className="outcome">
        Período: {periodDays > 0 && cutoffDate ? `${dateIsoToBr(cutoffDate)} até hoje` : 'todo o histórico'}
      </p>
      <StatementTable statement={statement} />
    </StatusDialog>
  )
}

/**
 * Accepts a partial statement, since the dialog may be drawn before one is filled in; a missing
 * opening balance shows as zero. In each row the sign is written as separate text before the
 * amount, and isCredit decides only the row's class, so getStatementRows has to keep the two in
 * agreement.
 */
function StatementTable({ statement }: { statement: Partial<CustomerStatement> }) {
  const { rows, finalBalance } = getStatementRows(statement)
  return (
    <div className="DialogTable">
      <table className="table">
        <thead>
          <tr>
            <th>Data</th>
            <th>Documento</th>
            <th className="number">Valor</th>
            <th className="number">Saldo</th>
          </tr>
        </thead>
        <tbody>
          <tr>
            <td colSpan={3}>Saldo inicial</td>
            <td className="number">{formatMoney(statement.initialBalance ?? 0)}</td>
          </tr>
          {rows.map(({ date, document, isCredit, sign, amount, balance }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: an entry has no identity, and the list is replaced whole
            <tr key={index} className={isCredit ? 'credit' : 'charge'}>
              <td className="whole">{dateIsoToBr(date)}</td>
              <td>{document}</td>
              <td className="number">{`${sign} ${formatMoney(amount)}`}</td>
              <td className="number">{formatMoney(balance)}</td>
            </tr>
          ))}
        </tbody>
        <tfoot>
          <tr>
            <td colSpan={3}>Saldo final</td>
            <td className="number">{formatMoney(finalBalance)}</td>
          </tr>
        </tfoot>
      </table>
    </div>
  )
}
