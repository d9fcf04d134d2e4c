import type { ServerResponse } from 'node:http'

export function answerPicture(_address: URL, response: ServerResponse): void {
  response.writeHead(404).end()
}
