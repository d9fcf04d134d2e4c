/** What the card library does behind its six functions. */

import { setTimeout as sleep } from 'node:timers/promises'
import type { CardMachine } from './createCardMachine'
import type { createPinPad } from './createPinPad'
import { CRASH, playFunction, type Routine } from './playFunction'

/**
 * While a routine runs, `retorno` is `GOES_ON` and the other three fields carry its current line;
 * otherwise `retorno` is the final code.
 */
export type LibraryReply = { retorno: number; comando: number; tipoCampo: number; valor: string }

const GOES_ON = 10_000
const WAIT_MS = 20

/** One library as a process has loaded it: a new one is not configured, and knows no routine. */
export function createLibrary(machine: CardMachine, pinPad: ReturnType<typeof createPinPad>) {
  let isConfigured = false
  let routine: Routine | null = null
  const reply = (retorno: number, comando = 0, tipoCampo = -1, valor = ''): LibraryReply => ({
    retorno,
    comando,
    tipoCampo,
    valor,
  })

  function close(): void {
    // Ending the generator runs its pending `finally`, which takes an open question off the
    // PinPad.
    routine?.return(0)
    routine = null
  }

  async function goOn(answer: string, continua: string): Promise<LibraryReply> {
    if (!routine) return reply(-9)
    // Anything but "0" abandons the routine: "1" answers -15, other values -2.
    if (continua !== '0') {
      close()
      return reply(continua === '1' ? -15 : -2)
    }
    // The answer becomes the result of the `yield` where the routine paused. The first one is
    // dropped, since no `yield` is waiting yet.
    const { done, value } = routine.next(answer)
    if (done) {
      routine = null
      return reply(value)
    }
    const [command, fieldType, text, blockMs = WAIT_MS] = value
    // Command 23 asks for nothing, so the pause keeps the caller from polling in a tight loop.
    if (command === 23) await sleep(blockMs)
    return reply(GOES_ON, command, fieldType, text)
  }

  /** The function's name, then its arguments. A return of `CRASH` ends the process. */
  async function call([name, ...values]: string[]): Promise<LibraryReply> {
    const [first = '', second = '', third = ''] = values
    // Polls with an empty answer are not recorded, or they would swamp `calls`.
    if (name !== 'Continua' || first || second !== '0') machine.calls.push([name, ...values].join(' ').trim())
    switch (name) {
      case 'Configura': {
        // A running routine answers -12 without using up the planned behaviour.
        const code = routine ? -12 : (machine.take('configure').code ?? 0)
        isConfigured ||= code === 0
        return reply(code)
      }
      case 'Inicia':
        if (!isConfigured || routine) return reply(isConfigured ? -12 : -1)
        // This runs none of the routine's body; that begins with the first `Continua`.
        routine = playFunction(machine, pinPad, { code: Number(first), amount: second, coupon: third })
        return reply(GOES_ON)
      case 'Continua':
        return goOn(first, second)
      case 'Finaliza':
        if (isConfigured) machine.finalize(second, first === '1')
        return reply(0)
      case 'KeepAlive':
        return reply(Number(pinPad.isPlugged()))
      default:
        return reply(1)
    }
  }

  return { call, close, hasCrashed: ({ retorno }: LibraryReply) => retorno === CRASH }
}
