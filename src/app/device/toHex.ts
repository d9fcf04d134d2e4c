/** Bytes as a trace shows them: "02 30 0d". */
export function toHex(bytes: string): string {
  return Array.from(bytes, byte => byte.charCodeAt(0).toString(16).padStart(2, '0')).join(' ')
}
