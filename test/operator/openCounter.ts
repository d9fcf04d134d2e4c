import { afterAll, beforeAll, test } from 'vitest'
import { openTerminal, type Terminal, type TerminalOptions } from '../terminal'
import { Fingers } from './Fingers'
import { type Question, Questioner } from './Questioner'

const JOANA = '24815360294'
const SUPERVISOR = 'CRACHA-07'

/** What every store may ask on the way to a question of its own, as the touch counter asks it. */
const USUAL_QUESTIONS: readonly Question[] = [
  { asks: 'WAITING_PAYMENT_METHOD', by: 'Finalizar', no: ['Voltar aos produtos'], yes: ['Voltar aos produtos'] },
  { asks: 'CONFIRMING_CURRENT_SALE_CANCELATION', by: 'Cancelar venda atual', no: ['Voltar'], yes: ['Confirmar'] },
]

/** One terminal for a journey in which a finger tries whatever a store may ask. */
export function openCounter({ settings = {}, records = {}, ...options }: TerminalOptions) {
  let terminal: Terminal
  const getTerminal = () => terminal
  const fingers = new Fingers(getTerminal)
  const scan = (code: string) => () => terminal.scan(code)

  beforeAll(async () => {
    terminal = await openTerminal({
      operator: 'sup',
      ...options,
      records: {
        user: [{ reference: 'vera', name: 'Vera Dias', identificator: '7', usertype: 'operator' }],
        ...records,
      },
      settings: {
        ...settings,
        general: { activeVirtualKeyboard: true, showProductsCategorized: true, ...settings.general },
      },
    })
  }, 120_000)
  afterAll(() => terminal?.close())

  return {
    getTerminal,
    fingers,
    scan,
    /** The CPF of a customer who has an account, and the badge of a supervisor. */
    cpf: scan(JOANA),
    badge: scan(SUPERVISOR),
    /** A product in its category, which may be open. */
    shelf: (category: string, product: string) => async () => {
      if (!(await terminal.text()).includes(product)) await fingers.touch(category)
      await fingers.touch(product)
    },
    /** A test for each question; the others are only answered on the way. */
    tryEach(questions: readonly Question[], others: readonly Question[] = [], buy?: () => Promise<unknown>) {
      const questioner = new Questioner(getTerminal, fingers, [...questions, ...others, ...USUAL_QUESTIONS], buy)
      test.each(questions)('$asks', ({ asks }) => questioner.try(asks))
    },
  }
}
