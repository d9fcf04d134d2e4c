/*
 * Draws the tiles of the home menu and decides from the settings and the cashier's state which of
 * them appear and which can be used. The cashier is read asynchronously when the menu mounts;
 * where cashier control is active, the tiles that depend on the answer stay disabled until it
 * arrives. Each tile listens for its own key, while shutdown and synchronization, which have no
 * tile, are handled by the menu itself. Starting a sale may first lead through the gate for
 * rejected sales.
 */
import { useEffect, useState } from 'react'
import { findCashierClosedToday } from '@/cashier/books/shiftTimes'
import { checkBeforeCashierClose } from '@/cashier/screen/checkBeforeClosing'
import { openClosingCorrection } from '@/cashier/screen/openClosingCorrection'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { askPermission } from '@/core/permission/askPermission'
import { useAppDispatch, useAppState } from '@/core/store'
import { shouldShowRejectedSalesGate } from '@/fiscal/rules/shouldShowRejectedSalesGate'
import { RejectedSalesGate } from '@/fiscal/screen/RejectedSalesGate'
import { hasOpenCashier, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { isDesktopShell } from '@/helper/Function/platform'
import { synchronizeFromShortcut } from '@/sync/manualSynchronization'
import { SALEMODEL_PRICECHECKER, SALEMODEL_SELFSERVICESCALE } from '@/type/sale'
import { HomeMenuTile } from './HomeMenuTile'
import { confirmLogout, confirmShutdown, isCashierOpenForShutdown } from './logout'

interface CashierStatus {
  /** Null while it has not been read. */
  isOpen: boolean | null
  /**
   * Also false before the first read, so a correction is offered only once a closing has really
   * been found.
   */
  closedToday: boolean
}

/**
 * Reads on mount, and again when the operator change setting is switched. The earlier status stays
 * in place until the new one arrives.
 */
function useCashierStatus(): CashierStatus {
  const enableOperatorChange = useAppState(state => state.HelperSettings.cashier.enableOperatorChange === true)
  const dispatch = useAppDispatch()
  const [status, setStatus] = useState<CashierStatus>({ isOpen: null, closedToday: false })
  // biome-ignore lint/correctness/useExhaustiveDependencies: other settings don't change which cashier counts
  useEffect(() => {
    // The cleanup clears this flag, so an answer that arrives after the menu has gone, or after a
    // newer read has begun, is dropped instead of overwriting the status.
    let isShown = true
    const read = async () => {
      // Both answers are awaited together and stored in one update, so the menu never shows a
      // fresh open state beside an old closing.
      const [isOpen, closing] = await Promise.all([
        dispatch((_dispatch, getState) => hasOpenCashier(getState())),
        findCashierClosedToday(),
      ])
      if (isShown) setStatus({ isOpen, closedToday: closing !== null })
    }
    void read()
    return () => {
      isShown = false
    }
  }, [dispatch, enableOperatorChange])
  return status
}

/** The ways from the home menu, as the state of the cashier allows them. */
export function HomeMenu() {
  const dispatch = useAppDispatch()
  const { isOpen, closedToday } = useCashierStatus()
  const controlsCashier = useAppState(isCashierControlActive)
  const cashier = useAppState(state => state.HelperSettings.cashier)
  const sellsOnIFood = useAppState(state => state.HelperSettings.ifood.active === true)
  const sellsOnFood99 = useAppState(state => state.HelperSettings.food99.active === true)
  const hasRoutines = useAppState(state => state.HelperSettings.general.activeReturnableControl === true)
  // Without cashier control the open state doesn't matter, and nothing has to wait for it.
  const isUnknown = controlsCashier && isOpen === null
  // An unread cashier (null) passes as not open here, so the exit tile is drawn at once, but
  // isUnknown keeps it disabled. Once the cashier is known to be open, only the operator change
  // setting keeps the exit.
  const mayLeave = !controlsCashier || !isOpen || cashier.enableOperatorChange === true

  useKeys('scene', (_event, { actions, owner }) => {
    // Keys that belong to something other than the scene are left alone, as in the tiles.
    if (owner !== 'scene') return false
    // Outside the desktop shell the shutdown action isn't taken, and the check for synchronization
    // below still runs.
    if (actions.includes('MENU_SHUTDOWN') && isDesktopShell()) {
      const cashierOpen = isCashierOpenForShutdown(controlsCashier, isOpen)
      // A null answer means that no question is asked, yet the key still counts as handled.
      if (cashierOpen !== null) dispatch(confirmShutdown(cashierOpen))
      return true
    }
    if (!actions.includes('SYNCHRONIZE')) return false
    void dispatch(synchronizeFromShortcut())
    return true
  })

  // Builds a click handler. The scene is entered from the first callback, so never before the
  // permission has been settled; the second one is empty, and the operator simply stays in the
  // menu.
  const enterWith = (permission: string, scene: string) => () =>
    dispatch(
      askPermission(
        permission,
        () => navigateTo(scene),
        () => {},
      ),
    )

  return (
    <nav className="HomeMenu">
      {controlsCashier && !isOpen ? (
        <HomeMenuTile
          large
          text="Abrir Caixa"
          icon="user-unlock"
          color="success"
          keyAction="MENU_OPEN_CASHIER"
          disabled={isUnknown}
          onClick={() => navigateTo('/CashierOpenClose')}
        />
      ) : (
        <SaleTile disabled={isUnknown} />
      )}
      <HomeMenuTile
        text="Relatórios"
        icon="chart-line-up"
        color="primary"
        keyAction="MENU_REPORT"
        onClick={enterWith('can_open_terminal_reports', '/Report')}
      />
      <HomeMenuTile
        text="Ajustes"
        icon="cogs"
        color="primary"
        keyAction="MENU_SETTINGS"
        onClick={enterWith('can_open_terminal_settings', '/Settings')}
      />
      {sellsOnIFood && (
        <HomeMenuTile
          text="iFood"
          icon="pot-food"
          color="success"
          keyAction="MENU_IFOOD"
          onClick={() => navigateTo('/IFoodManager')}
        />
      )}
      {sellsOnFood99 && (
        <HomeMenuTile
          text="99Food"
          icon="motorcycle"
          color="success"
          keyAction="MENU_FOOD99"
          onClick={() => navigateTo('/Food99Manager')}
        />
      )}
      {hasRoutines && (
        <HomeMenuTile
          text="Rotinas"
          icon="layer-group"
          color="primary"
          keyAction="MENU_ROTINE"
          onClick={() => navigateTo('/Routine')}
        />
      )}
      {controlsCashier && isOpen && (
        <HomeMenuTile
          text="Fechar caixa"
          icon="user-lock"
          color="danger"
          keyAction="MENU_CLOSE_CASHIER"
          onClick={() => dispatch(checkBeforeCashierClose())}
        />
      )}
      {controlsCashier && !isOpen && closedToday && cashier.enableCloseCorrection && (
        <HomeMenuTile
          text="Corrigir fechamento"
          icon="pen-to-square"
          color="gray"
          disabled={isUnknown}
          onClick={() => dispatch(openClosingCorrection())}
        />
      )}
      {mayLeave && (
        <HomeMenuTile
          text="Sair"
          icon="running"
          color="danger"
          keyAction="MENU_LOGOUT"
          disabled={isUnknown}
          onClick={() => dispatch(confirmLogout())}
        />
      )}
    </nav>
  )
}

/**
 * The large tile that leads to the sale scene; its label and icon follow the sale model. Price
 * checker and self-service scale go straight in, and only the ordinary sale asks about rejected
 * sales first.
 */
function SaleTile({ disabled }: { disabled: boolean }) {
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  // The const assertion keeps the literal types that HomeMenuTile demands; as plain strings, the
  // colour and the key action would not type-check.
  const tile = { large: true, color: 'success', keyAction: 'MENU_SALE' } as const
  const [showsGate, setShowsGate] = useState(false)
  const dispatch = useAppDispatch()
  const openSale = () => navigateTo('/Sale')
  // The thunk looks at the state at the moment of the click, so the decision is current without
  // the tile subscribing to everything the gate depends on.
  const startSale = () =>
    dispatch((_dispatch, getState) => (shouldShowRejectedSalesGate(getState()) ? setShowsGate(true) : openSale()))
  if (saleModel === SALEMODEL_PRICECHECKER)
    return <HomeMenuTile {...tile} text="Busca preço" icon="barcode" onClick={openSale} />
  if (saleModel === SALEMODEL_SELFSERVICESCALE) {
    return <HomeMenuTile {...tile} text="Balança self-service" icon="scale-balanced" onClick={openSale} />
  }
  // Going on from the gate opens the sale without a second check; going back only hides the gate.
  return (
    <>
      <HomeMenuTile {...tile} text="Iniciar Venda" icon="cart-shopping" disabled={disabled} onClick={startSale} />
      <RejectedSalesGate show={showsGate} onBack={() => setShowsGate(false)} onProceed={openSale} />
    </>
  )
}
