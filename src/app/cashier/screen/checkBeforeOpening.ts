/*
 * Holds the questions asked before a cashier is opened: whether the cloud still has one open for
 * this checkout, and whether the device's clock is right. `checkCloudBeforeOpening` answers true
 * when the opening must stop, and its helpers keep to that meaning. Dialogs are wrapped in
 * promises that a button resolves, so the caller can simply await the operator's decision. The
 * clock warning gives no answer and only delays the opening until it is read.
 */
import type { CloudCashier } from '@/cashier/books/cloudRecords'
import {
  checkOpenCashierInCloud,
  describeIdentityConflict,
  restoreOpenCashierFromCloud,
} from '@/cashier/books/openCashierInCloud'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getClockDriftSeverity, getClockOffsetSeconds } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { escapeHtml } from '@/helper/Function/text'
import { describeClockOffset } from '@/sync/describeClockOffset'

const RESTORED_NOTICE_MS = 6000

/** Asks the Portal whether a cashier of this checkout is still open there; true stops the opening. */
export function checkCloudBeforeOpening(): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const check = await dispatch(checkOpenCashierInCloud())
    // A closing known here lets the opening go on just like no cashier at all. The last branch
    // relies on the remaining status carrying `cashiercontrol`; a new status needs its own case,
    // or it would be treated as an open cashier.
    switch (check.status) {
      case 'none':
      case 'closed-locally':
        return false
      case 'conflict':
        // The conflict is only made known: once the operator has confirmed it, the opening
        // continues.
        await dispatch(acknowledge('Identificação duplicada', describeIdentityConflict(check.conflict), 'warning'))
        return false
      case 'unavailable':
        return dispatch(askOpeningWithoutCloud(check.reason === 'offline'))
      default:
        return dispatch(restoreInsteadOfOpening(check.cashiercontrol))
    }
  }
}

/**
 * Turns a dialog with a single button into a promise, which resolves when that button is used.
 */
function acknowledge(title: string, text: string, color: 'warning' | 'danger'): AppThunk<Promise<void>> {
  return dispatch =>
    new Promise(resolve => {
      dispatch(
        dialogShow({
          title,
          text,
          buttons: [{ text: 'Entendi', color, icon: 'check', hotkey: 'enter', onClick: () => resolve() }],
        }),
      )
    })
}

/**
 * The result has the caller's meaning, not that of the button's text: going back resolves true and
 * stops, opening anyway resolves false. Escape and Enter are bound to them in that order.
 */
function askOpeningWithoutCloud(offline: boolean): AppThunk<Promise<boolean>> {
  return dispatch =>
    new Promise(resolve => {
      // Only the first half of the sentence depends on the cause; the risk of two open cashiers is
      // the same in both cases.
      const reason = offline
        ? 'Este terminal está sem internet, então não foi possível confirmar'
        : 'A nuvem não respondeu, então não foi possível confirmar'
      dispatch(
        dialogShow({
          title: 'Não foi possível confirmar com a nuvem',
          text: [
            `${reason} se existe um caixa deste PDV em aberto que não está gravado neste computador.`,
            'Se houver, abrir agora deixa dois caixas abertos e o movimento do turno fica dividido.',
          ].join('<br><br>'),
          buttons: [
            { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: () => resolve(true) },
            {
              text: 'Abrir assim mesmo',
              color: 'warning',
              icon: 'check',
              hotkey: 'enter',
              onClick: () => resolve(false),
            },
          ],
        }),
      )
    })
}

/** A cashier left open in the cloud goes on here; a second one would divide the shift. */
function restoreInsteadOfOpening({ user_name, opened }: CloudCashier): AppThunk<Promise<boolean>> {
  return async dispatch => {
    // When the restore succeeds, the operator can sell at once in the old shift, so the way leads
    // to the sale and not to the count of an opening.
    if (await dispatch(restoreOpenCashierFromCloud({ manual: true }))) {
      showFastMessage('O caixa que estava aberto na nuvem foi restaurado neste PDV.', 'success', RESTORED_NOTICE_MS)
      navigateTo('/Sale')
      return true
    }
    // Without an opening time the sentence simply leaves the date out.
    const since = opened ? ` em ${dateLibrary(opened).format('DD/MM HH:mm')}` : ''
    // Nobody waits for this dialog, since no button of it could change the answer. The operator's
    // name is escaped because it stands between tags.
    dispatch(
      dialogShow({
        title: 'Há caixa aberto na nuvem',
        text: [
          `O caixa aberto por <b>${escapeHtml(user_name || 'um operador')}</b>${since} ainda não foi fechado.`,
          'Recupere esse caixa e faça o fechamento dele antes de abrir um novo — abrir agora deixaria dois caixas abertos neste PDV. Se não conseguir recuperar, acione o suporte.',
        ].join('<br><br>'),
      }),
    )
    // True here as well: whether or not the restore worked, no second cashier may be opened.
    return true
  }
}

/** A clock that is wrong makes the tax authority refuse documents; the opening waits until the operator has read it. */
export function warnOfWrongClock(): AppThunk<Promise<void>> {
  return async dispatch => {
    const severity = getClockDriftSeverity()
    // No severity means no dialog and no delay.
    if (!severity) return
    // A positive offset means that the device's clock runs ahead. An unknown one counts as 0 and
    // gets the text about the printed time.
    const offset = getClockOffsetSeconds() ?? 0
    const consequence =
      offset > 0
        ? 'Acima de 5 minutos adiantado a Sefaz recusa a nota fiscal na hora da venda.'
        : 'A hora impressa no cupom e nos relatórios deixa de bater com a da loja.'
    const text = [
      `A data e a hora deste equipamento estão <b>${describeClockOffset(offset)}</b> em relação à hora real.`,
      consequence,
      'Peça ao responsável para acertar a data e a hora do equipamento e deixar a atualização automática pela rede ligada. As vendas continuam sendo gravadas com a hora certa até lá.',
    ].join('<br><br>')
    // Severity 2 is shown in red, the others as a warning; the caller goes on after the button in
    // both cases.
    await dispatch(acknowledge('Relógio do equipamento fora de hora', text, severity === 2 ? 'danger' : 'warning'))
  }
}
