import type { AppDispatch, AppState, AppThunk } from '@/core/store'
// biome-ignore lint/suspicious/noImportCycles: a command's end prices the lines anew, which is a command too
import { settleItemEntry } from '@/sale/engine/payment/saleBeforePromotions'
import { isSaleAction } from '@/sale/state/saleReducer'

export interface SaleCommandOptions {
  /** A call while a command of this name waits or runs gets that one's result. */
  joinAs?: string
  /** Runs at once, beside the command under way: what ends the sale must not wait for it. */
  passes?: boolean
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
  /** A reset from outside ended the sale that the command worked on. */
  isAbandoned: boolean
}

const doNothing = () => {}

/** One queue for each store, found by the function that reads its state. */
const queues = new WeakMap<() => AppState, CommandQueue>()

function getQueue(getState: () => AppState): CommandQueue {
  const known = queues.get(getState)
  if (known) return known
  const queue: CommandQueue = { last: null, joinable: new Map(), running: null }
  queues.set(getState, queue)
  return queue
}

/**
 * Runs one act on the sale at a time, in the order of the calls: entries, scans, touches, price rewrites and the way to
 * payment go through here. What a command dispatches runs as part of it; what it leaves behind (a permission granted
 * later, a dialog's button) queues anew. A command must not wait for the answer of another one.
 */
export function runSaleCommand<Result>(
  command: AppThunk<Promise<Result>>,
  { joinAs, passes = false }: SaleCommandOptions = {},
): AppThunk<Promise<Result>> {
  return (dispatch, getState) => {
    const queue = getQueue(getState)
    if (queue.running?.dispatch === dispatch) return command(dispatch, getState, undefined)

    const joined = joinAs === undefined ? undefined : queue.joinable.get(joinAs)
    if (joined) return joined as Promise<Result>

    const run = () => runCommand(queue, command, dispatch, getState)
    const started = passes ? command(dispatch, getState, undefined) : queue.last ? queue.last.then(run) : run()
    // Whoever waited for it may call the same command again at once, and then means a new run.
    const result = started.finally(() => {
      if (queue.last === end) queue.last = null
      if (joinAs !== undefined && queue.joinable.get(joinAs) === result) queue.joinable.delete(joinAs)
    })
    // The caller hears of a failure; the next command runs all the same.
    const end = result.then(doNothing, doNothing)
    if (!passes) queue.last = end
    if (joinAs !== undefined) queue.joinable.set(joinAs, result)
    return result
  }
}

async function runCommand<Result>(
  queue: CommandQueue,
  command: AppThunk<Promise<Result>>,
  dispatch: AppDispatch,
  getState: () => AppState,
): Promise<Result> {
  const running: Command = { isAbandoned: false, dispatch }
  running.dispatch = ((action: unknown) => {
    if (typeof action === 'function') return action(running.dispatch, getState, undefined)
    // Its sale is over: a late answer must not land in the next one.
    if (running.isAbandoned && isSaleAction(action)) return action
    return dispatch(action as Parameters<AppDispatch>[0])
  }) as AppDispatch
  queue.running = running
  try {
    return await command(running.dispatch, getState, undefined)
  } finally {
    if (!running.isAbandoned) await running.dispatch(settleItemEntry())
    if (queue.running === running) queue.running = null
  }
}

/** The end of the command that is joined by this name, however it ends; null while there is none. */
export function getSaleCommandEnd(joinAs: string): AppThunk<Promise<void> | null> {
  return (_dispatch, getState) => getQueue(getState).joinable.get(joinAs)?.then(doNothing, doNothing) ?? null
}

/** Whether a command is under way: what it does to the sale is settled at its end. */
export function isSaleCommandRunning(getState: () => AppState): boolean {
  return getQueue(getState).running !== null
}

/** The sale is being reset: a command of the old one that still runs no longer holds up, or writes into, the new one. */
export function abandonSaleCommand(): AppThunk<void> {
  return (dispatch, getState) => {
    const queue = getQueue(getState)
    if (!queue.running || queue.running.dispatch === dispatch) return
    queue.running.isAbandoned = true
    queue.running = null
    queue.last = null
    queue.joinable.clear()
  }
}
