import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { openTerminalStorage } from '@shell/terminalStorage'
import { beforeEach, expect, test, vi } from 'vitest'

const openDisk = (folder: string) => {
  const onError = (error: unknown) => {
    throw error
  }
  return openTerminalStorage(folder, onError)
}
const PREFIX = 'ç€😀'.repeat(2_000)

beforeEach(() => vi.resetModules())

test('a long value that changes at its end is on the disk as the page holds it, and travels as its new end', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'storage-'))
  const disk = openDisk(folder)
  const sent: number[] = []
  const send = (_name: string, data: unknown) => {
    const text = JSON.stringify(data)
    sent.push(text.length)
    const { key, value, keep } = JSON.parse(text)
    disk.write(key, value, keep)
  }
  vi.stubGlobal('shell', { start: { storage: disk.read() }, send })
  const { storage } = await import('./storage')

  const values = [`${PREFIX}a`, `${PREFIX}bc`, PREFIX, `${PREFIX.slice(0, -1)}\ude01`, 'x', `${PREFIX}a`]
  for (const value of values) {
    storage.setItem('sale', value)
    expect(disk.read()).toEqual({ sale: value })
  }
  expect(sent.map(length => length < 100)).toEqual([false, true, true, true, true, false])

  storage.removeItem('sale')
  storage.setItem('sale', `${PREFIX}d`)
  await disk.flush()
  expect(openDisk(folder).read()).toEqual({ sale: `${PREFIX}d` })
})

test('a page that loads again first sends a value whole: the last one may have written after it started', async () => {
  const send = vi.fn()
  vi.stubGlobal('shell', { start: { storage: { sale: PREFIX } }, send })
  const { storage } = await import('./storage')
  storage.setItem('sale', `${PREFIX}a`)
  expect(send).toHaveBeenCalledWith('storage_write', { key: 'sale', value: `${PREFIX}a` })
})
