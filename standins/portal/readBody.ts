import type { IncomingMessage } from 'node:http'
import { Refusal } from './answer'

const BODY_LIMIT = 20 * 1024 * 1024

export async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request) {
    size += chunk.length
    if (size > BODY_LIMIT) throw new Refusal(413)
    chunks.push(chunk)
  }
  return Buffer.concat(chunks).toString('utf8')
}
