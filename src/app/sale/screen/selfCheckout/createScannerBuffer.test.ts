import { expect, test } from 'vitest'
import { createScannerBuffer } from './createScannerBuffer'

test('each scan is a code of its own, and only what follows its last letter counts', () => {
  const hear = createScannerBuffer()
  const heard = [...'789↵101↵78A45↵↵'].map(key => hear(key === '↵' ? 'Enter' : key))
  expect(heard.filter(Boolean)).toEqual(['789', '101', '45'])
})
