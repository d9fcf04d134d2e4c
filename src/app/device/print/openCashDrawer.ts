/*
 * Opens the cash drawer by sending a pulse through the configured receipt printer, and tells
 * whether a payment method calls for that. The thunk reads the printer from the store, looks for a
 * reason against it, and only then has the pulse built and handed to printContent. A refusal and a
 * failed send both end as a report and the answer false, with a notice on screen only when the
 * caller asked for one. Called directly, the sending function skips that check and lets its errors
 * through.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppDispatch, AppState, AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import type { PaymentMethodRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { type DrawerPin, PrintBuilder } from './PrintBuilder'
import { printContent } from './printContent'

type PrinterSettings = HelperSettings['printer']

/** Null when the drawer can be opened through this printer. */
export function cashDrawerUnavailableReason({ active, model, address }: PrinterSettings): string | null {
  // Each reason is a fragment in lower case without a full stop, because openCashDrawer sets it in
  // the middle of two sentences.
  if (!active) return 'a impressora está desativada nas configurações deste caixa'
  if (model !== 'escpos' && model !== 'escdaruma') {
    return 'o modelo de impressora configurado neste caixa não aciona a gaveta'
  }
  return address === 'sunmi' ? 'esta impressora não aciona a gaveta pelo comando padrão' : null
}

function choosePins({ drawerPin, address }: PrinterSettings): DrawerPin[] {
  switch (String(drawerPin)) {
    case '2':
      return [2]
    case '5':
      return [5]
    case 'both':
      return [2, 5]
    default:
      // Without an explicit choice the address decides: "Print iD" and "PRINTID" pulse both pins,
      // while another or a missing address pulses pin 2 alone.
      return /print\s*id/i.test(String(address ?? '')) ? [2, 5] : [2]
  }
}

/** Sends the pulse alone, without margin or cut. */
export async function sendCashDrawerPulse(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  printer: PrinterSettings,
): Promise<void> {
  const pulse = new PrintBuilder({ printer }, { model: String(printer.model) }).drawer(choosePins(printer))
  // printContent takes its printer from the state, so the one passed in must replace the stored
  // one; otherwise a pulse built for one printer could go to another.
  const HelperSettings = { ...state.HelperSettings, printer }
  await printContent({ HelperSettings }, dispatch, pulse, null, true)
}

/** Never throws: whoever opens the drawer has something more important under way. */
export function openCashDrawer(notify = false): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { printer } = getState().HelperSettings
    const refuse = (level: 'low' | 'medium', report: string, notice: string) => {
      reportError(level, 'terminal-cash-drawer', report)
      if (notify) showFastMessage(notice, 'danger')
      return false
    }
    const reason = cashDrawerUnavailableReason(printer)
    if (reason) {
      return refuse('low', `Gaveta não acionada porque ${reason}.`, `Não foi possível abrir a gaveta: ${reason}.`)
    }
    try {
      await sendCashDrawerPulse(getState(), dispatch, printer)
      return true
    } catch (error) {
      return refuse(
        'medium',
        `Falha ao enviar o comando de abertura da gaveta: ${getErrorMessage(error)}`,
        'Não foi possível abrir a gaveta de dinheiro. Verifique a impressora.',
      )
    }
  }
}

type DrawerMethod = Pick<Partial<PaymentMethodRecord>, 'opencashdrawer' | 'type'>

/** The method's own flag decides; without one, whether it is cash. */
export function paymentMethodOpensDrawer(paymentMethod: DrawerMethod | null | undefined, fallback = false): boolean {
  const flag = paymentMethod?.opencashdrawer
  // A flag of 0 is a decision too: it keeps the drawer shut even for cash. Only null and undefined
  // fall through to the type, and the fallback counts only when that is missing as well.
  if (flag !== null && flag !== undefined) return Number(flag) === 1
  return paymentMethod?.type ? paymentMethod.type === 'cash' : fallback
}
