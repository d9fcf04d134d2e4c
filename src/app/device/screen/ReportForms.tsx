/** The form of each report. */

import { type ReactNode, useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { CheckField } from '@/core/kit/CheckField'
import { SelectField } from '@/core/kit/SelectField'
import { TextField } from '@/core/kit/TextField'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import {
  generateCashierClosingText,
  generatePaymentsReport,
  generateSalesSummary,
  readLastPaymentMethods,
} from '@/device/report/generateReports'
import {
  listCashierChoices,
  listOperatorChoices,
  listPaymentMethodChoices,
  type ReportChoice,
} from '@/device/report/reportChoices'
import { getReportToday } from '@/device/report/reportDays'
import { escapeHtml } from '@/helper/Function/text'

/** The choices for the given dates; none until they are read. */
function useChoices(list: (first: string, last: string) => Promise<ReportChoice[]>, first = '', last = '') {
  // Null lasts only until the first answer. When the dates change, the earlier choices stay until
  // the new ones arrive, or for good if that read fails.
  const [choices, setChoices] = useState<ReportChoice[] | null>(null)
  // `list` is a dependency, so callers must pass a function that keeps its identity. An inline
  // arrow would start a new read on every render, and each answer would cause the next render.
  useEffect(() => {
    // Belongs to this one run of the effect. Without it, a slow answer for earlier dates could
    // arrive last and replace the choices for the current ones.
    let isWanted = true
    list(first, last).then(
      found => isWanted && setChoices(found),
      error => console.error('Falha ao ler as opções do relatório:', error),
    )
    return () => {
      isWanted = false
    }
  }, [list, first, last])
  return choices ?? []
}

/** A choice that is no longer on offer counts as none. */
const keepOffered = (chosen: string | null, choices: ReportChoice[]) =>
  choices.some(({ value }) => value === chosen) ? chosen : null

interface ReportFormProps {
  title: string
  /**
   * Gets true from the print button and false from the other, and returns the thunk to dispatch.
   * It is called on the click, so it uses the field values of the latest render.
   */
  generate: (print: boolean) => AppThunk<Promise<void>>
  children: ReactNode
}

function ReportForm({ title, generate, children }: ReportFormProps) {
  const dispatch = useAppDispatch()
  // Only these two printer models bring up the print button; the report can be generated with any.
  const canPrint = useAppState(
    ({ HelperSettings: { printer } }) => printer.model === 'escpos' || printer.model === 'escdaruma',
  )
  return (
    <section className="ReportForm">
      <h2>{title}</h2>
      <div className="fields">{children}</div>
      <footer>
        <Button icon="play" text="Gerar relatório" onClick={() => dispatch(generate(false))} />
        {canPrint && <Button color="light" icon="print" text="Imprimir" onClick={() => dispatch(generate(true))} />}
      </footer>
    </section>
  )
}

export function SalesSummaryForm() {
  // The function itself is passed, so React calls it only on mount and later renders keep the
  // chosen date.
  const [date1, setDate1] = useState(getReportToday)
  const [date2, setDate2] = useState(date1)
  const [operator, setOperator] = useState<string | null>(null)
  const operators = useChoices(listOperatorChoices, date1, date2)
  const iduser = keepOffered(operator, operators)
  const changeFirst = (date: string) => {
    // While the range is a single day, its end follows its start: 5 to 5 becomes 3 to 3. A range
    // of 5 to 7 becomes 3 to 7.
    if (date1 === date2) setDate2(date)
    setDate1(date)
  }
  return (
    <ReportForm title="Resumo de vendas" generate={print => generateSalesSummary({ date1, date2, iduser }, print)}>
      <TextField type="date" label="Data inicial" value={date1} onChange={changeFirst} />
      <TextField type="date" label="Data final" value={date2} onChange={setDate2} />
      <SelectField<string | null>
        label="Operador"
        value={iduser}
        options={[{ value: null, label: 'Todos' }, ...operators]}
        onChange={setOperator}
      />
    </ReportForm>
  )
}

export function CashierReportForm() {
  const [date, setDate] = useState(getReportToday)
  const [cashier, setCashier] = useState<string | null>(null)
  // Cashier controls are listed for one day, so the second date stays an empty string.
  const cashiers = useChoices(listCashierChoices, date)
  // Null until a control of this day is chosen, and again when the date changes to a day without
  // it.
  const idcashiercontrol = keepOffered(cashier, cashiers)
  return (
    <ReportForm title="Fechamento de caixa" generate={print => generateCashierClosingText({ idcashiercontrol }, print)}>
      <TextField type="date" label="Data de controle" value={date} onChange={setDate} />
      <SelectField<string | null>
        className="wide"
        label="Controle de caixa"
        value={idcashiercontrol}
        options={[{ value: null, label: '' }, ...cashiers]}
        onChange={setCashier}
      />
    </ReportForm>
  )
}

export function PaymentsReportForm() {
  const [date, setDate] = useState(getReportToday)
  // Starts with the methods read by `readLastPaymentMethods`, which may include some that are not
  // on offer.
  const [chosen, setChosen] = useState(readLastPaymentMethods)
  // Without dates the arguments never change, so the methods are read once per mount.
  const methods = useChoices(listPaymentMethodChoices)
  // The report gets only methods on offer, so the list is empty until they are read. The other ids
  // remain in `chosen`, where no checkbox shows them.
  const idpaymentmethod = chosen.filter(id => keepOffered(id, methods))
  return (
    <ReportForm
      title="Relatório de pagamentos"
      generate={print => generatePaymentsReport({ date, idpaymentmethod }, print)}
    >
      <TextField type="date" label="Data" value={date} onChange={setDate} />
      <fieldset className="wide">
        <legend className="form-label">Meios de pagamento</legend>
        {methods.map(({ value, label }) => (
          <CheckField
            key={value}
            label={escapeHtml(label)}
            checked={chosen.includes(value)}
            onChange={isOn => setChosen(isOn ? [...chosen, value] : chosen.filter(id => id !== value))}
          />
        ))}
      </fieldset>
    </ReportForm>
  )
}
