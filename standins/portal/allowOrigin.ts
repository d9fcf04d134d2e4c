import type { IncomingMessage, ServerResponse } from 'node:http'

/** The terminal's page has an origin of its own, and reads the settings' tag. Answers whether that was all it asked. */
export function allowOrigin(request: IncomingMessage, response: ServerResponse): boolean {
  const asked = request.headers['access-control-request-headers']
  response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE, OPTIONS')
  response.setHeader('Access-Control-Allow-Headers', asked ?? 'Content-Type, If-None-Match')
  response.setHeader('Access-Control-Allow-Private-Network', 'true')
  response.setHeader('Access-Control-Expose-Headers', 'ETag')
  response.setHeader('Vary', 'Origin')
  if (request.method !== 'OPTIONS') return false
  response.writeHead(204).end()
  return true
}
