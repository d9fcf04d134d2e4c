import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, utimesSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, rename, rm, stat, symlink } from 'node:fs/promises'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, type Plugin } from 'vite'

const project = fileURLToPath(new URL('..', import.meta.url))
const SOURCES = ['src', 'shell', 'package.json', 'package-lock.json', 'tsconfig.json', 'vite.config.ts', 'assets']
/** Vite's configuration of the page. VITE_CONFIG names another one, to try the page under other conditions. */
const PAGE_CONFIGURATION = path.resolve(process.env.VITE_CONFIG ?? path.join(project, 'vite.config.ts'))
/** The child processes of the shell are files of their own, all built into one folder. */
const CHILDREN = ['hardwareEnum', 'systemPrinter', 'keyboardScreen', 'siTef'].map(name => `process/${name}`)
const SHELL_ENTRIES = ['index', 'update/settleProgram', ...CHILDREN]
const DAY_MS = 86_400_000

/**
 * Builds page and shell, and answers the folder with both. The folder is named after the sources' content, so that a
 * build is made once, several runs can share the place, and a running terminal keeps its files.
 */
export async function buildTerminal(): Promise<string> {
  // All journeys of one run try the same terminal, also when somebody saves a file meanwhile.
  if (process.env.TERMINAL_BUILD) return process.env.TERMINAL_BUILD
  const place = path.resolve(process.env.BUILD_FOLDER ?? path.join(project, 'build'))
  const folder = path.join(place, hashSources())
  if (existsSync(folder)) {
    utimesSync(folder, new Date(), new Date())
    return folder
  }
  await mkdir(place, { recursive: true })
  await removeOldBuilds(place)
  const unfinished = await mkdtemp(path.join(place, '.new-'))
  try {
    await buildPage(path.join(unfinished, 'app'))
    await buildShell(path.join(unfinished, 'shell'))
    // The shell loads its native packages from here.
    await symlink(path.join(project, 'node_modules'), path.join(unfinished, 'node_modules'), 'junction')
    await rename(unfinished, folder).catch(error => {
      if (!existsSync(folder)) throw error // else somebody built the same meanwhile
    })
  } finally {
    await rm(unfinished, { recursive: true, force: true })
  }
  return folder
}

/** With `licenseFile`, the licences of the packages that are built into the page are written beside it. */
export async function buildPage(outDir: string, licenseFile?: string): Promise<void> {
  // Under the test runner React would be built for development: journeys try the page that a shop gets.
  const { NODE_ENV = 'production' } = process.env
  process.env.NODE_ENV = 'production'
  try {
    const license = licenseFile ? { fileName: licenseFile } : false
    await build({ configFile: PAGE_CONFIGURATION, logLevel: 'warn', build: { outDir, license } })
  } finally {
    process.env.NODE_ENV = NODE_ENV
  }
}

/** What a release compiles into the shell. */
type Publication = { version: string; publicKey: string }

export async function buildShell(outDir: string, publication?: Publication): Promise<void> {
  const input = Object.fromEntries(
    SHELL_ENTRIES.map(name => [path.basename(name), path.join(project, 'shell', `${name}.ts`)]),
  )
  await build({
    configFile: false,
    root: project,
    publicDir: false,
    plugins: publication ? [compileIn(publication)] : [],
    logLevel: 'warn',
    build: {
      outDir,
      ssr: true,
      emptyOutDir: true,
      target: 'node20',
      rolldownOptions: { input, output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' } },
    },
  })
}

function compileIn({ version, publicKey }: Publication): Plugin {
  const manifest = path.join(project, 'package.json')
  return {
    name: 'publication',
    enforce: 'pre',
    config: () => ({ define: { PUBLISHER_KEY: JSON.stringify(publicKey) } }),
    load: file => (path.resolve(file) === manifest ? JSON.stringify({ version }) : null),
  }
}

function hashSources(): string {
  const hash = createHash('sha256').update(PAGE_CONFIGURATION)
  const add = (name: string) => {
    const file = path.join(project, name)
    const found = statSync(file, { throwIfNoEntry: false })
    if (found?.isDirectory()) for (const entry of readdirSync(file).sort()) add(path.join(name, entry))
    else if (found && !/\.test\.tsx?$/.test(name)) hash.update(`${name}\0`).update(readFileSync(file))
  }
  for (const source of SOURCES) add(source)
  return hash.digest('hex').slice(0, 16)
}

/** Deletes the builds that nothing has started since yesterday. */
async function removeOldBuilds(place: string): Promise<void> {
  for (const name of await readdir(place)) {
    const folder = path.join(place, name)
    const isBuild = /^([0-9a-f]{16}|\.new-.{6})$/.test(name)
    if (isBuild && Date.now() - (await stat(folder)).mtimeMs > DAY_MS)
      await rm(folder, { recursive: true, force: true })
  }
}
