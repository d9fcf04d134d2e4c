/** The provider of the store's Pix account. A payment is pending until its record in the table `pixpayment` says otherwise. */

import { crc32, deflateSync } from 'node:zlib'
import QRCode from 'qrcode'
import { Answer } from '../answer'
import type { OutsideCall } from './services'

export const DEMO_PIX_TOKEN = 'token-pix-demo'

/**
 * Every request must carry the token. A POST opens a payment, a PUT cancels one, and any other
 * method reads its status.
 */
export function answerPixProvider({ state, method, address, headers, text }: OutsideCall): Answer {
  if (headers.authorization !== `Bearer ${DEMO_PIX_TOKEN}`) {
    return new Answer(401, {}, { code: 'unauthorized', message: 'invalid access token' })
  }
  if (method !== 'POST') {
    // The last segment of the path is the payment's id, kept as text, so `/a/b/3` finds the
    // payment `3`.
    const payment = state.tables.get('pixpayment', address.pathname.split('/').at(-1))
    if (!payment) return new Answer(404, {}, { message: 'Payment not found' })
    if (method === 'PUT') {
      // The only change that it takes.
      if (payment.status !== 'pending') return new Answer(400, {}, { message: 'Payment can not be cancelled' })
      state.change('pixpayment', [{ ...payment, status: 'cancelled' }])
    }
    // `payment` was read before the change, so a PUT names its new status outright.
    return new Answer(200, {}, { status: method === 'PUT' ? 'cancelled' : payment.status })
  }
  // Ids count up from 1 with the length of the table, so they stay unique only while no payment is
  // removed.
  const id = state.tables.list('pixpayment').length + 1
  const { transaction_amount } = JSON.parse(text)
  state.change('pixpayment', [{ idpixpayment: String(id), transaction_amount, status: 'pending' }])
  const qr_code = `pix-de-demonstracao-${id}-${transaction_amount}`
  const transaction_data = { qr_code, qr_code_base64: drawQrCode(qr_code).toString('base64') }
  return new Answer(201, {}, { id, status: 'pending', point_of_interaction: { transaction_data } })
}

const SCALE = 8
const MARGIN = 2

/** As a grey PNG. The package draws only asynchronously, and partners answer at once. */
function drawQrCode(text: string): Buffer {
  const { modules } = QRCode.create(text)
  // The margin lies on both sides: a code of 21 modules gives (21 + 4) * 8 = 200 pixels.
  const side = (modules.size + 2 * MARGIN) * SCALE
  // Pixels 0 to 15 fall in the margin as cells -2 and -1; pixel 16 starts cell 0.
  const cell = (pixel: number) => Math.floor(pixel / SCALE) - MARGIN
  const isDark = (row: number, column: number) =>
    Math.min(row, column) >= 0 && Math.max(row, column) < modules.size && modules.get(row, column)
  // PNG wants a filter byte before each row of pixels; 0 leaves the row unfiltered.
  const lines = Array.from({ length: side }, (_, y) => [
    0,
    ...Array.from({ length: side }, (_, x) => (isDark(cell(y), cell(x)) ? 0 : 255)),
  ])
  // Four bytes, highest first, as PNG writes its numbers: 200 becomes `000000c8`.
  const word = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex')
  // The length counts the data alone, while the checksum covers the name too.
  const chunk = (name: string, data: Buffer) => {
    const named = Buffer.concat([Buffer.from(name), data])
    return Buffer.concat([word(data.length), named, word(crc32(named))])
  }
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', Buffer.concat([word(side), word(side), Buffer.from([8, 0, 0, 0, 0])])),
    chunk('IDAT', deflateSync(Buffer.from(lines.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
