import { defineSlice } from '@/core/defineSlice'
import type { DialogRequest } from './dialogQueue'

/** What nobody at the counter has asked for. */
export interface Notice extends DialogRequest {
  /** One for each matter: told again while it waits, it is still one notice. */
  dialogId: string
  /** Stands at the foot of the screen while the counter is busy. Markup. */
  hint?: string
  /** Goes before the others: somebody outside waits for the answer. */
  isUrgent?: boolean
  /** Also for the login, where nobody has shown who he is yet. */
  isForAnybody?: boolean
  /** Asked when its turn comes. */
  stillHolds?: () => Promise<boolean>
}

export interface WaitingNotice extends Notice {
  /** Who says at each change all that is open. */
  source: string
  /** It was opened, and its source still names it. */
  isTold: boolean
}

export const HelperNotices = defineSlice('HELPER_NOTICES', { notices: [] as readonly WaitingNotice[] })
