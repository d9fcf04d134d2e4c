/*
 * Compares two measures of remaining space, the disk's and the storage estimate's, and goes by the
 * smaller one. Low space shows a mild warning, critical space a stronger one together with an
 * error report. Both share one pause of five minutes and stay silent in a sale scene. A failed
 * measurement is only logged, so callers get no rejection.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { estimateStorage, formatStorageSize, getFreeDiskBytes } from '@/helper/Database/storageSpace'
import { oncePer } from '@/helper/Function/oncePer'
import { reportError } from '@/helper/Function/report/reportError'
import { isSaleScene } from '@/helper/Function/screen'

/**
 * 2 GiB; the critical limit below is 512 MiB.
 */
const LOW_BYTES = 2_147_483_648
const CRITICAL_BYTES = 536_870_912
const FULL_RATIO = 0.9
const NOTICE_INTERVAL_MS = 300_000

const isNoticeDue = oncePer(NOTICE_INTERVAL_MS)

/** Warns while there is still time: a terminal without disk space stops storing sales, and the loss shows only later. */
export async function checkStorageSpace(): Promise<void> {
  try {
    const estimate = await estimateStorage()
    const freeDiskBytes = await getFreeDiskBytes()
    const { free, database } = estimate ?? {}
    // If either figure is missing or zero, the margin is unknown and the ratio 0, so the estimate
    // alone raises no warning.
    const quotaMargin = free && database ? free - database : null
    const ratio = free && database ? database / free : 0
    const known = [freeDiskBytes, quotaMargin].filter(bytes => bytes !== null)
    // `Math.min()` of nothing is Infinity, which would pass for plenty of space; null keeps
    // "unknown" apart.
    const freeBytes = known.length > 0 ? Math.min(...known) : null

    // The ratio also catches large figures: with `free` at 100 GiB and `database` at 92 GiB the
    // margin of 8 GiB is above the limit, but 0.92 is not below 0.9.
    const isLow = (freeBytes !== null && freeBytes < LOW_BYTES) || ratio >= FULL_RATIO
    // `isNoticeDue` comes last, so it is asked only when a notice would really be shown.
    if (!isLow || isSaleScene() || !isNoticeDue()) return

    const remaining = freeBytes === null ? '' : ` Restam ${formatStorageSize(freeBytes)}.`
    if (freeBytes === null || freeBytes >= CRITICAL_BYTES) {
      showFastMessage(
        `Armazenamento quase cheio.${remaining} Libere espaço em disco no computador para evitar falhas na gravação das vendas.`,
        'warning',
        6_000,
      )
      return
    }
    showFastMessage(
      `Espaço em disco no fim.${remaining} O PDV pode parar de gravar vendas e o fechamento de caixa pode sair zerado. Libere espaço agora ou chame o suporte.`,
      'danger',
      10_000,
    )
    const detail = JSON.stringify({ freeDiskBytes, quotaMargin, ...estimate })
    reportError('high', 'terminal-storage', `Espaço de armazenamento crítico no PDV: ${detail}`)
  } catch (error) {
    console.error('O espaço de armazenamento não pôde ser verificado.', error)
  }
}
