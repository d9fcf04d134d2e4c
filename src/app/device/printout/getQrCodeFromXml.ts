/** The QR code's content that the tax authority put into a fiscal XML, or "". */
export function getQrCodeFromXml(xml: unknown): string {
  if (typeof xml !== 'string' || !xml) return ''
  const parsed = new DOMParser().parseFromString(xml, 'text/xml')
  const supplement = parsed.querySelector('NFe > infNFeSupl, NFeCanc > infNFeSupl')
  return supplement?.querySelector('qrCode')?.textContent?.trim() ?? ''
}
