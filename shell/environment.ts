import { homedir } from 'node:os'
import path from 'node:path'
import { type Log, openLog } from './file/log'

/**
 * What the shell knows of the machine. Every module takes it as an argument, so that what runs only on Windows, or only
 * at five past midnight, is run and tested anywhere.
 */
export type Environment = {
  platform: NodeJS.Platform
  homeFolder: string
  /** `Quenvar` in the home folder: settings mirror, logs, snapshots, flags. */
  productFolder: string
  /** The browser's profile. */
  profileFolder: string
  /** The part of the profile that holds the terminal's data; snapshots are copies of it. */
  userDataFolder: string
  /** Outside the profile and the product folder, so that no copy of the data carries the key to it. */
  keyFolder: string
  programDataFolder: string
  systemRoot: string
  /** Where a Windows path such as `C:/Cliente` lies on a machine that has no drives; null on Windows itself. */
  driveFolder: string | null
  /** In place of the port that micro terminals know, where several terminals run on one machine. */
  microTerminalPort?: number
  now: () => number
  log: Log
}

export type EnvironmentOptions = {
  /** Keeps everything in this folder instead of the user's own. */
  dataFolder?: string
  platform?: NodeJS.Platform
  microTerminalPort?: number
  /** In place of the shell's log file. */
  log?: Log
}

export function createEnvironment({
  dataFolder,
  platform = process.platform,
  microTerminalPort,
  log,
}: EnvironmentOptions): Environment {
  const homeFolder = dataFolder ? path.join(dataFolder, 'home') : homedir()
  const settingsFolder = dataFolder ?? getSettingsFolder(homeFolder)
  const profileFolder = path.join(settingsFolder, dataFolder ? 'profile' : 'quenvar-pdv')
  const userDataFolder = path.join(profileFolder, 'Default')
  return {
    platform,
    homeFolder,
    productFolder: path.join(homeFolder, 'Quenvar'),
    profileFolder,
    userDataFolder,
    keyFolder: path.join(settingsFolder, dataFolder ? 'keys' : 'quenvar-pdv-keys'),
    programDataFolder: dataFolder
      ? path.join(dataFolder, 'program-data')
      : (process.env.PROGRAMDATA ?? (process.platform === 'win32' ? 'C:\\ProgramData' : '/var/lib')),
    systemRoot: process.env.SystemRoot ?? 'C:\\Windows',
    driveFolder: process.platform === 'win32' ? null : path.join(dataFolder ?? homeFolder, 'drives'),
    microTerminalPort,
    now: Date.now,
    log: log ?? openLog(path.join(userDataFolder, 'logs', 'shell.log')),
  }
}

function getSettingsFolder(homeFolder: string): string {
  switch (process.platform) {
    case 'win32':
      return process.env.LOCALAPPDATA ?? path.join(homeFolder, 'AppData', 'Local')
    case 'darwin':
      return path.join(homeFolder, 'Library', 'Application Support')
    default:
      return process.env.XDG_CONFIG_HOME ?? path.join(homeFolder, '.config')
  }
}

export function isWindows({ platform }: Pick<Environment, 'platform'>): boolean {
  return platform === 'win32'
}
