import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getLoggedUser, setLoggedUser } from '@/helper/Function/loggedUser'
import { countUsers } from '@/sync/countRecords'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
import { type BackfillFlag, backfillOnce } from './backfill'
import { createTableStep } from './createTableStep'

const BACKFILL_FLAGS: readonly BackfillFlag[] = [
  'userBillingBackfillDone',
  'userVariablePriceBackfillDone',
  'userSupportStaffBackfillDone',
  'userConsultPriceBackfillDone',
]

export function userStep(): SynchronizationStep {
  return createTableStep({
    table: 'user',
    subject: 'usuários',
    busyFlag: 'synchronizingUser',
    countRecords: countUsers,
    before: () => backfillOnce(BACKFILL_FLAGS, 'userSynchronizedAt'),
    after: refreshLoggedUser,
  })
}

/** Permissions given or taken in the back office hold for the operator who is at work. */
async function refreshLoggedUser(): Promise<void> {
  const iduser = getLoggedUser()?.iduser
  const user = iduser && (await db.user.get(iduser))
  // Somebody else may have logged in, or nobody, while the table was read.
  if (user && getLoggedUser()?.iduser === iduser) setLoggedUser(user)
}

export function synchronizeUser(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(userStep(), full)
}
