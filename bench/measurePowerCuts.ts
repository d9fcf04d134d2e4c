import { sellThroughPowerCuts } from './sellThroughPowerCuts'
import type { Figure } from './statistics'

const SALES = 200

export async function measurePowerCuts(): Promise<Figure> {
  const seed = Number(process.env.POWER_CUT_SEED) || Date.now() % 100_000
  const { sales, cuts, faults, lostMs } = await sellThroughPowerCuts(SALES, seed)
  for (const fault of faults) console.log(fault)
  console.log(`As quedas se repetem com POWER_CUT_SEED=${seed}.`)
  return {
    name: `${sales} vendas com ${cuts} quedas de energia`,
    measured: faults.length === 0 ? 'cada uma uma vez no disco e no Portal' : `${faults.length} falhas`,
    limit: `da venda aberta faltou no máximo o que estava em tela havia ${Math.round(lostMs)} ms`,
    goal: 'nenhuma perda',
    isMet: faults.length === 0,
  }
}
