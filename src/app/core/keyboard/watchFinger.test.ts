// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { watchFinger } from './watchFinger'

const GAP_MS = 150
let heard: string[]
let stop: () => void

beforeEach(() => {
  heard = []
  stop = watchFinger(() => false)
  // Everything lies at one place: the finger meets what is drawn first.
  document.elementFromPoint = () => document.body.querySelector('button')
})
afterEach(() => {
  stop()
  document.body.innerHTML = ''
})

function add(name: string, label: string, act: (button: HTMLElement) => void = () => {}): void {
  const button = document.body.appendChild(document.createElement('button'))
  button.ariaLabel = label
  button.onpointerdown = () => {
    heard.push(name)
    act(button)
  }
}

function touch(times: number): void {
  for (let time = 1; time <= times; time += 1) {
    const press = new PointerEvent('pointerdown', { bubbles: true, isPrimary: true })
    Object.defineProperty(press, 'timeStamp', { value: time * GAP_MS })
    document.elementFromPoint(0, 0)?.dispatchEvent(press)
  }
}

test('a double touch removes one line, and not the next one that comes to its place', () => {
  for (const name of ['arroz', 'café', 'leite']) add(name, 'Remover', button => button.remove())
  touch(2)
  expect(heard).toEqual(['arroz'])
})

test('each touch counts on what is only drawn anew', () => {
  const draw = () => add('mais', 'Aumentar', redraw)
  const redraw = (button: HTMLElement) => {
    button.remove()
    draw()
  }
  draw()
  touch(4)
  expect(heard).toEqual(['mais', 'mais', 'mais', 'mais'])
})
