import { toDataURL } from 'qrcode'

/** A PNG of the QR code, black on transparent without margin, as a data address or only its Base64 part. */
export async function generateQrCodeImage(text: string, base64Only = false): Promise<string> {
  const address = await toDataURL(text, { type: 'image/png', margin: 0, scale: 10, color: { light: '#0000' } })
  return base64Only ? address.slice(address.indexOf(',') + 1) : address
}
