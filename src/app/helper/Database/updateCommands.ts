import type { AppDispatch, AppState } from '@/core'

/** One change of stored data that a newer version of the program brought. */
export type UpdateCommand = (dispatch: AppDispatch, getState: () => AppState) => Promise<void>

/** The keys are the year and a sequence; the boot runs those above `system.lastUpdateCommand`, in order. */
export const UPDATE_COMMANDS: Record<number, UpdateCommand> = {}
