import { HelperSynchronizer } from '@/core/slices/HelperSynchronizer'
import type { AppState, AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { handleSynchronizeError } from './handleSynchronizeError'

/** The busy flags of the slice, one for each step. */
export type BusyFlag = Extract<keyof AppState['HelperSynchronizer'], `synchronizing${string}`>

/** One kind of record on its way to or from the Portal. */
export interface SynchronizationStep {
  busyFlag: BusyFlag
  /** What the log says before, after and when it fails. */
  log: { start: string; end: string; failure: string }
  /** `full` asks for a complete transfer instead of the changes. */
  work: (full: boolean) => AppThunk<Promise<unknown>>
  /** Brings the total that the home scene shows up to date. */
  countRecords?: () => AppThunk<Promise<void>>
  /** Failures that tell the operator nothing. */
  isExpectedFailure?: (error: unknown) => boolean
}

/** `running`: it was under way already and nothing was started. */
export type StepOutcome = 'done' | 'failed' | 'running'

export function logLines(subject: string): SynchronizationStep['log'] {
  return {
    start: `Iniciando sincronização de ${subject}`,
    end: `Finalizada sincronização de ${subject}`,
    failure: `Erro ao sincronizar ${subject}`,
  }
}

/** Runs a step, one at a time of each kind; whatever happens in it is logged and shown here. */
export function runStep(step: SynchronizationStep, full: boolean): AppThunk<Promise<StepOutcome>> {
  return async (dispatch, getState) => {
    if (getState().HelperSynchronizer[step.busyFlag]) return 'running'
    dispatch(HelperSynchronizer.updateReducer({ [step.busyFlag]: true }))
    writeNativeLog(step.log.start)
    try {
      await dispatch(step.work(full))
      writeNativeLog(step.log.end)
      return 'done'
    } catch (error) {
      writeNativeLog(`${step.log.failure}: ${getErrorMessage(error)}`, 'ERROR')
      if (step.isExpectedFailure?.(error)) return 'done'
      handleSynchronizeError(error, step.log.failure)
      return 'failed'
    } finally {
      dispatch(HelperSynchronizer.updateReducer({ [step.busyFlag]: false }))
      const tell = (error: unknown) => handleSynchronizeError(error, step.log.failure)
      if (step.countRecords) await dispatch(step.countRecords()).catch(tell)
    }
  }
}

/** A step as the scenes start it: true when it was already running. Never fails. */
export function startStep(step: SynchronizationStep, full = false): AppThunk<Promise<true | undefined>> {
  return async dispatch => ((await dispatch(runStep(step, full))) === 'running' ? true : undefined)
}
