/*
 * Replaces the browser's `Audio` by a class that notes what is played and how loud, then checks
 * how the stored sound settings act on it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { playSound } from './playSound'

afterEach(() => vi.unstubAllGlobals())

// A volume of 50 is played as 0.5; 250, here as text, is capped at 1.
test.each([
  [{ active: true, volume: 50 }, ['productNotFound 0.5']],
  [{ active: true, volume: '250' }, ['productNotFound 1']],
  [{ active: false, volume: 50 }, []],
])('with %j it plays %j', (sound, expected) => {
  const played: string[] = []
  class Speaker {
    volume = 1
    constructor(private readonly address: string) {}
    async play() {
      // Notes the file's name without folder and extension, with the volume set at the moment of
      // playing.
      played.push(`${/(\w+)\.\w+$/.exec(this.address)?.[1]} ${this.volume}`)
      throw new Error('sem alto-falante') // must not reach anybody
    }
  }
  vi.stubGlobal('Audio', Speaker)
  storage.setItem('settings', JSON.stringify({ sound }))
  playSound('productNotFound')
  expect(played).toEqual(expected)
})
