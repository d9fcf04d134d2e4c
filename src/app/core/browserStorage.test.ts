// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'

test('where nobody stands behind the page, the browser has its values when it is opened again', async () => {
  const { storage } = await import('./storage')
  storage.setItem('sale', ['[', 'café', ']'])
  storage.setItem('sale', ['[', 'café', ',', 'pão', ']'])
  storage.setItem('user', 'ana')
  storage.removeItem('user')

  // Forgets the loaded modules, so the next import has to build its values from the browser's
  // storage. The joined text shows that the shared beginning survived the second write.
  vi.resetModules()
  const { storage: opened } = await import('./storage')
  expect(opened.keys()).toEqual(['sale'])
  expect(opened.getItem('sale')).toBe('[café,pão]')
})
