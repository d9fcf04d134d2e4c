import { createInterface } from 'node:readline'
import type { Portal } from '../standins/portal'
import type { Row } from '../standins/portal/tables'
import type { Scale } from '../standins/scale'

/** What an order that has left the store is called, at iFood and at 99Food. */
const GONE = ['DISPATCHED', 'READY_TO_PICKUP', 'READY', 'DELIVERED']
const CONCLUDED = 'CONCLUDED'

type Weighing = Pick<Scale, 'put'>

/** Only Linux gives a scale its pseudo serial port. */
export type DemoPartners = { portal: Portal; scale: Weighing | null; bags: Weighing | null }

type DemoCommand = {
  example: string
  does: string
  /** Answers what it did. */
  run: (partners: DemoPartners, value: string) => string | Promise<string>
}

/** What a visitor types into the console to play the customer, the scale or the marketplace. */
export const DEMO_COMMANDS = {
  peso: { example: 'peso 812', does: 'põe 812 g na balança', run: ({ scale }, value) => putOn(scale, value) },
  sacola: { example: 'sacola 350', does: 'deixa 350 g na sacola', run: ({ bags }, value) => putOn(bags, value) },
  pedido: {
    example: 'pedido 1007',
    does: 'faz um pedido: 1001 a 1007 no iFood, 4711 a 4713 na 99Food',
    run: ({ portal }, number) => placeOrder(portal, number),
  },
  recebido: {
    example: 'recebido 1007',
    does: 'o cliente recebe o pedido, que fica concluído',
    run: ({ portal }, number) => concludeOrder(portal, number),
  },
  conta: {
    example: 'conta',
    does: 'o garçom recebe a conta da mesa fechada',
    run: ({ portal }) => settleTable(portal),
  },
  pix: { example: 'pix', does: 'paga o Pix que está na tela', run: ({ portal }) => approvePix(portal) },
} satisfies Record<string, DemoCommand>

export type DemoCommandName = keyof typeof DEMO_COMMANDS

/** Runs the commands that are typed into the console. Any other line brings the guide back, which coupons push away. */
export function listenToConsole(names: DemoCommandName[], partners: DemoPartners, guide: string): void {
  // As a terminal, the reader would keep Ctrl+C for itself.
  createInterface({ input: process.stdin, terminal: false }).on('line', async line => {
    console.log((await runDemoCommand(names, partners, line)) ?? guide)
  })
}

/** Answers what the command did or why it failed; null when this shop has no such command. */
export async function runDemoCommand(
  names: readonly DemoCommandName[],
  partners: DemoPartners,
  line: string,
): Promise<string | null> {
  const [word, value = ''] = line.trim().toLowerCase().split(/\s+/)
  const name = names.find(known => known === word)
  if (!name) return null
  try {
    return await DEMO_COMMANDS[name].run(partners, value)
  } catch (error) {
    return error instanceof Error ? error.message : String(error)
  }
}

function putOn(scale: Weighing | null, weight: string): string {
  if (!scale) return 'A balança de demonstração só funciona no Linux.'
  const grams = /^(\d{1,5})g?$/.exec(weight)?.[1]
  if (!grams) return 'Informe o peso em gramas: 812, por exemplo.'
  scale.put(Number(grams))
  return `A balança marca ${Number(grams)} g.`
}

async function placeOrder(portal: Portal, number: string): Promise<string> {
  if (!/^(100[1-7]|471[1-3])$/.test(number)) return 'Há os pedidos 1001 a 1007, do iFood, e 4711 a 4713, da 99Food.'
  await portal.order(number)
  return `O pedido ${number} foi feito. Ele chega ao caixa em até um minuto.`
}

async function concludeOrder(portal: Portal, number: string): Promise<string> {
  const isOnItsWay = ({ status }: Row) => GONE.includes(String(status))
  const ifood = (await portal.records('ifoodorder')).filter(isOnItsWay)
  const food99 = (await portal.records('food99order')).filter(isOnItsWay)
  const order =
    ifood.findLast(({ detail }) => (detail as Row).displayId === number) ??
    food99.findLast(({ pickupCode }) => pickupCode === number)
  if (!order) return 'Esse pedido não está a caminho: informe antes, no caixa, que ele está pronto ou que saiu.'
  await portal.orderEvent(String(order.orderId), order.pickupCode ? { status: CONCLUDED } : { fullCode: CONCLUDED })
  return `O pedido ${number} foi concluído. O caixa fica sabendo em até um minuto.`
}

async function settleTable(portal: Portal): Promise<string> {
  const comandas = await portal.records('presale')
  const table = comandas.find(({ presaletype, status }) => presaletype === 'default' && status === 'closed')
  if (!table) return 'A mesa está aberta: toque em "Fechar mesa", no pedido.'
  await portal.records('presale', [{ idpresale: table.idpresale, deleted: true }])
  return `A mesa ${table.identificator} foi paga e já recebe outro cliente.`
}

async function approvePix(portal: Portal): Promise<string> {
  const payment = (await portal.records('pixpayment')).findLast(({ status }) => status === 'pending')
  if (!payment) return 'Nenhum Pix espera pagamento.'
  await portal.records('pixpayment', [{ ...payment, status: 'approved' }])
  return 'O Pix foi pago.'
}
