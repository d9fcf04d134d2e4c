import type { AppDispatch, AppState, AppThunk } from '@/core/store'
// biome-ignore lint/suspicious/noImportCycles: a command's end prices the lines anew, which is a command too
import { settleItemEntry } from '@/sale/engine/payment/saleBeforePromotions'
import { isSaleAction } from '@/sale/state/saleReducer'
import { watchSale } from '@/sale/state/watchSale'

export interface SaleCommandOptions {
  /** A call while a command of this name waits or runs gets that one's result. */
  joinAs?: string
  /** It moves money or ends the sale, which nobody gives up meanwhile. */
  locks?: boolean
}

interface CommandQueue {
  /** The end of the last command in line; null while nothing waits or runs. */
  last: Promise<unknown> | null
  joinable: Map<string, Promise<unknown>>
  running: Command | null
}

interface Command {
  /** Whatever is dispatched with it belongs to the command. */
  dispatch: AppDispatch
  isLocking: boolean
  /** Lets the next command begin. */
  leave: () => void
}

const doNothing = () => {}

/** One queue for each store, found by the function that reads its state. */
const queues = new WeakMap<() => AppState, CommandQueue>()
/** The dispatches of the commands that were given up while they ran. */
const abandoned = new WeakSet<AppDispatch>()

function getQueue(getState: () => AppState): CommandQueue {
  const known = queues.get(getState)
  if (known) return known
  const queue: CommandQueue = { last: null, joinable: new Map(), running: null }
  queues.set(getState, queue)
  return queue
}

/**
 * Runs one act on the sale at a time, in the order of the calls: entries, payments, the finalization and reversals go
 * through here, and keys wait at `saleGate` meanwhile. What a command dispatches runs as part of it; what
 * it leaves behind (a permission granted later, a dialog's button) queues anew. A command must not wait for the answer
 * of another one. One whose sale is over before its turn does not run, and answers undefined.
 */
export function runSaleCommand<Result>(
  command: AppThunk<Promise<Result>>,
  { joinAs, locks = false }: SaleCommandOptions = {},
): AppThunk<Promise<Result | undefined>> {
  return (dispatch, getState) => {
    const queue = getQueue(getState)
    if (abandoned.has(dispatch)) return Promise.resolve(undefined)
    if (queue.running?.dispatch === dispatch) {
      queue.running.isLocking ||= locks
      return command(dispatch, getState, undefined)
    }
    const joined = joinAs === undefined ? undefined : queue.joinable.get(joinAs)
    if (joined) return joined as Promise<Result>

    let result: Promise<Result | undefined> | undefined
    let letNextBegin = doNothing
    const end = new Promise<void>(resolve => {
      letNextBegin = resolve
    })
    const leave = () => {
      if (queue.last === end) queue.last = null
      // Whoever waited for it may call the same command again at once, and then means a new run.
      if (joinAs !== undefined && queue.joinable.get(joinAs) === result) queue.joinable.delete(joinAs)
      letNextBegin()
    }
    const { last } = queue
    const isSameSale = watchSale(getState)
    queue.last = end

    const run = async () => {
      if (!isSameSale() || getQueue(getState) !== queue) return undefined
      return runCommand(command, { dispatch, isLocking: locks, leave }, getState)
    }
    // The caller hears of a failure; the next command runs all the same.
    result = (last ? last.then(run) : run()).finally(leave)
    if (joinAs !== undefined) queue.joinable.set(joinAs, result)
    return result
  }
}

async function runCommand<Result>(
  command: AppThunk<Promise<Result>>,
  running: Command,
  getState: () => AppState,
): Promise<Result> {
  const queue = getQueue(getState)
  const { dispatch } = running
  running.dispatch = ((action: unknown) => {
    if (typeof action === 'function') return action(running.dispatch, getState, undefined)
    // Its sale is over: a late answer must not land in the next one.
    if (isSaleAction(action) && abandoned.has(running.dispatch)) return action
    return dispatch(action as Parameters<AppDispatch>[0])
  }) as AppDispatch
  queue.running = running
  try {
    return await command(running.dispatch, getState, undefined)
  } finally {
    if (queue.running === running) await running.dispatch(settleItemEntry())
    if (queue.running === running) queue.running = null
  }
}

/** The command has done what nothing may come between; its rest (a drawer, a printout) runs beside the next one. */
export function leaveSaleCommand(): AppThunk<void> {
  return (dispatch, getState) => {
    const queue = getQueue(getState)
    const { running } = queue
    if (running?.dispatch !== dispatch) return
    queue.running = null
    running.leave()
  }
}

/** Asked by a command after a wait, before it charges, prints or asks: its sale was cancelled or reset meanwhile. */
export function isSaleOver(): AppThunk<boolean> {
  return dispatch => abandoned.has(dispatch)
}

/** The end of the commands that wait or run now, however they end; null while there are none. */
export function getSaleCommandsEnd(getState: () => AppState): Promise<unknown> | null {
  return getQueue(getState).last
}

/** Whether a command is under way: what it does to the sale is settled at its end. */
export function isSaleCommandRunning(getState: () => AppState): boolean {
  return getQueue(getState).running !== null
}

/** Whether money is being moved, or the sale ended. */
export function isSaleLocked(getState: () => AppState): boolean {
  return getQueue(getState).running?.isLocking === true
}

/** The sale ends: what runs or waits for it no longer holds up, or writes into, what comes after. */
export function abandonSaleCommand(): AppThunk<void> {
  return (dispatch, getState) => {
    const queue = getQueue(getState)
    const { running } = queue
    if (running?.dispatch === dispatch) return
    queue.running = null
    queues.delete(getState)
    if (!running) return
    abandoned.add(running.dispatch)
    running.leave()
  }
}
