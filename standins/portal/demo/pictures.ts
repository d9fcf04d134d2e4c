/*
 * Answers a picture request with an SVG drawn on the spot, or with a 404 when there is no drawing.
 */
import type { ServerResponse } from 'node:http'
import { drawPicture } from './drawings'
import { DEMO_PRODUCTS } from './products'

/** The picture of a demo product, drawn when it is asked for. */
export function answerPicture(address: URL, response: ServerResponse): void {
  // A path of another form leaves reference undefined, which matches no product and so ends in the
  // 404.
  const [, reference] = address.pathname.match(/^\/pictures\/([\w-]+)\.svg$/) ?? []
  const drawing = DEMO_PRODUCTS.find(product => product.reference === reference)?.picture
  if (!drawing) {
    response.writeHead(404).end()
    return
  }
  response
    .writeHead(200, {
      'Content-Type': 'image/svg+xml',
      'Access-Control-Allow-Origin': '*',
      'Cache-Control': 'max-age=3600',
    })
    .end(drawPicture(drawing))
}
