import path from 'node:path'
import { createCardMachine } from './createCardMachine'
import { createLibrary } from './createLibrary'
import { createPinPad } from './createPinPad'
import { installLibrary } from './installLibrary'
import { startResponder } from './startResponder'

export type CardTerminal = ReturnType<typeof createCardTerminal>

type TefModel = 'elgin' | 'paygo' | 'scope' | 'sitef'

/** A bank with its IntPos clients, its library and a PinPad. It costs nothing until one of them is installed. */
export function createCardTerminal({ delayMs = 0, file }: { delayMs?: number; file?: string } = {}) {
  const machine = createCardMachine(delayMs, file)
  const pinPad = createPinPad()
  const stops: (() => void)[] = []
  const findRows = (wanted: string) => machine.ledger().filter(({ state }) => state === wanted)
  const loadLibrary = () => createLibrary(machine, pinPad)

  return {
    /** Settings of the section `tef` of a store that takes cards. */
    settings: (model = 'sitef') => ({
      active: true,
      model: model as TefModel,
      sitefAddress: '127.0.0.1',
      sitefCompanyId: '1',
    }),
    /** How the next operation of a kind is treated; the bank approves what it is not told to refuse. */
    next: machine.next,
    play: machine.next,
    /** What the bank believes. */
    ledger: machine.ledger,
    /** What the terminal sent, in order: whole request files, and the library's calls with their arguments. */
    calls: () => [...machine.calls],
    /** All that the bank was asked, oldest first. */
    operations: machine.operations,
    /** NSUs of the charges that wait for the terminal's word. */
    held: () => findRows('open').map(({ nsu }) => nsu),
    /** What the customers paid in the end, in reais. */
    charged: () => Math.round(findRows('confirmed').reduce((sum, { value }) => sum + value, 0) * 100) / 100,
    /** A credit card that was charged and confirmed before the test began; answers its NSU. */
    chargeBefore(value: number): string {
      const card = machine.charge({ value, installments: 1, type: 'credit-card', model: 'elgin', coupon: null })
      machine.finalize(null, true)
      return card?.card_nsu ?? ''
    },
    /** Where the customer types his CPF, or the PIN of his account. */
    pinPad: { asked: pinPad.asked, type: pinPad.type, plug: pinPad.plug },

    /** Starts the IntPos clients on the drive of the shell that has this data folder. */
    installIntPosClients(dataFolder: string) {
      const responder = startResponder(path.join(dataFolder, 'drives', 'c'), machine)
      stops.push(responder.stop)
      return responder
    },
    async installLibrary(dataFolder: string): Promise<void> {
      stops.push(await installLibrary(path.join(dataFolder, 'program-data'), loadLibrary))
    },
    loadLibrary,
    async close(): Promise<void> {
      for (const stop of stops.splice(0)) stop()
    },
  }
}
