import * as v from 'valibot'
import type { AppState, AppThunk } from '@/core/store'
import { isCriticalWriteInProgress } from '@/helper/Database/criticalWrite'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { type PassResult, synchronizeAll } from '@/sync/synchronizeAll'
import { ExpectedRequestFailure, type RequestResult, readInput, SALE_IN_PROGRESS } from './remoteRequest'

const ANSWER_WITHIN_MS = 10_000
const BUSY_PREFIX = 'synchronizing'

const SynchronizeInput = v.object({ mode: v.optional(v.unknown()) })

/** A sequential pass that the back office asked for. A long one goes on after the answer. */
export function synchronizeRemotely(input: unknown): AppThunk<Promise<RequestResult>> {
  return async (dispatch, getState) => {
    const isComplete = readInput(SynchronizeInput, input).mode === 'complete'
    const mode = isComplete ? 'complete' : 'changed'
    if (isComplete && (getState().SceneSale.saleInitialized || isCriticalWriteInProgress())) {
      return { output: SALE_IN_PROGRESS }
    }

    const pass = dispatch(synchronizeAll(isComplete, false)).then(requireNoFailedStep)
    const result = await Promise.race([pass, sleep(ANSWER_WITHIN_MS).then(() => null)])
    if (result) return { output: result.completed ? { ok: true, status: 'concluida', mode } : SALE_IN_PROGRESS }

    pass.catch(error =>
      reportError('low', 'terminal-request', `Sincronização remota (fundo) falhou: ${getErrorMessage(error)}`),
    )
    return { output: { ok: true, status: 'em-andamento', mode, pending: listBusySteps(getState()) } }
  }
}

function requireNoFailedStep(result: PassResult): PassResult {
  if (result.failed > 0) throw new ExpectedRequestFailure(`${result.failed} etapa(s) da sincronização com falha.`)
  return result
}

function listBusySteps({ HelperSynchronizer }: AppState): string[] {
  return Object.entries(HelperSynchronizer)
    .filter(([name, isBusy]) => name.startsWith(BUSY_PREFIX) && isBusy === true)
    .map(([name]) => name.slice(BUSY_PREFIX.length))
}
