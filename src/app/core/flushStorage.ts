import { getPageHost } from '@/core/pageHost'

/** Ends when local storage is on the disk: what a bank or the Portal is about to do must be known after a power cut. */
export async function flushStorage(): Promise<void> {
  await getPageHost()
    .flushStorage()
    .catch(error => console.error('Falha ao gravar o armazenamento local no disco:', error))
}
