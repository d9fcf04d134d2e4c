/*
 * Turns the wizard's answers into a stored cashier movement. The saving flag is held while the
 * booking looks up the requester, asks for permission, checks the available money and writes the
 * record, and is released before the drawer and the receipt. A refusal is thrown and shown as a
 * dialog, whereas a denied permission or a repeated movement comes back as null. Once the record
 * is stored, a fresh movement can be entered even while the receipt still prints.
 */
import { buildCashierMovement } from '@/cashier/books/buildCashierMovement'
import { getAvailableAmount } from '@/cashier/books/getAvailableAmount'
import { printMovementReceiptSafely } from '@/cashier/books/printCashierMovementReceipt'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import { type CashierMovementState, HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { listUsers } from '@/helper/Function/findUsers'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { escapeHtml } from '@/helper/Function/text'
import type { CashierControlMovementRecord, PaymentMethodRecord, UserRecord } from '@/type/database'
import { closeCashierMovement } from './openCashierMovement'

/** An equal movement within this time is a second press, not a second movement. */
const DUPLICATE_WINDOW_MS = 3000

/** Why a movement is not stored, as the operator reads it. */
class MovementRefusal extends Error {
  /**
   * The message goes to Error and the title travels beside it, so one catch can show refusals and
   * unexpected failures alike.
   */
  constructor(
    readonly title: string,
    message: string,
  ) {
    super(message)
  }
}

/** Stores the wizard's movement, opens the drawer and prints the receipt. Answers whether it was stored. */
export function saveCashierMovement(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const movement = getState().HelperCashierMovement
    const method = movement.paymentMethodList[movement.paymentMethodIndex ?? -1]
    // Written as a negated comparison so that NaN is turned away along with zero and negative
    // amounts.
    if (movement.saving || !method || !(movement.amount > 0)) return false
    // Must come before the first await: a second call in the same tick then sees it and stops.
    dispatch(HelperCashierMovement.updateReducer({ saving: true }))
    let record: CashierControlMovementRecord | null
    try {
      record = await dispatch(bookMovement(movement, method))
    } catch (error) {
      const title = error instanceof MovementRefusal ? error.title : 'Houve uma falha'
      dispatch(dialogShow({ title, text: escapeHtml(getErrorMessage(error)) }))
      return false
    } finally {
      // Released before the receipt is printed: the next movement need not wait for the printer.
      dispatch(HelperCashierMovement.updateReducer({ saving: false }))
    }
    if (record) await dispatch(finishMovement(record, method))
    return record !== null
  }
}

/**
 * Works on the movement as it was when saving began, so later changes in the wizard do not reach
 * the record.
 */
function bookMovement(
  movement: CashierMovementState,
  paymentMethod: PaymentMethodRecord,
): AppThunk<Promise<CashierControlMovementRecord | null>> {
  return async (dispatch, getState) => {
    const { operation, amount, description } = movement
    const cashier = await getOpenCashierControl(getState())
    if (!cashier) {
      throw new MovementRefusal('Caixa não aberto', 'Desculpe, não foi possível carregar o registro do caixa aberto.')
    }
    // Looked up before the permission is asked, so an unknown CPF ends the booking without
    // bothering anyone for approval.
    const person = await findRequester(movement.userIdentification)
    if (!operation || !(await dispatch(askMovementPermission(movement)))) return null

    const { blockMovementOutWithoutCashAvailable: blocks, mergeSaleAndBudget } = getState().HelperSettings.cashier
    // Only an explicit false lifts the check; a setting that was never stored blocks as well.
    if (movement.moveType === 'out' && blocks !== false) {
      const available = await getAvailableAmount(cashier, paymentMethod.idpaymentmethod, mergeSaleAndBudget === true)
      const text = 'Desculpe, o valor informado é maior do que o valor disponível em caixa.'
      // Equality passes: with 30 available, 30 may leave and 30.01 may not.
      if (available < amount) throw new MovementRefusal('Valor não disponível', text)
    }
    const record = buildCashierMovement(cashier, { operation, paymentMethod, amount, description, person })
    if (await addUnlessRepeated(record)) return record
    showFastMessage('Movimentação já foi registrada', 'warning')
    return null
  }
}

async function findRequester(cpf: string | null): Promise<UserRecord | null> {
  if (!cpf) return getLoggedUser()
  // Both sides are reduced to digits, so a CPF stored with or without punctuation matches the
  // masked one.
  const user = (await listUsers()).find(({ identification }) => onlyNumbers(identification ?? '') === onlyNumbers(cpf))
  if (user) return user
  throw new MovementRefusal(
    'Usuário não encontrado',
    `Desculpe, não foi possível localizar o usuário com CPF '${cpf}'.`,
  )
}

function askMovementPermission({ operation, operationAuthorized }: CashierMovementState): AppThunk<Promise<boolean>> {
  return async dispatch => {
    // Income and reinforcement need no permission here, and a bleed authorized when it was chosen
    // is not asked again. An expense is asked for at each saving.
    if (operation !== 'expense' && (operation !== 'bleed' || operationAuthorized)) return true
    const permission = operation === 'expense' ? 'can_perform_payment' : 'can_perform_bleed'
    // Stays pending until the operator answers, which also keeps saving set and further saves out.
    return new Promise(resolve =>
      dispatch(
        askPermission(
          permission,
          () => resolve(true),
          () => resolve(false),
        ),
      ),
    )
  }
}

/**
 * Equal means the same user, method, operation and amount within the window, in the same cashier.
 * The stored amount goes through Number so that a numeric text would compare equal too. The time
 * difference is taken without its sign, so a record dated slightly ahead counts as well.
 */
function addUnlessRepeated(record: CashierControlMovementRecord): Promise<boolean> {
  const isRepeated = (other: CashierControlMovementRecord) =>
    other.iduser === record.iduser &&
    other.idpaymentmethod === record.idpaymentmethod &&
    other.operation === record.operation &&
    Number(other.amount) === record.amount &&
    Math.abs(Number(record.created) - Number(other.created)) <= DUPLICATE_WINDOW_MS
  const { cashiercontrolmovement: movements } = db
  return runCriticalWrite(() =>
    db.transaction('rw', movements, async () => {
      const others = await movements.where({ idcashiercontrol: record.idcashiercontrol }).toArray()
      if (others.some(isRepeated)) return false
      await movements.add(record)
      return true
    }),
  )
}

function finishMovement(record: CashierControlMovementRecord, method: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Closed before the drawer and the receipt, and not awaited. A wizard opened during printing
    // is therefore never touched by this movement.
    if (getState().HelperCashierMovement.visible) void dispatch(closeCashierMovement())
    if (paymentMethodOpensDrawer(method)) {
      const open = () => void dispatch(openCashDrawer())
      const refuse = () => showFastMessage('Sem permissão para abrir a gaveta', 'warning')
      // Money going out opens the drawer without a further question, while money coming in needs
      // the drawer permission. A refusal only shows a notice, as the movement is already stored.
      if (record.movetype === 'out') open()
      else dispatch(askPermission('can_open_cash_drawer', open, refuse))
    }
    showFastMessage('Movimentação registrada com sucesso!')
    const { printViasNumberForBleed } = getState().HelperSettings.cashier
    // A bleed prints two copies unless the store sets a number, and a stored 0 is kept as 0. Other
    // operations print one.
    const copies = record.operation === 'bleed' ? Number(printViasNumberForBleed ?? 2) : 1
    await dispatch(printMovementReceiptSafely(record.idcashiercontrolmovement, copies))
  }
}
