/*
 * Lets the operator pick a report by button or arrow key, shows its form and, below it, the text
 * found in the store. The forms dispatch their own reports; the scene only reads `outputContent`
 * and resets it to null on mount and whenever the selection changes, before the browser paints, so
 * no text appears under another report's form. The selection is an entry of the report table
 * itself and is compared by identity.
 */
import { useLayoutEffect, useState } from 'react'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { handleBackToHomeKey } from '@/core/kit/handleBackToHomeKey'
import { Particles } from '@/core/kit/Particles'
import { Scene } from '@/core/scene/Scene'
import { SceneReport } from '@/core/slices/SceneReport'
import { useAppDispatch, useAppState } from '@/core/store'
import { CashierReportForm, PaymentsReportForm, SalesSummaryForm } from './ReportForms'
import './report.css'

/**
 * The entries must stay the same objects between renders, since the selection is found with `===`
 * and `indexOf`. `needsCashier` hides a report while the cashier setting is off.
 */
const REPORTS = [
  { title: 'Resumo de vendas', icon: 'file-invoice-dollar', Form: SalesSummaryForm },
  { title: 'Fechamento de caixa', icon: 'cash-register', Form: CashierReportForm, needsCashier: true },
  { title: 'Pagamentos', icon: 'coins', Form: PaymentsReportForm },
]

/** The terminal's own figures: on screen, or on the receipt printer. */
export function ReportScene() {
  const dispatch = useAppDispatch()
  const hasCashier = useAppState(state => state.HelperSettings.cashier.active)
  const output = useAppState(state => state.SceneReport.outputContent)
  const reports = REPORTS.filter(({ needsCashier }) => hasCashier || !needsCashier)
  // The first entry needs no cashier, so the initial selection is on the list under either
  // setting.
  const [selected, setSelected] = useState(REPORTS[0])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text belongs to the report that made it
  useLayoutEffect(() => dispatch(SceneReport.updateReducer({ outputContent: null })), [dispatch, selected])

  useKeys('scene', (event, { actions, owner, state }) => {
    if (handleBackToHomeKey(event, state)) return true
    // Down gives 1, up gives -1, and neither or both give 0.
    const step = Number(actions.includes('MOVE_DOWN')) - Number(actions.includes('MOVE_UP'))
    // Inside a field the arrows belong to the field, where they may change a date or an option.
    if (!step || owner === 'field') return false
    // There is no wrapping: a step past either end finds undefined and leaves the selection as it
    // is, though the key still counts as handled.
    setSelected(reports[reports.indexOf(selected) + step] ?? selected)
    return true
  })

  return (
    <Scene overflow={false}>
      <Particles light className="ReportScene">
        <header>
          <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
          <h1>Relatórios</h1>
        </header>
        <nav>
          {reports.map(report => (
            <Button
              key={report.title}
              size="lg"
              align="left"
              color={report === selected ? 'primary' : 'light'}
              aria-current={report === selected}
              icon={report.icon}
              text={report.title}
              keepsFocusAway
              onClick={() => setSelected(report)}
            />
          ))}
        </nav>
        <div className="card">
          {reports.map(report => (
            // All forms stay drawn, so that each keeps its fields.
            <div key={report.title} hidden={report !== selected}>
              <report.Form />
            </div>
          ))}
          {output !== null && (
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls a long report
            <div className="output" tabIndex={0}>
              <pre>{output}</pre>
            </div>
          )}
        </div>
      </Particles>
    </Scene>
  )
}
