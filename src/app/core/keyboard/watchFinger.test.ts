// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { watchFinger } from './watchFinger'

/**
 * The 150 ms limit for a second touch lies between these two: 100 is swallowed once the place has
 * changed, 160 gets through.
 */
const MISTAKE_MS = 100
const HURRY_MS = 160
let heard: string[]
let stop: () => void

beforeEach(() => {
  heard = []
  stop = watchFinger()
  // Everything lies at one place: the finger meets what is drawn first.
  document.elementFromPoint = () => document.body.querySelector('button')
})
// Without the stop, the listeners of an earlier test would stay on the shared window and judge
// later clicks by their own last touch.
afterEach(() => {
  stop()
  document.body.innerHTML = ''
})

function add(name: string, label: string, act: (button: HTMLElement) => void = () => {}): void {
  const button = document.body.appendChild(document.createElement('button'))
  button.ariaLabel = label
  button.onclick = () => {
    heard.push(name)
    act(button)
  }
}

/**
 * Times start again at `gap` with each call, so a later call must pass its full time. `detail` is
 * 1 because a click with 0 counts as a key's and is not remembered. The button is looked up anew
 * for each press, as the one before may have removed it.
 */
function touch(times: number, gap: number, clientX = 0): void {
  for (let time = 1; time <= times; time += 1) {
    const press = new MouseEvent('click', { bubbles: true, detail: 1, clientX })
    Object.defineProperty(press, 'timeStamp', { value: time * gap })
    document.elementFromPoint(0, 0)?.dispatchEvent(press)
  }
}

// The second touch comes 100 ms after the first and would meet café, another element than the one
// remembered.
test('a double touch removes one line, and not the next one that comes to its place', () => {
  for (const name of ['arroz', 'café', 'leite']) add(name, 'Remover', button => button.remove())
  touch(2, MISTAKE_MS)
  expect(heard).toEqual(['arroz'])
})

test('whoever knows what comes to a place touches it at once', () => {
  add('pratos', 'Pratos', button => button.remove())
  add('feijoada', 'Feijoada')
  touch(3, HURRY_MS)
  expect(heard).toEqual(['pratos', 'feijoada', 'feijoada'])
})

// Touches come at 100, 200 and 300. The second is stopped before it is remembered, so the third is
// measured from the first: 200 ms, enough to remove café.
test('a touch that had no effect takes it from no other', () => {
  for (const name of ['arroz', 'café']) add(name, 'Remover', button => button.remove())
  touch(3, MISTAKE_MS)
  expect(heard).toEqual(['arroz', 'café'])
})

test('who knows what a command brings to the same place touches it on the veil, a trembling finger does not', () => {
  add('salvar', 'Salvar comanda', button => button.remove())
  touch(1, MISTAKE_MS)
  const veil = document.body.appendChild(document.createElement('div'))
  veil.onclick = () => heard.push('veil')
  document.elementFromPoint = () => veil
  touch(1, 2 * MISTAKE_MS)
  expect(heard).toEqual(['salvar'])
  // At 260, which is 160 ms after the touch that counted at 100; the swallowed one at 200 does not
  // matter.
  touch(1, MISTAKE_MS + HURRY_MS)
  expect(heard).toEqual(['salvar', 'veil'])
})

test('who pays one part after the other comes back to the tick, though the last part is still being stored', () => {
  add('tick', 'Confirmar', button => button.remove())
  const tick = document.elementFromPoint(0, 0)
  const veil = document.body.appendChild(document.createElement('div'))
  veil.className = 'LoadingVeil'
  veil.onclick = ({ clientX }) => heard.push(`veil ${clientX}`)
  const press = (on: Element | null, time: number, clientX: number) => {
    const event = new MouseEvent('click', { bubbles: true, detail: 1, clientX })
    Object.defineProperty(event, 'timeStamp', { value: time })
    on?.dispatchEvent(event)
  }
  // A veil is no control, so this press is not remembered and cannot swallow the tick's click,
  // which carries the same time and place.
  press(veil, 200, 0) // the first tick, held back by the gate
  press(veil, 400, 200)
  press(tick, 200, 0) // its turn has come
  press(veil, 600, 0)
  expect(heard).toEqual(['veil 0', 'veil 200', 'tick', 'veil 0'])
})
