import { randomBytes } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import path from 'node:path'

/** A secure context of our own, answered inside the shell: no port is open, and the data keep their address. */
export const ORIGIN = 'http://terminal.localhost'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
}

export type PageFile = { status: number; body: Buffer; type: string }
/** Gives the file at an address of the page. */
export type PageSource = (address: URL) => Promise<PageFile>
export type PageResponse = PageFile & { headers: Record<string, string> }

/** The built page in a folder. What its document loads is read at once, while the browser still starts. */
export function pageFolder(folder: string): PageSource {
  const read: PageSource = async address => {
    const file = path.join(folder, decodeURIComponent(address.pathname))
    const isInside = !path.relative(folder, file).startsWith('..')
    try {
      if (!isInside) throw new Error('outside the page folder')
      return {
        status: 200,
        body: await readFile(file),
        type: CONTENT_TYPES[path.extname(file)] ?? 'application/octet-stream',
      }
    } catch {
      return { status: 404, body: Buffer.alloc(0), type: 'text/plain' }
    }
  }

  const readAhead = new Map<string, Promise<PageFile>>()
  void read(new URL('/index.html', ORIGIN)).then(({ body }) => {
    for (const [, name = ''] of body.toString().matchAll(/(?:src|href)="([^"]+\.(?:js|css))"/g)) {
      readAhead.set(name, read(new URL(name, ORIGIN)))
    }
  })
  return address => {
    const file = readAhead.get(address.pathname)
    readAhead.delete(address.pathname)
    return file ?? read(address)
  }
}

/** The page from Vite's development server, so that a saved file shows at once. */
export function developmentServer(server: string): PageSource {
  return async address => {
    const answer = await fetch(new URL(`${address.pathname}${address.search}`, server), { headers: { accept: '*/*' } })
    return {
      status: answer.status,
      body: Buffer.from(await answer.arrayBuffer()),
      type: answer.headers.get('content-type') ?? 'application/octet-stream',
    }
  }
}

/** Every scene's address shows the one document, with the shell's script before the page's own. */
export async function answerDocument(
  source: PageSource,
  script: string,
  fontAddresses: readonly string[],
): Promise<PageResponse> {
  const page = await source(new URL('/index.html', ORIGIN))
  const nonce = randomBytes(16).toString('base64')
  const html = page.body
    .toString()
    .replaceAll('<script', `<script nonce="${nonce}"`)
    .replace('<head>', () => `<head><script nonce="${nonce}">${script}</script>`)
  return {
    ...page,
    body: Buffer.from(html),
    headers: { 'Content-Security-Policy': writeContentPolicy(nonce, fontAddresses) },
  }
}

function writeContentPolicy(nonce: string, fontAddresses: readonly string[]): string {
  const fonts = fontAddresses.map(address => ` ${address}`).join('')
  return [
    "default-src 'self'",
    `script-src 'self' 'nonce-${nonce}'`,
    `style-src 'self' 'unsafe-inline'${fonts}`,
    `font-src 'self' data:${fonts}`,
    "img-src 'self' data: blob: http: https:",
    "media-src 'self' data: blob:",
    "connect-src 'self' data: http: https: ws: wss:",
    "object-src 'none'",
    "base-uri 'self'",
    "frame-ancestors 'none'",
  ].join('; ')
}
