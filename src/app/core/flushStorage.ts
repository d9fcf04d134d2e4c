import { getPageHost } from '@/core/pageHost'
import { logFailure } from '@/helper/Function/report/logFailure'

/** Ends when local storage is on the disk: what a bank or the Portal is about to do must be known after a power cut. */
export async function flushStorage(): Promise<void> {
  await getPageHost()
    .flushStorage()
    .catch(error => logFailure('Falha ao gravar o armazenamento local no disco:', error))
}
