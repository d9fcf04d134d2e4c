/*
 * Hands `runRelease.ts` to `runScript`, from a file Node.js runs directly.
 */
import { runScript } from './runScript.mjs'

runScript('./runRelease.ts')
