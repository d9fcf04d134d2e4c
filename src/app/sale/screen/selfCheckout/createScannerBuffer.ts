/** Gathers the digits of a scan, and answers them at their Enter; any other key begins anew. */
export function createScannerBuffer(): (key: string) => string {
  let digits = ''
  return key => {
    const code = key === 'Enter' ? digits : ''
    digits = /^\d$/.test(key) ? digits + key : ''
    return code
  }
}
