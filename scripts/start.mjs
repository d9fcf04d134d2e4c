/*
 * Starts startDemo.ts through runScript, which installs the packages first.
 */
import { runScript } from './runScript.mjs'

runScript('./startDemo.ts')
