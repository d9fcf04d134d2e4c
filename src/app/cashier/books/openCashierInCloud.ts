/*
 * Finds out whether the Portal knows an open cashier for this checkout and, if the operator
 * agrees, rebuilds it here. checkOpenCashierInCloud compares the answer with the local record and
 * returns a status, which restoreOpenCashierFromCloud turns into a notice, silence or an offer.
 * offerRestore asks the question, fetches the sales and has the cashier written after them. A
 * refusal is kept in storage and silences later automatic runs for that cashier.
 */
import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { server } from '@/sync/client/PortalClient'
import { type CashierControlRecord, SYNCHRONIZATION_SENT } from '@/type/database'
import { type CloudCashier, type IdentityConflict, readOpenedAnswer } from './cloudRecords'
import { fetchShiftDocuments } from './fetchShiftDocuments'

const CHECK_LIMIT_MS = 15_000
/** The cloud cashier whose restore the operator declined; an automatic run does not offer it again. */
const DECLINED_KEY = 'declinedCashierRestore'

/**
 * Travels with the status, so the restore fetches the sales with the same identity the check was
 * made with, even if the settings change while the question is open.
 */
interface CheckContext {
  operatorCashier: boolean
  requestData: Record<string, string>
}

/** What the Portal knows of an open cashier of this checkout, compared with the records here. */
export type CloudCashierCheck = CheckContext &
  (
    | { status: 'unavailable'; reason: 'offline' | 'operator' | 'error'; error?: unknown }
    | { status: 'conflict'; conflict: IdentityConflict }
    | { status: 'none' }
    | { status: 'closed-locally' | 'local' | 'pending'; cashiercontrol: CloudCashier }
  )

/**
 * Holds only requests that are still waiting; an entry goes when its request settles, so no answer
 * is kept for later checks.
 */
const questionsUnderWay = new Map<string, Promise<ReturnType<typeof readOpenedAnswer>>>()

/** The Portal client does not send a request twice at a time: a second check shares the answer of the first. */
function askOpenCashier(requestData: Record<string, string>) {
  // The text depends on the order of the fields, which is fixed because checkOpenCashierInCloud
  // builds them in one place.
  const key = JSON.stringify(requestData)
  // Reading the answer is part of the shared promise, so both callers get the same result or the
  // same error. The entry is removed after a failure too, which lets the next check ask afresh.
  const question =
    questionsUnderWay.get(key) ??
    server
      .get('/synchronize/cashiercontrol/opened', requestData, { timeout: CHECK_LIMIT_MS })
      .then(readOpenedAnswer)
      .finally(() => questionsUnderWay.delete(key))
  // The removal above runs asynchronously, so it cannot come before this line and leave a settled
  // promise behind.
  questionsUnderWay.set(key, question)
  return question
}

export function checkOpenCashierInCloud(): AppThunk<Promise<CloudCashierCheck>> {
  return async (_dispatch, getState) => {
    const { cashier, general } = getState().HelperSettings
    const operatorCashier = cashier.enableOperatorChange === true
    const operator = getLoggedUser()
    // The operator's reference goes before iduser. A part without a value spreads to nothing, so
    // its field is missing from the request instead of being sent empty.
    const requestData: Record<string, string> = {
      ...(operatorCashier && operator && { cashieriduser: String(operator.reference || operator.iduser) }),
      ...(general.terminalNumber && { terminalnumber: String(general.terminalNumber) }),
    }
    const context: CheckContext = { operatorCashier, requestData }
    // A false onLine is a sure sign of no connection, but a true one promises nothing; a request
    // that fails anyway ends in the catch below.
    if (!navigator.onLine) return { ...context, status: 'unavailable', reason: 'offline' }
    // Without an operator the request would not say whose cashier is meant.
    if (operatorCashier && !operator) return { ...context, status: 'unavailable', reason: 'operator' }

    try {
      const { conflict, cashiercontrol } = await askOpenCashier(requestData)
      // A conflict comes first, so a cashier that arrives in the same answer is not offered: it
      // may belong to another computer.
      if (conflict) return { ...context, status: 'conflict', conflict }
      if (!cashiercontrol) return { ...context, status: 'none' }

      const local = await db.cashiercontrol.get(cashiercontrol.idcashiercontrol)
      // A closing time here outweighs the open state in the cloud. Without a local record the
      // cashier is pending, the one status an automatic run acts on.
      const status = local ? (local.closed ? 'closed-locally' : 'local') : 'pending'
      return { ...context, status, cashiercontrol }
    } catch (error) {
      console.error('Falha ao consultar o caixa aberto na nuvem:', error)
      return { ...context, status: 'unavailable', reason: 'error', error }
    }
  }
}

/** Another checkout has the same identity in the cloud. */
export function describeIdentityConflict({ devicenumber }: IdentityConflict): string {
  const other = devicenumber ? ` (caixa ${escapeHtml(String(devicenumber))})` : ''
  return [
    `Este computador está com a mesma identificação na nuvem de outro caixa${other}.`,
    'Por isso o caixa aberto na nuvem não foi restaurado: ele pode ser de outro computador.',
    'Acione o suporte para gerar uma nova identificação deste computador (Configurações &gt; Modo avançado).',
  ].join('<br><br>')
}

/** Why there is nothing to restore, in the words a manual run shows. */
function explainOutcome(check: CloudCashierCheck): { title: string; text: string } | null {
  switch (check.status) {
    case 'unavailable':
      if (check.reason === 'offline') {
        return {
          title: 'Não foi possível consultar',
          text: 'Não foi possível consultar a nuvem porque este terminal está sem internet.',
        }
      }
      if (check.reason === 'operator') {
        return {
          title: 'Operador não identificado',
          text: 'Este terminal usa caixa por operador. Entre com o operador para restaurar o caixa dele.',
        }
      }
      return {
        title: 'Não foi possível consultar',
        text: `Houve uma falha ao consultar o caixa aberto na nuvem.<br><br>${escapeHtml(getErrorMessage(check.error))}`,
      }
    case 'conflict':
      return { title: 'Identificação duplicada', text: describeIdentityConflict(check.conflict) }
    case 'none':
      return {
        title: 'Nenhum caixa aberto',
        text: 'Não há caixa aberto sem fechamento na nuvem para este terminal.',
      }
    case 'closed-locally':
      return {
        title: 'Caixa já fechado',
        text: 'O caixa aberto na nuvem já foi fechado neste terminal e será atualizado na próxima sincronização.',
      }
    // Left are 'local' and 'pending', the two statuses that can lead to an offer.
    default:
      return null
  }
}

/**
 * Brings back, with the operator's consent, a cashier that is open in the cloud and missing here, with the sales of its
 * shift. A manual run explains every outcome; an automatic one is silent unless there is something to restore.
 */
export function restoreOpenCashierFromCloud({ manual = false } = {}): AppThunk<Promise<boolean>> {
  return async dispatch => {
    // Returns false with or without a dialog, so a caller can hand it on directly as the result of
    // the restore.
    const explain = (title: string, text: string) => {
      if (manual) dispatch(dialogShow({ title, text }))
      return false
    }
    try {
      const check = await dispatch(checkOpenCashierInCloud())
      const outcome = explainOutcome(check)
      if (outcome) return explain(outcome.title, outcome.text)
      // The other statuses have been explained by now; this test narrows the type to the variant
      // that carries cashiercontrol.
      if (check.status !== 'local' && check.status !== 'pending') return false
      const { cashiercontrol, status, operatorCashier, requestData } = check
      // A cashier that is already here is of interest to a manual run only, which can fetch sales
      // that are missing from its shift.
      if (status === 'local' && !manual) return false

      // With a cashier per operator only an open one of the same operator is in the way; otherwise
      // any open cashier is. The cloud cashier itself, found here under its own id, is no
      // obstacle.
      const other = await findOpenCashierHere(operatorCashier ? cashiercontrol.iduser : undefined)
      if (other && other.idcashiercontrol !== cashiercontrol.idcashiercontrol) {
        const owner = operatorCashier
          ? 'Este operador já tem um caixa aberto neste terminal.'
          : 'Este terminal tem um caixa aberto próprio.'
        return explain('Já existe caixa aberto', `${owner} Feche o caixa atual antes de restaurar o caixa da nuvem.`)
      }
      // A manual run passes over an earlier refusal and asks again.
      if (!manual && storage.getItem(DECLINED_KEY) === cashiercontrol.idcashiercontrol) return false
      return await dispatch(offerRestore(cashiercontrol, status === 'local', requestData))
    } catch (error) {
      console.error('Falha ao recuperar o caixa aberto da nuvem:', error)
      return explain(
        'Não foi possível recuperar',
        `Houve uma falha ao recuperar o caixa aberto da nuvem.<br><br>${escapeHtml(getErrorMessage(error))}`,
      )
    }
  }
}

async function findOpenCashierHere(iduser?: string | null): Promise<CashierControlRecord | undefined> {
  // Looks through the records until the first match. Without an iduser the operator does not
  // matter.
  return db.cashiercontrol
    .filter(cashier => Boolean(cashier.opened) && !cashier.closed && (!iduser || cashier.iduser === iduser))
    .first()
}

function offerRestore(
  cashier: CloudCashier,
  alreadyHere: boolean,
  requestData: Record<string, string>,
): AppThunk<Promise<boolean>> {
  return async dispatch => {
    // The name comes from the cloud and is placed inside markup, so it is escaped before the tags
    // are put around it.
    const opener = `<b>${escapeHtml(cashier.user_name || 'um operador')}</b>`
    const question = alreadyHere
      ? `O caixa aberto por ${opener} já existe neste terminal.<br><br>Deseja buscar na nuvem as vendas do turno que estiverem faltando?`
      : `Encontramos um caixa aberto por ${opener} que não foi fechado.<br><br>Deseja restaurar essa abertura e as vendas do turno para continuar de onde parou?`
    // The dialog answers through callbacks; the promise makes the thunk wait until one of them is
    // called.
    const isAccepted = await new Promise<boolean>(resolve => {
      dispatch(
        dialogConfirm(
          'Caixa aberto na nuvem',
          question,
          () => resolve(true),
          () => resolve(false),
        ),
      )
    })
    if (!isAccepted) {
      // Stored after a manual refusal as well. There is room for one id, so refusing another
      // cashier replaces the earlier one.
      storage.setItem(DECLINED_KEY, cashier.idcashiercontrol)
      return false
    }

    try {
      // The cashier comes last: with it the terminal sells again, so none of its sales may be missing by then.
      const { restored, processed } = await fetchShiftDocuments(requestData, cashier.idcashiercontrol)
      // A cashier that is already here is not written again, which keeps its local amounts and
      // movements as they are.
      if (!alreadyHere) await writeRestoredCashier(cashier)
      storage.removeItem(DECLINED_KEY)
      const report = `Caixa aberto restaurado da nuvem: ${processed} venda(s) no turno, ${restored} gravada(s) agora.`
      reportError('low', 'terminal-cashier', report)
      const text = `O caixa aberto foi restaurado com ${processed} venda(s) do turno.`
      dispatch(dialogShow({ title: 'Caixa restaurado', text }))
      return true
    } catch (error) {
      // Caught here and not left to the caller: the operator has agreed by now and must see the
      // failure, while the caller would stay silent in an automatic run. Sales stored so far
      // remain, and a new run skips them.
      console.error('Falha ao restaurar o caixa aberto:', error)
      reportError('medium', 'terminal-cashier', `Falha ao restaurar o caixa aberto: ${getErrorMessage(error)}`)
      const text = `Houve uma falha ao restaurar o caixa aberto.<br><br>${escapeHtml(getErrorMessage(error))}`
      dispatch(dialogShow({ title: 'Não foi possível restaurar', text }))
      return false
    }
  }
}

async function writeRestoredCashier(cloud: CloudCashier): Promise<void> {
  const { cashiercontrolpaymentmethod: amounts, cashiercontrolmovement: movements, ...cashier } = cloud
  const { idcashiercontrol, opened } = cashier
  // Checked before anything is written: the opening time marks where the shift begins and stands
  // in for a missing created below.
  if (!opened) throw new Error('A nuvem não informou a abertura do caixa.')
  // Puts a row under this cashier, whatever id it carried, and dates it with the opening when it
  // has no time of its own.
  const complete = <Row extends { created: Date | null }>(row: Row) => ({
    ...row,
    idcashiercontrol,
    created: row.created ?? opened,
  })
  await runCriticalWrite(() =>
    db.transaction('rw', [db.cashiercontrol, db.cashiercontrolpaymentmethod, db.cashiercontrolmovement], async () => {
      // The cashier and its amounts and movements are written together or not at all. Records with
      // the same key are replaced, so a repeated restore does not double them. The null in closed
      // makes the cashier count as open in findOpenCashierHere.
      await db.cashiercontrol.put({
        ...complete(cashier),
        opened,
        closed: null,
        synchronization: SYNCHRONIZATION_SENT,
      })
      await db.cashiercontrolpaymentmethod.bulkPut(amounts.map(complete))
      await db.cashiercontrolmovement.bulkPut(movements.map(complete))
    }),
  )
}
