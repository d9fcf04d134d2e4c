/*
 * Shows the routines screen and, while the setting for returnables is on, the panel with its three
 * pages. The active page is kept in the SceneRoutineReturnable state, which the panel resets on
 * mounting. The tab buttons and the page below them are both drawn from one table, so a page is
 * added in a single place.
 */
import { useLayoutEffect } from 'react'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { handleBackToHomeKey } from '@/core/kit/handleBackToHomeKey'
import { Particles } from '@/core/kit/Particles'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch, useAppState } from '@/core/store'
import { loadReturnableHistory } from '@/order/returnable/returnableHistory'
import { resetRoutineReturnable, setRoutineReturnable } from '@/order/returnable/returnableRoutine'
import { ReturnableHandBackPage } from './ReturnableHandBackPage'
import { ReturnableHistoryPage } from './ReturnableHistoryPage'
import { ReturnableReceptionPage } from './ReturnableReceptionPage'
import './routine.css'

/**
 * Shared by the navigation button and the panel's heading, so the two stay alike.
 */
const TITLE = 'Controle de vasilhames'
/**
 * The order here is the order of the tabs. The literal page values are compared with activePage,
 * and "as const" keeps them literal for the type check.
 */
const PAGES = [
  { page: 'in', text: 'Recebimento', icon: 'download', Page: ReturnableReceptionPage },
  { page: 'out', text: 'Devolução', icon: 'upload', Page: ReturnableHandBackPage },
  { page: 'history', text: 'Histórico', icon: 'history', Page: ReturnableHistoryPage },
] as const

/** The store's work beside the checkout. Returnable packaging is its only routine. */
export function RoutineScene() {
  // With the setting off the panel is not mounted either, so its reset does not run.
  const isOn = useAppState(state => state.HelperSettings.general.activeReturnableControl)
  useKeys('scene', (event, { state }) => handleBackToHomeKey(event, state))
  return (
    <Scene overflow={false}>
      <Particles light className="RoutineScene">
        <header>
          <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
          <h1>Rotinas</h1>
        </header>
        <nav>
          {isOn && <Button size="lg" align="left" icon="wine-bottle" text={TITLE} aria-current keepsFocusAway />}
        </nav>
        {isOn && <ReturnableControlPanel />}
      </Particles>
    </Scene>
  )
}

function ReturnableControlPanel() {
  const dispatch = useAppDispatch()
  const activePage = useAppState(state => state.SceneRoutineReturnable.activePage)
  // Runs on mounting, before the browser paints, so a draft or a receipt left from an earlier
  // visit does not flash up.
  useLayoutEffect(() => dispatch(resetRoutineReturnable()), [dispatch])
  // The history tab dispatches its load instead of setting activePage here, so the change of page
  // rests with that thunk. Just the matching page is mounted: a change of tab unmounts the former
  // page, and the references of the new one start afresh.
  return (
    <section className="card">
      <h2>{TITLE}</h2>
      <div className="RoutinePages">
        {PAGES.map(({ page, text, icon }) => (
          <Button
            key={page}
            text={text}
            icon={icon}
            color={page === activePage ? 'primary' : 'light'}
            aria-pressed={page === activePage}
            keepsFocusAway
            onClick={() =>
              page === 'history'
                ? dispatch(loadReturnableHistory())
                : dispatch(setRoutineReturnable({ activePage: page }))
            }
          />
        ))}
      </div>
      {PAGES.map(({ page, Page }) => page === activePage && <Page key={page} />)}
    </section>
  )
}
