/*
 * Plain JavaScript entry point that hands the TypeScript benchmark to runScript.
 */
import { runScript } from './runScript.mjs'

runScript('./runBench.ts')
