import { createPublicKey, type KeyObject } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Release, signPackage } from '../../shell/update/signature'
import { buildPage, buildShell } from '../buildTerminal'
import { compileNsis } from './compileNsis'
import { findShellPackages } from './findShellPackages'
import { installWindowsPackages } from './installWindowsPackages'

export type ReleaseOptions = {
  version: string
  /** Signs this version; its public half goes into the program, to check the next ones. */
  privateKey: KeyObject
  /** What a feed serves as it is. */
  folder: string
}

const getSource = (name: string) => fileURLToPath(new URL(name, import.meta.url))
/**
 * The native parts of the program. They come as optional packages, which npm leaves out without a word when it cannot
 * fetch them.
 */
const NATIVE_PARTS = ['@koromix/koffi-win32-x64', '@serialport/bindings-cpp/prebuilds/win32-x64']

/** Makes the installer for Windows and the `latest.json` that announces it, and answers the installer's path. */
export async function makeRelease({ version, privateKey, folder }: ReleaseOptions): Promise<string> {
  if (!/^\d+\.\d+\.\d+$/.test(version)) throw new Error(`A versão deve ser três números, e não ${version}.`)
  const file = `quenvar-pdv-${version}.exe`
  const installer = path.join(folder, file)
  const workshop = await mkdtemp(path.join(tmpdir(), 'quenvar-release-'))
  try {
    const [program, launcher] = [path.join(workshop, 'program'), path.join(workshop, 'launcher.exe')]
    await assembleProgram(program, version, privateKey)
    await mkdir(folder, { recursive: true })
    const shared = { VERSION: version, ICON: getSource('../../src/assets/icon.ico') }
    compileNsis(getSource('launcher.nsi'), { ...shared, OUTPUT: launcher })
    compileNsis(getSource('installer.nsi'), { ...shared, OUTPUT: installer, PROGRAM: program, LAUNCHER: launcher })
  } finally {
    await rm(workshop, { recursive: true, force: true })
  }
  const release: Release = { version, file, signature: await signPackage(installer, version, privateKey) }
  await writeFile(path.join(folder, 'latest.json'), `${JSON.stringify(release, null, 2)}\n`)
  return installer
}

/** One version's folder as it will lie on the counter. */
async function assembleProgram(program: string, version: string, privateKey: KeyObject): Promise<void> {
  const publicKey = createPublicKey(privateKey).export({ type: 'spki', format: 'pem' }).toString()
  await buildPage(path.join(program, 'app'), 'licenses.md')
  await buildShell(path.join(program, 'shell'), { version, publicKey })
  installWindowsPackages(program, findShellPackages(path.join(program, 'shell')))
  const missing = NATIVE_PARTS.filter(part => !existsSync(path.join(program, 'node_modules', part)))
  if (missing.length > 0) throw new Error(`Faltam pacotes para o Windows: ${missing.join(', ')}.`)
}
