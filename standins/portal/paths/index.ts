import type { Paths } from '../answer'
import { catalogue } from './catalogue'
import { settings } from './settings'

/** Every path of the device API, by method and path. */
export const PATHS: Paths = { ...catalogue, ...settings }
