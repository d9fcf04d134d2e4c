/*
 * Hands `startDevelopment.ts` to `runScript`, from a file Node.js runs directly.
 */
import { runScript } from './runScript.mjs'

runScript('./startDevelopment.ts')
