import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { parseCloudDate } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { logFailure } from '@/helper/Function/report/logFailure'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { server } from '@/sync/client/PortalClient'
import type {
  CashierControlMovementRecord,
  CashierControlPaymentMethodRecord,
  CashierControlRecord,
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
} from '@/type/database'

const CHECK_LIMIT_MS = 15_000
const PAGE_LIMIT_MS = 30_000
const PAGE_SIZE = 50
/** The cloud cashier whose restore the operator declined; an automatic run does not offer it again. */
const DECLINED_KEY = 'declinedCashierRestore'

type CloudRow<Row> = { [Field in keyof Row]?: unknown }

/** An open cashier as the Portal tells it: dates and numbers are texts. */
export interface CloudCashier extends CloudRow<CashierControlRecord> {
  idcashiercontrol: string
  iduser?: string
  user_name?: string
  opened?: string
  created?: string
  cashiercontrolpaymentmethod?: CloudRow<CashierControlPaymentMethodRecord>[]
  cashiercontrolmovement?: CloudRow<CashierControlMovementRecord>[]
}

export interface IdentityConflict {
  devicenumber?: string | number
}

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

export function checkOpenCashierInCloud(iddevice?: string, idcontract?: string): AppThunk<Promise<CloudCashierCheck>> {
  return async (_dispatch, getState) => {
    const { cashier, general } = getState().HelperSettings
    const operatorCashier = cashier.enableOperatorChange === true
    const operator = getLoggedUser()
    const requestData: Record<string, string> = {
      ...(iddevice && { iddevice }),
      ...(idcontract && { idcontract }),
      ...(operatorCashier && operator && { cashieriduser: String(operator.reference || operator.iduser) }),
      ...(general.terminalNumber && { terminalnumber: String(general.terminalNumber) }),
    }
    const context: CheckContext = { operatorCashier, requestData }
    if (!navigator.onLine) return { ...context, status: 'unavailable', reason: 'offline' }
    if (operatorCashier && !operator) return { ...context, status: 'unavailable', reason: 'operator' }

    try {
      const answer = await server.get<{ cashiercontrol?: CloudCashier | null; conflict?: IdentityConflict }>(
        '/synchronize/cashiercontrol/opened',
        requestData,
        { timeout: CHECK_LIMIT_MS },
      )
      // True: an equal question is still on its way, so this one has no answer of its own.
      if (answer === true) return { ...context, status: 'none' }
      const { conflict, cashiercontrol } = answer.data
      if (conflict) return { ...context, status: 'conflict', conflict }
      if (!cashiercontrol?.idcashiercontrol) return { ...context, status: 'none' }

      const local = await db.cashiercontrol.get(cashiercontrol.idcashiercontrol)
      const status = local ? (local.closed ? 'closed-locally' : 'local') : 'pending'
      return { ...context, status, cashiercontrol }
    } catch (error) {
      logFailure('Falha ao consultar o caixa aberto na nuvem:', error)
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
    default:
      return null
  }
}

/**
 * Brings back, with the operator's consent, a cashier that is open in the cloud and missing here, with the sales of its
 * shift. A manual run explains every outcome; an automatic one is silent unless there is something to restore.
 */
export function restoreOpenCashierFromCloud(
  iddevice?: string,
  idcontract?: string,
  { manual = false } = {},
): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const explain = (title: string, text: string) => {
      if (manual) dispatch(dialogShow({ title, text }))
      return false
    }
    try {
      const check = await dispatch(checkOpenCashierInCloud(iddevice, idcontract))
      const outcome = explainOutcome(check)
      if (outcome) return explain(outcome.title, outcome.text)
      if (check.status !== 'local' && check.status !== 'pending') return false
      const { cashiercontrol, status, operatorCashier, requestData } = check
      if (status === 'local' && !manual) return false

      const other = await findOpenCashierHere(operatorCashier ? cashiercontrol.iduser : undefined)
      if (other && other.idcashiercontrol !== cashiercontrol.idcashiercontrol) {
        const owner = operatorCashier
          ? 'Este operador já tem um caixa aberto neste terminal.'
          : 'Este terminal tem um caixa aberto próprio.'
        return explain('Já existe caixa aberto', `${owner} Feche o caixa atual antes de restaurar o caixa da nuvem.`)
      }
      if (!manual && storage.getItem(DECLINED_KEY) === cashiercontrol.idcashiercontrol) return false
      return await dispatch(offerRestore(cashiercontrol, status === 'local', requestData))
    } catch (error) {
      logFailure('Falha ao recuperar o caixa aberto da nuvem:', error)
      return explain(
        'Não foi possível recuperar',
        `Houve uma falha ao recuperar o caixa aberto da nuvem.<br><br>${escapeHtml(getErrorMessage(error))}`,
      )
    }
  }
}

async function findOpenCashierHere(iduser?: string): Promise<CashierControlRecord | undefined> {
  return db.cashiercontrol
    .filter(cashier => Boolean(cashier.opened) && !cashier.closed && (!iduser || cashier.iduser === iduser))
    .first()
}

function offerRestore(
  cashier: CloudCashier,
  alreadyHere: boolean,
  requestData: Record<string, string>,
): AppThunk<Promise<boolean>> {
  return dispatch => {
    const opener = `<b>${escapeHtml(cashier.user_name || 'um operador')}</b>`
    const text = alreadyHere
      ? `O caixa aberto por ${opener} já existe neste terminal.<br><br>Deseja buscar na nuvem as vendas do turno que estiverem faltando?`
      : `Encontramos um caixa aberto por ${opener} que não foi fechado.<br><br>Deseja restaurar essa abertura e as vendas do turno para continuar de onde parou?`

    return new Promise(resolve => {
      const restore = async () => {
        try {
          const { restored, processed } = await fetchShiftDocuments(requestData, cashier.idcashiercontrol)
          if (!alreadyHere) await writeRestoredCashier(cashier)
          storage.removeItem(DECLINED_KEY)
          reportError(
            'low',
            'terminal-cashier',
            `Caixa aberto restaurado da nuvem: ${processed} venda(s) no turno, ${restored} gravada(s) agora.`,
          )
          dispatch(
            dialogShow({
              title: 'Caixa restaurado',
              text: `O caixa aberto foi restaurado com ${processed} venda(s) do turno.`,
            }),
          )
          resolve(true)
        } catch (error) {
          logFailure('Falha ao restaurar o caixa aberto:', error)
          reportError('medium', 'terminal-cashier', `Falha ao restaurar o caixa aberto: ${getErrorMessage(error)}`)
          dispatch(
            dialogShow({
              title: 'Não foi possível restaurar',
              text: `Houve uma falha ao restaurar o caixa aberto.<br><br>${escapeHtml(getErrorMessage(error))}`,
            }),
          )
          resolve(false)
        }
      }
      const decline = () => {
        storage.setItem(DECLINED_KEY, cashier.idcashiercontrol)
        resolve(false)
      }
      dispatch(dialogConfirm('Caixa aberto na nuvem', text, restore, decline))
    })
  }
}

const toNumber = (value: unknown): number | null => {
  if (value === null || value === undefined || value === '') return null
  const number = Number(value)
  return Number.isFinite(number) ? number : null
}

/** The same record with the named fields read as dates and numbers. */
function convert<Row>(row: CloudRow<Row>, dates: readonly (keyof Row)[], numbers: readonly (keyof Row)[]): Row {
  const converted = { ...row } as Record<keyof Row, unknown>
  for (const field of dates) if (field in converted) converted[field] = parseCloudDate(converted[field] as string)
  for (const field of numbers) if (field in converted) converted[field] = toNumber(converted[field])
  return converted as Row
}

type CloudDocument = CloudRow<DocumentRecord> & {
  iddocument: string
  documentproduct?: CloudRow<DocumentProductRecord>[]
  documentpayment?: CloudRow<DocumentPaymentRecord>[]
}

const DOCUMENT_NUMBERS = [
  'terminal_number',
  'document_number',
  'total_quantity',
  'total_gross',
  'total_discount',
  'total_surcharge',
  'total_delivery_fee',
  'total_service_fee',
  'total_promotion',
  'total_document',
  'total_received',
  'total_change',
] as const
const LINE_NUMBERS = [
  'sequential',
  'original_price',
  'price',
  'quantity',
  'unit_discount',
  'unit_surcharge',
  'unit_promotion',
  'total_gross',
  'total_discount',
  'total_surcharge',
  'total_item',
] as const
const PAYMENT_NUMBERS = ['total_payment', 'total_received', 'total_change', 'installments'] as const

/** Stores the sales of the shift that are missing here, page by page; what is stored stays when a later page fails. */
export async function fetchShiftDocuments(
  requestData: Record<string, string>,
  idcashiercontrol: string,
): Promise<{ restored: number; processed: number }> {
  let restored = 0
  let processed = 0
  let expected: number | null = null
  for (let offset = 0; ; offset += PAGE_SIZE) {
    const answer = await server.get<{
      cashiercontrol?: { idcashiercontrol?: string }
      total?: unknown
      document?: CloudDocument[]
    }>(
      '/synchronize/cashiercontrol/opened/document',
      { ...requestData, idcashiercontrol, limit: PAGE_SIZE, offset },
      { timeout: PAGE_LIMIT_MS },
    )
    if (answer === true) throw new Error('A nuvem ainda responde a um pedido igual. Tente restaurar novamente.')
    const answeredId = answer.data.cashiercontrol?.idcashiercontrol
    if (answeredId && answeredId !== idcashiercontrol) {
      throw new Error('O caixa aberto deste terminal mudou durante a restauração.')
    }
    expected ??= toNumber(answer.data.total) ?? 0
    const page = answer.data.document ?? []
    if (!page.length) break
    restored += await storeMissingDocuments(page)
    processed += page.length
    if (processed >= expected || page.length < PAGE_SIZE) break
  }
  if (processed < (expected ?? 0)) {
    throw new Error(`Foram recuperadas ${processed} de ${expected} vendas do turno. Tente restaurar novamente.`)
  }
  return { restored, processed }
}

async function storeMissingDocuments(page: CloudDocument[]): Promise<number> {
  const known = new Set(
    await db.document
      .where('iddocument')
      .anyOf(page.map(row => row.iddocument))
      .primaryKeys(),
  )
  const missing = page.filter(row => !known.has(row.iddocument))
  if (!missing.length) return 0

  const documents = missing.map(({ documentproduct: _lines, documentpayment: _payments, ...row }) => ({
    ...convert<DocumentRecord>(row, ['created', 'cancelled'], DOCUMENT_NUMBERS),
    synchronization: 2,
    synchronization_fiscal_pending: 2,
    contingency: 0,
  }))
  const lines = missing.flatMap(({ iddocument, documentproduct = [] }) =>
    documentproduct.map(row => ({ ...convert<DocumentProductRecord>(row, ['created'], LINE_NUMBERS), iddocument })),
  )
  const payments = missing.flatMap(({ iddocument, documentpayment = [] }) =>
    documentpayment.map(row => ({
      ...convert<DocumentPaymentRecord>(row, ['created', 'updated'], PAYMENT_NUMBERS),
      iddocumentpayment: crypto.randomUUID(),
      iddocument,
    })),
  )
  await runCriticalWrite(() =>
    db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
      await db.documentproduct.bulkPut(lines)
      await db.documentpayment.bulkPut(payments)
      await db.document.bulkPut(documents)
    }),
  )
  return missing.length
}

async function writeRestoredCashier(cashier: CloudCashier): Promise<void> {
  const { idcashiercontrol } = cashier
  const opened = parseCloudDate(cashier.opened)
  if (!opened) throw new Error('A nuvem não informou a abertura do caixa.')
  const readRow = <Row extends { amount: number }>(row: CloudRow<Row>) => ({
    ...convert<Row>(row, ['created', 'updated'] as (keyof Row)[], []),
    idcashiercontrol,
    amount: toNumber(row.amount) ?? 0,
  })
  await runCriticalWrite(() =>
    db.transaction('rw', db.cashiercontrol, db.cashiercontrolpaymentmethod, db.cashiercontrolmovement, async () => {
      await db.cashiercontrol.put({
        idcashiercontrol,
        created: parseCloudDate(cashier.created) ?? opened,
        opened,
        closed: null,
        iduser: cashier.iduser ?? null,
        user_name: cashier.user_name ?? null,
        synchronization: 2,
      })
      await db.cashiercontrolpaymentmethod.bulkPut(
        (cashier.cashiercontrolpaymentmethod ?? []).map(row => readRow<CashierControlPaymentMethodRecord>(row)),
      )
      await db.cashiercontrolmovement.bulkPut(
        (cashier.cashiercontrolmovement ?? []).map(row => ({
          ...readRow<CashierControlMovementRecord>(row),
          idcustomerorder: (row.idcustomerorder as string | undefined) ?? null,
        })),
      )
    }),
  )
}
