import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { BackupConfig } from '../channels'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { writeFileWholeSync } from '../file/writeFileWhole'

export const CONFIG_FILE = '.backup-config.json'

/** What the shell must know before the application runs. A missing or damaged file reads as an empty one. */
export function readConfig({ productFolder }: Environment): BackupConfig {
  try {
    const config: unknown = JSON.parse(readFileSync(path.join(productFolder, CONFIG_FILE), 'utf8'))
    return config !== null && typeof config === 'object' && !Array.isArray(config) ? config : {}
  } catch {
    return {}
  }
}

/** Replaces the whole file. */
export function writeConfig(environment: Environment, config: BackupConfig): boolean {
  try {
    writeFileWholeSync(path.join(environment.productFolder, CONFIG_FILE), JSON.stringify(config))
    return true
  } catch (error) {
    environment.log.error(`Falha ao gravar ${CONFIG_FILE}:`, getMessage(error))
    return false
  }
}

export function isHardwareAccelerationDisabled(environment: Environment): boolean {
  return Boolean(readConfig(environment).disableHardwareAcceleration)
}

/** After repeated crashes of the screen: the next start draws without the video card, and tells the application why. */
export function forceDisableHardwareAcceleration(environment: Environment): boolean {
  return writeConfig(environment, {
    ...readConfig(environment),
    disableHardwareAcceleration: true,
    hardwareAccelerationAutoDisabled: true,
  })
}
