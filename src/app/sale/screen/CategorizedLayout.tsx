import { useEffect } from 'react'
import { dialogShow } from '@/core/slices/dialogQueue'
import { useAppDispatch, useAppState } from '@/core/store'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'
import { SaleActionBar } from '@/sale/screen/actionBar/SaleActionBar'
import { CustomerEmailDialog } from '@/sale/screen/dialog/CustomerEmailDialog'
import { CustomerNameDialog } from '@/sale/screen/dialog/CustomerNameDialog'
import { DocumentFinderDialog } from '@/sale/screen/dialog/DocumentFinderDialog'
import { PaymentPanel } from '@/sale/screen/payment/PaymentPanel'
import { SelectionGrid } from '@/sale/screen/selection/SelectionGrid'
import { SumaryPanel } from '@/sale/screen/summary/SumaryPanel'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { ACTIVEPANEL_SELECTION, ACTIVEPANEL_SUMMARY, STATUS_SHOWING_PRODUCT_NOT_FOUND } from '@/type/sale'
import { DrawPerFrame } from './DrawPerFrame'
import { InfoPanel } from './InfoPanel'
import { PanelPrompt } from './PanelPrompt'
import { PanelTabs } from './PanelTabs'
import { useLineQuestion } from './useLineQuestion'
import { useOfferedActions } from './useOfferedActions'
import { useVerticalScreen } from './useVerticalScreen'

/** The counter with a touch screen: products to touch at the left, the sale at the right. */
export function CategorizedLayout() {
  const isPaying = useAppState(({ SceneSale }) => isPaymentStatus(SceneSale.saleStatus, SceneSale.lastSaleStatus))
  useOfferedActions()
  return (
    <div className="CategorizedLayout">
      <StatusPrompts />
      <ErrorDialog />
      {isPaying ? <PaymentPanel /> : <SalePanels />}
      <SaleActionBar />
      <CustomerNameDialog />
      <DocumentFinderDialog />
      <CustomerEmailDialog />
    </div>
  )
}

function SalePanels() {
  const dispatch = useAppDispatch()
  const isVertical = useVerticalScreen()
  const isSelecting = useAppState(state => state.SceneSale.activePanel === ACTIVEPANEL_SELECTION)
  const hasInfo = useAppState(state => state.HelperSettings.general.showResellerPanel)
  const lineQuestion = useLineQuestion()
  useEffect(() => {
    if (isVertical && lineQuestion) dispatch(updateSaleReducer({ activePanel: ACTIVEPANEL_SUMMARY }))
  }, [dispatch, isVertical, lineQuestion])
  const summary = (
    <DrawPerFrame>
      <SumaryPanel />
    </DrawPerFrame>
  )
  if (isVertical) {
    return (
      <div className="panels">
        <PanelTabs />
        <PanelPrompt />
        {isSelecting ? <SelectionGrid /> : summary}
      </div>
    )
  }
  return (
    <div className="panels">
      <div className="column">
        <SelectionGrid />
        {hasInfo && <InfoPanel />}
      </div>
      {summary}
      <PanelPrompt />
    </div>
  )
}

/** What a status asks opens as a dialog or as a keypad: there is no prompt band here. */
function StatusPrompts() {
  const dispatch = useAppDispatch()
  const status = useAppState(state => state.SceneSale.saleStatus)
  const typeOfValueEntered = useAppState(state => state.SceneSale.typeOfValueEntered)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new status or unit asks anew
  useEffect(() => {
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }, [dispatch, status, typeOfValueEntered])
  return null
}

/** An error interrupts: nobody looks for a message while touching products. */
function ErrorDialog() {
  const dispatch = useAppDispatch()
  const error = useAppState(state => state.SceneSale.interactiveError)
  const isNotFound = useAppState(state => state.SceneSale.saleStatus === STATUS_SHOWING_PRODUCT_NOT_FOUND)
  const lastStatus = useAppState(state => state.SceneSale.lastSaleStatus)
  useEffect(() => {
    if (!error) return
    dispatch(updateSaleReducer({ interactiveError: '', ...(isNotFound && { saleStatus: lastStatus }) }))
    dispatch(dialogShow({ text: `<b class="text-center">${error.toLocaleUpperCase('pt-BR')}</b>` }))
  }, [dispatch, error, isNotFound, lastStatus])
  return null
}
