/*
 * Sells through simulated power cuts with two card integrations, one after the other, and merges
 * both reports into a single figure. Sales, cuts and cards are added up, while the lost time is
 * the worst of the two; one fault in either run is enough to miss the goal.
 */
import { sellThroughPowerCuts } from './sellThroughPowerCuts'
import type { Figure } from './statistics'

const SALES = 200

export async function measurePowerCuts(): Promise<Figure> {
  // Unset, zero or non-numeric values fall back to the clock, giving a seed from 0 to 99999. The
  // second run uses the seed plus one.
  const seed = Number(process.env.POWER_CUT_SEED) || Date.now() % 100_000
  console.log(`As quedas se repetem com POWER_CUT_SEED=${seed}.`)
  const reports = [
    await sellThroughPowerCuts(SALES / 2, seed, {}, 'sitef'),
    await sellThroughPowerCuts(SALES / 2, seed + 1, {}, 'paygo'),
  ]
  const total = (count: 'sales' | 'cuts' | 'cards') => reports.reduce((sum, report) => sum + report[count], 0)
  const faults = reports.flatMap(report => report.faults)
  const lostMs = Math.max(...reports.map(report => report.lostMs))
  for (const fault of faults) console.log(fault)
  return {
    name: `${total('sales')} vendas e ${total('cards')} cartões com ${total('cuts')} quedas de energia`,
    measured: faults.length === 0 ? 'cada uma uma vez no disco e no Portal' : `${faults.length} falhas`,
    limit: `da venda aberta faltou no máximo o que estava em tela havia ${Math.round(lostMs)} ms`,
    goal: 'nenhuma perda',
    isMet: faults.length === 0,
  }
}
