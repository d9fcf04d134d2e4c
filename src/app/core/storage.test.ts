import fc from 'fast-check'
import { expect, test } from 'vitest'
import { storage } from './storage'

test('the shell puts every value together from what it had and what it was sent', () => {
  const disk = new Map<string, string>()
  let sent = 0
  globalThis.shell = {
    send: (_name: string, data: unknown) => {
      const { key, keep = 0, value } = data as { key: string; keep?: number; value: string | null }
      sent += value?.length ?? 0
      if (value === null) disk.delete(key)
      else disk.set(key, `${(disk.get(key) ?? '').slice(0, keep)}${value}`)
    },
  } as typeof globalThis.shell

  const text = fc.string({ unit: fc.constantFrom('a', 'b', '😀', 'ç'), maxLength: 12 })
  fc.assert(
    fc.property(fc.array(fc.option(text)), changes => {
      for (const value of changes) {
        if (value === null) storage.removeItem('sale')
        else storage.setItem('sale', value)
        expect(disk.get('sale') ?? null).toBe(value)
        expect(storage.getItem('sale')).toBe(value)
      }
    }),
  )

  storage.setItem('sale', 'item '.repeat(100_000))
  sent = 0
  storage.setItem('sale', `${'item '.repeat(100_000)}café`)
  expect(sent).toBe(4)
})
