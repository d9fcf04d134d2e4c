import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

export type AndroidChannel = {
  /** The host; the files lie below it in /stable/android/. */
  url: string
  installerUrl: string
  /** The ranges that were asked for, both ends included, oldest first. */
  ranges: [start: number, end: number][]
  publish(version: string, installer: Uint8Array): void
  /** The range that begins at this offset comes one byte short; null mends it. */
  cutRange(start: number | null): void
  close(): Promise<void>
}

/** The file server with the installer of the Android terminals and its manifest. */
export async function startAndroidChannel(): Promise<AndroidChannel> {
  const ranges: AndroidChannel['ranges'] = []
  let release: { version?: string; installer: Uint8Array } = { installer: new Uint8Array() }
  let shortRange: number | null = null

  const server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://channel')
    response.setHeader('Access-Control-Allow-Origin', '*')
    if (pathname === '/stable/android/quenvar-pdv.json')
      return response.end(JSON.stringify({ version: release.version }))
    if (pathname !== '/stable/android/quenvar-pdv.apk') return response.writeHead(404).end()
    if (!searchParams.has('start')) return response.end(release.installer)
    const [start, end] = [Number(searchParams.get('start')), Number(searchParams.get('end'))]
    ranges.push([start, end])
    return response.end(release.installer.subarray(start, start === shortRange ? end : end + 1))
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))

  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    url,
    installerUrl: `${url}/stable/android/quenvar-pdv.apk`,
    ranges,
    publish: (version, installer) => {
      release = { version, installer }
    },
    cutRange: start => {
      shortRange = start
    },
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}
