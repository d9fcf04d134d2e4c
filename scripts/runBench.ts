import { measureLargeShop } from '../bench/measureLargeShop'
import { sellThroughPowerCuts } from '../bench/sellThroughPowerCuts'
import type { Figure } from '../bench/statistics'
import { requireBrowser } from './requireBrowser'

const PRODUCTS = 100_000
const SALES = 200

requireBrowser()
const seed = Number(process.env.POWER_CUT_SEED) || Date.now() % 100_000
const missed: Figure[] = []

await measureLargeShop(PRODUCTS, tell)
tell([await measurePowerCuts()])
console.log(missed.length === 0 ? '\nTodas as metas alcançadas.' : `\n${missed.length} metas não alcançadas.`)
process.exit(missed.length === 0 ? 0 : 1)

function tell(figures: Figure[]): void {
  for (const { name, measured, limit, goal, isMet } of figures) {
    console.log(`${isMet ? '✓' : '✗'} ${name}\n    ${measured}   (meta ${goal}; limite: ${limit})`)
  }
  missed.push(...figures.filter(({ isMet }) => !isMet))
}

async function measurePowerCuts(): Promise<Figure> {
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
