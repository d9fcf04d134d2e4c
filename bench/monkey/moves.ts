/** What hands can do at the counter. */

import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput } from 'puppeteer-core'
import type { Terminal } from '../../test/terminal'
import type { Control, View } from './readView'
import type { Move } from './Subject'

export function move(told: string, play: (terminal: Terminal) => unknown): Move {
  return { told, play: async ({ terminal }) => play(terminal) }
}

export const scan = (code: string) => move(`lê ${code}`, terminal => terminal.scan(code))
export const type = (text: string) => move(`digita ${text}`, terminal => terminal.type(text))
export const action = (name: string) => move(name, terminal => terminal.action(name))
export const pause = (ms: number) => move(`espera ${ms} ms`, () => sleep(ms))
export const enter = (text: string) => inOrder(type(text), press('Enter'))

export function press(...keys: KeyInput[]): Move {
  return move(keys.join(', '), async terminal => {
    for (const key of keys) await terminal.press(key)
  })
}

/** A busy machine hands over at once the keys that were pressed meanwhile. */
export function rush(...keys: KeyInput[]): Move {
  return move(`${keys.join(', ')} de uma vez`, ({ page: { keyboard } }) =>
    Promise.all(keys.flatMap(key => [keyboard.down(key), keyboard.up(key)])),
  )
}

export function inOrder(...moves: Move[]): Move {
  return {
    told: moves.map(({ told }) => told).join(', '),
    async play(monkey) {
      for (const { play } of moves) await play(monkey)
    },
  }
}

export function touchControl({ label, x, y }: Control, count = 1): Move {
  return move(`toca ${count} × "${label}"`, ({ page }) => page.mouse.click(x, y, { count }))
}

/** Undefined where no such control is in reach. */
export function touch(view: View, label: RegExp, count = 1): Move | undefined {
  const control = view.controls.find(candidate => label.test(candidate.label))
  return control && touchControl(control, count)
}

/** An amount as this store's operators type it. */
export function amount({ typesComma }: View, reais: number): Move {
  return enter(typesComma ? reais.toFixed(2).replace('.', ',') : String(Math.round(reais * 100)))
}

export const supervisorBadge = () => scan('CRACHA-07')

/** Pulls the plug, at once or so many ms after an Enter, and starts the terminal again. */
export function powerCut(afterEnterMs?: number): Move {
  return {
    told: afterEnterMs === undefined ? 'falta luz' : `Enter, e falta luz após ${afterEnterMs} ms`,
    async play(monkey) {
      const { terminal, subjects, operator } = monkey
      const afterwards = subjects.map(subject => subject.aroundPowerCut?.(monkey))
      // The page may not live to answer the key.
      const pressed = afterEnterMs === undefined ? null : Promise.allSettled([terminal.page.keyboard.down('Enter')])
      await sleep(afterEnterMs ?? 0)
      await terminal.kill()
      await pressed
      await terminal.portal.script()
      await terminal.start({ operator })
      monkey.listen()
      for (const tell of afterwards) tell?.()
    },
  }
}
