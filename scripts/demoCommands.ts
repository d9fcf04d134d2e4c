import { createInterface } from 'node:readline'
import type { Portal } from '../standins/portal'
import type { Scale } from '../standins/scale'

/** Only Linux gives a scale its pseudo serial port. */
export type DemoPartners = { portal: Portal; scale: Scale | null; bags: Scale | null }

type DemoCommand = {
  example: string
  does: string
  /** Answers what it did. */
  run: (partners: DemoPartners, value: string) => string | Promise<string>
}

/** What a visitor types into the console to play the customer, the scale or the marketplace. */
export const DEMO_COMMANDS = {
  peso: { example: 'peso 812', does: 'põe 812 g na balança', run: ({ scale }, value) => putOn(scale, value) },
  sacola: { example: 'sacola 900', does: 'deixa 900 g na sacola', run: ({ bags }, value) => putOn(bags, value) },
  pedido: {
    example: 'pedido 1001',
    does: 'faz um pedido: 1001 a 1006 no iFood, 4711 a 4713 na 99Food',
    run: ({ portal }, number) => portal.order(number).then(() => `O pedido ${number} foi feito.`),
  },
  pix: { example: 'pix', does: 'paga o Pix que está na tela', run: ({ portal }) => approvePix(portal) },
} satisfies Record<string, DemoCommand>

export type DemoCommandName = keyof typeof DEMO_COMMANDS

/** Runs the commands that are typed into the console. */
export function listenToConsole(names: DemoCommandName[], partners: DemoPartners): void {
  // As a terminal, the reader would keep Ctrl+C for itself.
  createInterface({ input: process.stdin, terminal: false }).on('line', async line => {
    const [word, value = ''] = line.trim().split(/\s+/)
    const name = names.find(known => known === word)
    if (!name) return word && console.log(`Comandos desta loja: ${names.join(', ') || 'nenhum'}.`)
    try {
      console.log(await DEMO_COMMANDS[name].run(partners, value))
    } catch (error) {
      console.log(error instanceof Error ? error.message : error)
    }
  })
}

function putOn(scale: Scale | null, grams: string): string {
  if (!scale) return 'A balança de demonstração só funciona no Linux.'
  if (!/^\d{1,5}$/.test(grams)) return 'Informe o peso em gramas.'
  scale.put(Number(grams))
  return `A balança marca ${grams} g.`
}

async function approvePix(portal: Portal): Promise<string> {
  const payment = (await portal.records('pixpayment')).findLast(({ status }) => status === 'pending')
  if (!payment) return 'Nenhum Pix espera pagamento.'
  await portal.records('pixpayment', [{ ...payment, status: 'approved' }])
  return 'O Pix foi pago.'
}
