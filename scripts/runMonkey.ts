/*
 * Lets a seeded monkey play on the terminal for some seconds in one sale model, then prints how
 * many moves, documents and faults came of it. The options are checked before a browser is looked
 * for, and any fault makes the exit code 1.
 */
import { parseArgs } from 'node:util'
import { playMonkey } from '../bench/monkey/playMonkey'
import * as is from '../src/app/type/sale'
import { findCompiler, NO_COMPILER } from './findCompiler'
import { requireBrowser } from './requireBrowser'

const { values } = parseArgs({
  options: {
    model: { type: 'string' },
    seed: { type: 'string', default: '1' },
    seconds: { type: 'string', default: '60' },
    trail: { type: 'boolean', default: false },
  },
})
const [seed, seconds] = [Number(values.seed), Number(values.seconds)]
/**
 * The models come from the names of the exported constants: SALEMODEL_TRADITIONAL gives
 * `traditional`. Other exports give an empty list, which flatMap drops. The call of playMonkey
 * turns the choice back into the constant's name.
 */
const models = Object.keys(is).flatMap(name => /^SALEMODEL_(.+)/.exec(name)?.[1].toLowerCase() ?? [])
/**
 * Without --model the seed chooses: 1 plays `traditional`, 2 plays `categorized`, so consecutive
 * seeds alternate between them.
 */
const model = values.model ?? (seed % 2 ? 'traditional' : 'categorized')
// `!(seconds > 0)` also refuses NaN, which is what Number makes of a word; `seconds <= 0` would
// let it pass.
if (!models.includes(model) || !Number.isInteger(seed) || !(seconds > 0)) {
  console.error(`Uso: npm run monkey -- [--model ${models.join('|')}] [--seed 1] [--seconds 60] [--trail]`)
  process.exit(1)
}

requireBrowser()
if (!findCompiler()) console.warn(NO_COMPILER)
console.log(`Modelo ${model}, semente ${seed}, ${seconds} s.`)
const { faults, trail, documents } = await playMonkey({ saleModel: `SALEMODEL_${model.toUpperCase()}`, seed, seconds })
if (values.trail) console.log(trail.join('\n'))
console.log(`${trail.length} movimentos, ${documents} documentos, ${faults.length} falhas.`)
process.exit(faults.length === 0 ? 0 : 1)
