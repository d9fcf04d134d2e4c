import { getPageHost } from '@/core/pageHost'
import { sleep } from '@/helper/Function/sleep'

const FLUSH_INTERVAL_MS = 1000
const FLUSH_LIMIT_MS = 3000

/** One timer for the whole terminal: the disk is flushed at most once a second. */
let pendingFlush: ReturnType<typeof setTimeout> | undefined

/** Has local storage put on the disk: at once, or together with what else changes within a second. */
export function requestStorageFlush({ immediate = false }: { immediate?: boolean } = {}): void {
  if (immediate) {
    clearTimeout(pendingFlush)
    flush()
  } else {
    pendingFlush ??= setTimeout(flush, FLUSH_INTERVAL_MS)
  }
}

function flush(): void {
  pendingFlush = undefined
  // The record is in local storage in any case, and the next flush carries it.
  Promise.race([getPageHost().flushStorage(), sleep(FLUSH_LIMIT_MS)]).catch(error => {
    console.error('Falha ao gravar o armazenamento local no disco:', error)
  })
}
