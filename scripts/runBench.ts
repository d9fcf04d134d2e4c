/*
 * Measures the chosen parts of the bench one after another and prints each figure beside its goal.
 * Each part gets `tell` as its callback, which prints the figures and gathers the missed ones in
 * `missed`. That list decides the last line and the exit code: 0 only when it stayed empty.
 */
import { BENCH_PARTS } from '../bench/parts'
import type { Figure } from '../bench/statistics'
import { findCompiler, NO_COMPILER } from './findCompiler'
import { requireBrowser } from './requireBrowser'

/** Words after `npm run bench --` choose the parts; without any, all run. */
const chosen = process.argv.slice(2)
/**
 * Own keys only, so a word such as `toString` counts as unknown too. One unknown name ends the run
 * before anything is measured.
 */
const unknown = chosen.filter(name => !Object.hasOwn(BENCH_PARTS, name))
if (unknown.length > 0) {
  console.error(`Não há a medição ${unknown.join(', ')}. As que existem: ${Object.keys(BENCH_PARTS).join(', ')}.`)
  process.exit(1)
}

requireBrowser()
if (!findCompiler()) console.warn(NO_COMPILER)
const missed: Figure[] = []
/**
 * Parts run in the order of BENCH_PARTS, not of the command line, and a name given twice runs
 * once.
 */
const parts = Object.entries(BENCH_PARTS).filter(([name]) => chosen.length === 0 || chosen.includes(name))
for (const [index, [name, measure]] of parts.entries()) {
  console.log(`\n[${index + 1}/${parts.length}] ${name}`)
  await measure(tell)
}
console.log(missed.length === 0 ? '\nTodas as metas alcançadas.' : `\n${missed.length} metas não alcançadas.`)
process.exit(missed.length === 0 ? 0 : 1)

function tell(figures: Figure[]): void {
  for (const { name, measured, limit, goal, isMet } of figures) {
    console.log(`${isMet ? '✓' : '✗'} ${name}\n    ${measured}   (meta ${goal}; limite: ${limit})`)
  }
  missed.push(...figures.filter(({ isMet }) => !isMet))
}
