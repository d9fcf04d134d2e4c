/*
 * Serves the built page over HTTP on the loopback address and plays the Android device behind it.
 * A path such as `/device/readFile` is a device call: the second segment names it and the JSON
 * array in the body holds its arguments. Other paths go to the page's folder. Calls are looked up
 * in one map of answers, which starts with storage and files and which a test extends or overrides
 * through `answer`. The maps belong to the device, so a reloaded page finds what it stored before.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import type { StartRecord, StorageChange } from '../../shell/channels'
import { pageFolder } from '../../shell/host/servePage'

type Answer = (...data: never[]) => unknown

export type AndroidDevice = {
  /** Where its page lies, with the device behind it once `installBridge` has run there. */
  url: string
  /** What the page asked of the device, oldest first; a plugin's calls as "ElginTEF.startTransaction". */
  calls: { name: string; data: unknown[] }[]
  /** How the device answers these calls; a failure fails them. All others succeed with nothing. */
  answer(name: string, answer: Answer): void
  close(): Promise<void>
}

/** An Android device that holds the built page, its storage and its files. They stay when the page ends. */
export async function startDevice(pageAt: string, portalAddress: string): Promise<AndroidDevice> {
  const page = pageFolder(pageAt)
  const storage = new Map<string, string>()
  const files = new Map<string, string>()
  const calls: AndroidDevice['calls'] = []
  const answers = new Map<string, Answer>(
    Object.entries({
      start: () => ({ start: writeStartRecord(portalAddress, storage), updateHost: portalAddress }),
      // `keep` is how many leading characters of the old value survive: with "abcdef" stored, keep
      // 3 and value "XY" leave "abcXY". The default 0 replaces everything.
      writeStorage: ({ key, value, keep = 0 }: StorageChange) => {
        if (value === null) storage.delete(key)
        else storage.set(key, (storage.get(key) ?? '').slice(0, keep) + value)
      },
      readFile: (path: string) => {
        if (!files.has(path)) throw new Error('O arquivo não existe.')
        return files.get(path)
      },
      writeFile: (path: string, text: string) => void files.set(path, text),
      deleteFile: (path: string) => void files.delete(path),
    }),
  )

  const server = createServer(async (request, response) => {
    const address = new URL(request.url ?? '/', 'http://device')
    const [, root, name] = address.pathname.split('/')
    if (root === 'device') {
      try {
        const data = (await json(request)) as never[]
        // Undotted calls that have an answer are left out, which keeps storage and file traffic
        // from filling `calls`.
        if (!answers.has(name) || name.includes('.')) calls.push({ name, data })
        const answer = await answers.get(name)?.(...data)
        // `JSON.stringify(undefined)` gives no text, so an empty answer travels as null.
        response.end(JSON.stringify(answer ?? null))
      } catch (error) {
        response.writeHead(500).end(JSON.stringify((error as Error).message))
      }
      return
    }
    const file = await page(address.pathname === '/' ? new URL('/index.html', address) : address)
    response.writeHead(file.status, { 'Content-Type': file.type }).end(file.body)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    calls,
    answer: (name, answer) => void answers.set(name, answer),
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        // `server.close` waits for open connections, and a browser's keep-alive ones could hold it
        // up.
        server.closeAllConnections()
      }),
  }
}

const writeStartRecord = (portal: string, storage: Map<string, string>): StartRecord => ({
  productFolder: '',
  userDataFolder: '',
  platform: 'android',
  systemVersion: '13',
  deviceModel: 'Terminal M10',
  deviceManufacturer: 'Fabricante Modelo',
  version: '1.0.0',
  portalAddress: portal,
  relayAddress: `${portal}/relay`,
  companyRegistryAddress: portal,
  postalCodeAddress: portal,
  tefRegistrationCode: '',
  pixProviderAddress: '',
  pixPayerEmail: '',
  secretKey: '5'.repeat(64),
  storage: Object.fromEntries(storage),
})
