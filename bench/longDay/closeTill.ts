import { waitFor } from '../../test/operator/ShellProcess'
import { sendEverything } from '../findRecordFaults'
import { enter, goTo, ORDERS } from './errands'
import { writeAmount } from './ringUp'
import type { Method } from './Tally'
import type { Till } from './Till'

const PATIENCE_MS = 60_000

/** What a closed checkout says of its day. */
export type Closing = {
  /** The cash that the closing screen expected in the drawer, in reais. */
  proposedCash: number
  printout: string
  salesSummary: string
  paymentsReport: string
}

/** An order that nobody has billed when the cashiers close. */
export type LeftOrder = { method: keyof typeof ORDERS; isBilledBy: (till: Till) => Promise<boolean> }

/** Closes the cashier with the tally's amounts as the count, and takes the reports after a restart. */
export async function closeTill(till: Till, order: LeftOrder): Promise<Closing> {
  const { terminal, tally } = till
  await goTo(terminal, '/Home', 'Sincronizar tudo')
  await terminal.click('Fechar caixa')
  const seeNext = () => terminal.see(/Fechar assim mesmo|Fechamento de caixa/i, PATIENCE_MS)
  await seeNext()
  // A checkout does not learn of the iFood orders that the other one billed, and warns of them.
  while (/Fechar assim mesmo/i.test(await terminal.text())) {
    await terminal.click('Fechar assim mesmo')
    await seeNext()
  }
  await terminal.reach('SceneCashierOpenClose', scene => !scene.loading && scene.paymentMethodList.length > 1)
  if (await order.isBilledBy(till)) tally.addSale([{ method: order.method, cents: ORDERS[order.method].cents }])
  const rows = (await terminal.state('SceneCashierOpenClose')).paymentMethodList
  const counted = { ...tally.paid, dinheiro: tally.drawer }
  for (const { idpaymentmethod } of rows) {
    await enter(terminal, writeAmount(till, counted[idpaymentmethod as Method]))
  }
  await terminal.press('Enter')
  await terminal.see('Login de acesso')
  const printout = await waitFor(async () => {
    const printouts = (await terminal.printer.jobs()).map(({ lines }) => lines.join('\n'))
    return printouts.find(text => text.includes('FECHAMENTO DE CAIXA'))
  }, PATIENCE_MS)

  await terminal.quit()
  await terminal.start({ cashierOpen: false })
  await sendEverything(terminal)
  await terminal.see('Sincronizar tudo')
  await terminal.action('MENU_REPORT')
  const generate = async (title: string) => {
    await terminal.click('Gerar relatório')
    await terminal.see(title)
    return String((await terminal.state('SceneReport')).outputContent)
  }
  const salesSummary = await generate('Data de referência:')
  await terminal.press('ArrowDown')
  await terminal.press('ArrowDown')
  const paymentsReport = await generate('RELATÓRIO DE PAGAMENTOS')
  const proposedCash = Number(rows.find(row => row.idpaymentmethod === 'dinheiro')?.value)
  return { proposedCash, printout, salesSummary, paymentsReport }
}
