/*
 * Runs the page's storage against a real disk store in a temporary folder. The stubbed `shell`
 * carries each message as JSON text to `disk.write`, so memory and disk can be compared after each
 * change, and the recorded lengths show how much travelled.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { openTerminalStorage } from '@shell/data/terminalStorage'
import { expect, test, vi } from 'vitest'

test('the disk holds what the page holds, and of a long value only the new end travels', async () => {
  const openDisk = (folder: string) =>
    openTerminalStorage(folder, error => {
      throw error
    })
  const folder = mkdtempSync(path.join(tmpdir(), 'storage-'))
  const disk = openDisk(folder)
  disk.write('sale', 'from the last run')
  const sent: number[] = []
  const send = (_name: string, data: unknown) => {
    const text = JSON.stringify(data)
    sent.push(text.length)
    const { key, value, keep } = JSON.parse(text)
    disk.write(key, value, keep)
  }
  // `storage` fills its map while its module loads, so the stub must stand before the dynamic
  // import.
  vi.stubGlobal('shell', { start: { storage: disk.read() }, send })
  const { storage } = await import('./storage')

  const line = 'Pão de açúcar 😀'.repeat(100)
  const values = [['[', line, ']'], ['[', line, ',', line, ']'], ['[', line, ']'], ['[', line], `[${line}`, 'x', '']
  for (const value of values) {
    storage.setItem('sale', value)
    const text = [value].flat().join('')
    expect(storage.getItem('sale')).toBe(text)
    expect(disk.read()).toEqual({ sale: text })
  }
  // The line has 1600 code units. The second value keeps 1601 and sends 1602; the next two send
  // one and none. The joined string differs in its first piece, so it travels whole.
  expect(sent.map(length => length > 1000)).toEqual([true, true, false, false, true, false, false])

  storage.removeItem('sale')
  expect(storage.getItem('sale')).toBeNull()
  storage.setItem('sale', ['a', 'b'])
  sent.length = 0
  storage.setItem('sale', ['a', 'b'])
  expect(sent).toEqual([])
  await disk.flush()
  expect(openDisk(folder).read()).toEqual({ sale: 'ab' })
})
