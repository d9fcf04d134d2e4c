/*
 * Runs two HTTP servers on loopback: one answers each request with a stylesheet, the other with
 * the same font bytes. The stylesheet repeats the family that was asked for and points at the
 * second server. Since the two differ in port, they are separate origins, and the font needs its
 * CORS header to load.
 */
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type RequestListener } from 'node:http'
import { createRequire } from 'node:module'
import type { AddressInfo } from 'node:net'

const FONT_FILE = createRequire(import.meta.url).resolve('@fontsource/oswald/files/oswald-latin-400-normal.woff2')

async function listen(answer: RequestListener) {
  const server = createServer(answer).listen(0, '127.0.0.1')
  await once(server, 'listening')
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

/** A web-font service: it has a stylesheet for every family, and keeps the one font behind them on another host. */
export async function startFontService() {
  const font = await readFile(FONT_FILE)
  const requests: string[] = []
  const files = await listen((_request, response) => {
    response.writeHead(200, { 'Content-Type': 'font/woff2', 'Access-Control-Allow-Origin': '*' }).end(font)
  })
  const sheets = await listen(({ url = '' }, response) => {
    requests.push(url)
    // `?family=Lato:400` gives `Lato`. The request's url is a bare path, so `files.url` merely
    // serves as a base for parsing.
    const [family] = (new URL(url, files.url).searchParams.get('family') ?? '').split(':')
    const rule = `@font-face { font-family: ${JSON.stringify(family)}; src: url(${files.url}/font.woff2); }`
    response.writeHead(200, { 'Content-Type': 'text/css' }).end(rule)
  })
  return {
    /** The service, then the host of its files. */
    addresses: [sheets.url, files.url],
    requests,
    close() {
      // `close` alone would leave open connections running.
      for (const { server } of [sheets, files]) server.close().closeAllConnections()
    },
  }
}
