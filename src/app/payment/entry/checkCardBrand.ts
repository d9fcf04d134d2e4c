/*
 * Settles whether a card charged through the TEF may be recorded under the payment method chosen
 * for it. Cards that match, cards whose name did not come back and methods outside the check pass
 * at once. A mismatch enters a loop that asks the operator, tries to undo the charge or asks a
 * supervisor, and comes back to the question after each failure. The caller gets true to go on
 * recording, or false once the charge is reversed and the sale is back at its payment methods.
 */
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import type { TefCardResult } from '@/tef/TefCardResult'
import type { PaymentMethodRecord } from '@/type/database'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { matchAllowedCardBrand, recordCardBrandMismatch } from './cardBrand'
import { OTHERS_UNDONE, undoCharge } from './undoCharge'

/** True when the card may be recorded under the method; false when its charge was undone. */
export function checkCardBrand(
  method: PaymentMethodRecord,
  card: TefCardResult,
  value: number,
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // The method's own model goes before the one in the settings; an empty one counts as not set.
    const model = method.tefmodel || getState().HelperSettings.tef.model
    // All four conditions must hold for a check: a Pix, a method identified by the card, another
    // model or a run outside the desktop shell is accepted without a look at the name.
    const isChecked = model === 'sitef' && isDesktopShell() && !method.identifybycard && method.type !== 'pix'
    if (!isChecked) return true
    const match = matchAllowedCardBrand(method, card.card_institution_name)
    if (match === 'ok') return true
    // Without a name there is nothing to compare, so the card passes and the report leaves a trace
    // with the NSU.
    if (match === 'unknown') {
      reportError(
        'medium',
        'tef',
        `Forma de pagamento "${method.name}" tem bandeiras aceitas, mas o SiTef não devolveu o nome do cartão; conferência não feita. NSU: ${card.card_nsu || '-'}`,
      )
      return true
    }
    return dispatch(settleMismatch(method, card, value))
  }
}

type Answer = 'undo' | 'release'

/** The sale stays blocked until the charge is undone or a supervisor accepts the card. */
function settleMismatch(method: PaymentMethodRecord, card: TefCardResult, value: number): AppThunk<Promise<boolean>> {
  return async dispatch => {
    let undoFailed = false
    // Two ways lead out: a reversed charge gives false, a release gives true. If the undoing fails
    // and the supervisor then declines, the third question still says that the undoing failed,
    // because the flag is not set back.
    for (;;) {
      const answer = await dispatch(askMismatch(method, card, undoFailed))
      if (answer === 'undo') {
        if (await dispatch(undoMismatch(method, card, value))) return false
        undoFailed = true
      } else if (await dispatch(askRelease(method, card, value))) return true
    }
  }
}

function askMismatch(
  method: PaymentMethodRecord,
  { card_institution_name }: TefCardResult,
  undoFailed: boolean,
): AppThunk<Promise<Answer>> {
  // Both names end up inside HTML text, so they are escaped before the tags are put around them.
  const card = `<b>${escapeHtml(card_institution_name ?? '')}</b>`
  const name = `<b>${escapeHtml(method.name ?? '')}</b>`
  return dispatch =>
    new Promise(resolve => {
      // The promise settles through one of the two buttons; the dialog offers no third way that
      // would leave the mismatch open.
      dispatch(
        dialogShow({
          title: undoFailed ? 'Não foi possível desfazer o pagamento' : 'Cartão diferente da forma de pagamento',
          text: undoFailed
            ? `O TEF não conseguiu desfazer a cobrança do cartão ${card} (forma de pagamento ${name}).<br><br>A venda continua bloqueada: tente desfazer de novo ou peça a liberação de um supervisor para aceitar este cartão. Se persistir, verifique no menu administrativo do TEF.`
            : `O cartão passado é ${card}, que não é aceito na forma de pagamento ${name}.<br><br>Desfaça o pagamento e escolha a forma correta, ou peça a liberação de um supervisor.`,
          buttons: [
            {
              text: undoFailed ? 'Tentar desfazer de novo' : 'Desfazer pagamento',
              color: 'danger',
              icon: 'undo',
              hotkey: 'enter',
              onClick: () => resolve('undo'),
            },
            { text: 'Liberar com supervisor', color: 'warning', icon: 'unlock', onClick: () => resolve('release') },
          ],
        }),
      )
    })
}

function undoMismatch(method: PaymentMethodRecord, card: TefCardResult, value: number): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const undone = await dispatch(undoCharge(method, card, value, 'ao desfazer um cartão de bandeira diferente'))
    // Whatever is not "reversed" counts as a charge that still stands: the sale stays where it is
    // and the caller's loop asks again.
    if (undone.outcome !== 'reversed') {
      reportError('high', 'tef', `Falha ao desfazer o pagamento de cartão de bandeira diferente: ${undone.message}`)
      return false
    }
    // Written after the reversal is certain, so the record does not say "undone" of a charge that
    // failed to be reversed.
    await recordCardBrandMismatch(method, card, value, 'undone')
    await dispatch(backToPaymentMethods())
    dispatch(
      dialogShow({
        title: 'Pagamento desfeito',
        text: `O cartão passado (${escapeHtml(card.card_institution_name ?? '')}) não é aceito em "${escapeHtml(method.name ?? '')}" e a cobrança foi desfeita.<br>Escolha a forma de pagamento correta para esse cartão.${undone.areOthersUndone ? OTHERS_UNDONE : ''}`,
      }),
    )
    return true
  }
}

function askRelease(method: PaymentMethodRecord, card: TefCardResult, value: number): AppThunk<Promise<boolean>> {
  return (dispatch, getState) =>
    new Promise(resolve => {
      // At a self-checkout the permission must be given on the spot, whatever the logged-in user
      // may do.
      const forcePrompt = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
      dispatch(
        askPermission(
          'can_release_card_brand_mismatch',
          async user => {
            // The acceptance is recorded before the promise resolves, so the payment does not go
            // on ahead of it. A decline resolves to false, which means another round of the
            // question and not a refused card.
            await recordCardBrandMismatch(method, card, value, 'accepted', user?.iduser ?? null)
            resolve(true)
          },
          () => resolve(false),
          `Liberação de cartão ${escapeHtml(card.card_institution_name ?? '')} na forma de pagamento ${escapeHtml(method.name ?? '')}`,
          null,
          { forcePrompt },
        ),
      )
    })
}
