import { generateKeyPairSync } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { signPackage } from '../../shell/update/signature'

const PIECES = 10

export type Feed = {
  url: string
  /** What the terminal checks packages against. */
  publicKey: string
  /** Announces a version; the package is a program of this text. */
  publish(version: string, program?: string): Promise<void>
  /** Changes the package after it was signed. */
  tamper(): void
  /** Announces the same package, with its signature, as another version. */
  relabel(version: string): void
  /** Announces whatever this is. */
  announce(release: unknown): void
  /** The package ends half-way. */
  breakOff(isBreaking: boolean): void
  /** The next answers fail. */
  fail(isFailing: boolean): void
  close(): Promise<void>
}

export type FeedOptions = {
  /** A slow line: so long between two pieces of the package. */
  delayMs?: number
}

/** Announces new versions of the terminal and hands out their signed packages. */
export async function startFeed({ delayMs = 0 }: FeedOptions = {}): Promise<Feed> {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-feed-'))
  const file = path.join(folder, 'package')
  let release: unknown = { version: '0.0.0', file: 'package', signature: 'nenhuma' }
  let isBreaking = false
  let isFailing = false

  const server = createServer(async ({ url }, response) => {
    if (isFailing) return response.writeHead(500).end()
    if (url === '/pdv/latest.json') return response.end(JSON.stringify(release))
    if (url !== '/pdv/package') return response.writeHead(404).end()
    const content = readFileSync(file)
    response.setHeader('Content-Length', content.length)
    const size = Math.ceil(content.length / PIECES)
    for (let start = 0; start < content.length && !response.destroyed; start += size) {
      if (isBreaking && start > content.length / 2) return response.destroy()
      response.write(content.subarray(start, start + size))
      await sleep(delayMs)
    }
    return response.end()
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/pdv/`,
    publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    publish: async (version, program = '#!/bin/sh\n') => {
      writeFileSync(file, program)
      release = { version, file: 'package', signature: await signPackage(file, version, privateKey) }
    },
    tamper: () => writeFileSync(file, `${readFileSync(file, 'utf8')}# e mais uma linha\n`),
    relabel: version => {
      release = { ...(release as object), version }
    },
    announce: announced => {
      release = announced
    },
    breakOff: breaking => {
      isBreaking = breaking
    },
    fail: failing => {
      isFailing = failing
    },
    close: async () => {
      await new Promise(resolve => {
        server.close(resolve)
        server.closeAllConnections()
      })
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
