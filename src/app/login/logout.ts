/*
 * Ends the operator's work, by logging out or by turning the computer off. Each action has a
 * confirm function that shows a dialog and runs it from the affirmative button, while the plain
 * function acts at once. Both actions log their origin before they do anything else.
 */
import { navigateTo } from '@/core/history'
import { sendToShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { isDesktopShell } from '@/helper/Function/platform'
import { escapeHtml } from '@/helper/Function/text'

/** Which road led out of the operator's work; the logs tell them apart. */
type LeavingOrigin = 'home_menu' | 'cashier_close'

export function logout(origin: LeavingOrigin = 'home_menu'): void {
  writeNativeLog(`event=logout|origin=${origin}`)
  storage.removeItem('loggedUser')
  // Without this the next initializeLogin would read '1' and could enter again by itself.
  storage.setItem('keepConnected', '0')
  navigateTo('/Login')
}

export function confirmLogout(): AppThunk {
  return dispatch => {
    dispatch(
      dialogShow({
        title: 'Efetuar logout',
        text: 'Tem certeza que deseja efetuar logout?',
        buttons: [
          { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape' },
          { text: 'Sim, efetuar logout', color: 'success', icon: 'check', hotkey: 'enter', onClick: () => logout() },
        ],
      }),
    )
  }
}

/** Null while the state of the cashier has not been read yet. */
export function isCashierOpenForShutdown(cashierControlActive: boolean, cashierOpen: boolean | null): boolean | null {
  // With cashier control off the answer is false even if the state is unknown; null gets through
  // only while control is active.
  return cashierControlActive ? cashierOpen : false
}

export function shutdownComputer(origin: LeavingOrigin = 'home_menu'): void {
  // Outside the desktop shell the request does nothing and leaves no log entry.
  if (!isDesktopShell()) return
  writeNativeLog(`event=shutdown_computer|origin=${origin}`)
  sendToShell('shutdown_computer')
}

export function confirmShutdown(cashierOpen: boolean): AppThunk {
  return (dispatch, getState) => {
    const applicationName = getState().HelperSettings.reseller?.appName || 'Quenvar PDV'
    // The lines are joined with markup, so the configurable name is escaped before it goes in.
    const lines = [`O ${escapeHtml(applicationName)} será fechado e o computador desligado.`]
    if (cashierOpen) lines.push('Atenção: o caixa continua aberto.')
    // Unlike the logout dialog, the affirmative button has no hotkey here, so Enter is not bound
    // to turning the computer off.
    dispatch(
      dialogShow({
        title: 'Desligar o computador',
        text: lines.join('<br/>'),
        buttons: [
          { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape' },
          { text: 'Sim, desligar', color: 'success', icon: 'check', onClick: () => shutdownComputer() },
        ],
      }),
    )
  }
}
