/*
 * Offers random keys, scripted Portal failures and power cuts on whatever screen is up, with no
 * check of its own. Each call draws anew, so the same view can bring other keys and another
 * failure.
 */
import type { KeyInput } from 'puppeteer-core'
import { move, powerCut, press, rush, type } from '../moves'
import type { CreateSubject } from '../Subject'

const ANSWERS: KeyInput[] = ['Enter', 'Enter', 'Escape']
const COMMANDS: KeyInput[] = ['F1', 'F2', 'F3', 'F4', 'F5', 'F6', 'F7', 'F8', 'F9', 'F10', 'F11', 'F12']
const OTHER_KEYS: KeyInput[] = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Backspace', 'Tab', 'Space', 'Comma']
const PATHS = ['/*', '/fiscal/transmit', '/fiscal/transmit', '/fiscal/cancel', '/synchronize/document', '/document/*']

/** Wrong keys, a Portal in trouble and the power: they meet every sale model. */
export const clumsiness: CreateSubject = dice => ({
  mischief: view => {
    // One kind of trouble is merged into the rule below, for one path and one to four times.
    // Listing '/fiscal/transmit' twice in `PATHS` makes it the likelier target.
    const trouble = dice.pick([{ drop: true }, { lose: true }, { delayMs: dice.between(200, 2500) }, { status: 500 }])
    const rule = { path: dice.pick(PATHS), times: dice.between(1, 4), ...trouble }
    return [
      [18, press(...dice.several(2, COMMANDS))],
      [6, type(dice.digits(5))],
      [8, press(dice.pick(OTHER_KEYS))],
      [14, press(...dice.several(5, ANSWERS))],
      [10, rush(...dice.several(4, [...ANSWERS, ...ANSWERS, ...COMMANDS.slice(0, 6)]))],
      [4, move(`Portal: ${JSON.stringify(rule)}`, ({ portal }) => portal.script(rule))],
      [view.payments > 0 ? 1.5 : 0.15, powerCut()],
    ]
  },
})
