import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { writeFileWhole } from '../shell/file/writeFileWhole'

const PAUSE_MS = 100
const REMEMBERED_MS = 5_000

export type DiskWatch = {
  /** How long the slowest of the last seconds' writes took, one that still runs included. */
  slowestWrite: () => number
  stop: () => Promise<void>
}

/** Writes a word again and again as the terminal writes its sale: nothing can be safe sooner than this is. */
export function watchDisk(folder: string): DiskWatch {
  const writes: { start: number; end: number | null }[] = []
  let isOver = false
  const work = async () => {
    while (!isOver) {
      const write = { start: performance.now(), end: null as number | null }
      writes.push(write)
      await writeFileWhole(path.join(folder, 'disk-watch.txt'), 'PDV')
      write.end = performance.now()
      while ((writes[0]?.end ?? Number.POSITIVE_INFINITY) < write.end - REMEMBERED_MS) writes.shift()
      await sleep(PAUSE_MS)
    }
  }
  const working = work()
  return {
    slowestWrite: () => Math.max(...writes.map(({ start, end }) => (end ?? performance.now()) - start)),
    stop: () => {
      isOver = true
      return working
    },
  }
}
