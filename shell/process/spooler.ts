import { execFile } from 'node:child_process'
import { requireNative } from './functions'

type Koffi = typeof import('koffi')

const LOCAL_AND_CONNECTED = 2 | 4
const NAMES_LEVEL = 4

/** The printers that the operating system knows. */
export async function listPrinters(): Promise<{ name: string }[]> {
  return process.platform === 'win32' ? listWindowsPrinters() : listUnixPrinters()
}

/** Hands bytes to the spooler as they are, for a printer that speaks their language. */
export async function printRaw(printer: string, bytes: Buffer): Promise<void> {
  return process.platform === 'win32' ? printWindowsJob(printer, bytes) : printUnixJob(printer, bytes)
}

function listWindowsPrinters(): { name: string }[] {
  const koffi = requireNative<Koffi>('koffi')
  const info = koffi.struct({ pPrinterName: 'str16', pServerName: 'str16', Attributes: 'uint32' })
  const enumerate = koffi
    .load('winspool.drv')
    .func(
      'bool __stdcall EnumPrintersW(uint32 flags, str16 name, uint32 level, void *printers, uint32 size, _Out_ uint32 *needed, _Out_ uint32 *count)',
    )
  const [needed, count] = [[0], [0]]
  enumerate(LOCAL_AND_CONNECTED, null, NAMES_LEVEL, null, 0, needed, count)
  const printers = Buffer.alloc(needed[0] ?? 0)
  if (!enumerate(LOCAL_AND_CONNECTED, null, NAMES_LEVEL, printers, printers.length, needed, count)) return []
  const found: { pPrinterName: string }[] = koffi.decode(printers, koffi.array(info, count[0] ?? 0))
  return found.map(({ pPrinterName }) => ({ name: pPrinterName }))
}

function printWindowsJob(printer: string, bytes: Buffer): void {
  const koffi = requireNative<Koffi>('koffi')
  const spooler = koffi.load('winspool.drv')
  koffi.struct('JobInfo', { pDocName: 'str16', pOutputFile: 'str16', pDatatype: 'str16' })
  const open = spooler.func('bool __stdcall OpenPrinterW(str16 name, _Out_ void **handle, void *defaults)')
  const startJob = spooler.func('uint32 __stdcall StartDocPrinterW(void *handle, uint32 level, JobInfo *info)')
  const startPage = spooler.func('bool __stdcall StartPagePrinter(void *handle)')
  const write = spooler.func(
    'bool __stdcall WritePrinter(void *handle, void *bytes, uint32 size, _Out_ uint32 *written)',
  )
  const endPage = spooler.func('bool __stdcall EndPagePrinter(void *handle)')
  const endJob = spooler.func('bool __stdcall EndDocPrinter(void *handle)')
  const close = spooler.func('bool __stdcall ClosePrinter(void *handle)')

  const handles: unknown[] = [null]
  if (!open(printer, handles, null)) throw new Error(`error on PrinterHandle: ${printer}`)
  const [handle] = handles
  try {
    if (!startJob(handle, 1, { pDocName: 'Quenvar PDV', pOutputFile: null, pDatatype: 'RAW' })) {
      throw new Error(`StartDocPrinterW error: ${printer}`)
    }
    if (!startPage(handle)) throw new Error(`StartPagePrinter error: ${printer}`)
    const written = [0]
    if (!write(handle, bytes, bytes.length, written) || written[0] !== bytes.length) {
      throw new Error(`WritePrinter error: ${written[0]} de ${bytes.length} bytes em ${printer}`)
    }
    endPage(handle)
    endJob(handle)
  } finally {
    close(handle)
  }
}

function listUnixPrinters(): Promise<{ name: string }[]> {
  return new Promise(resolve => {
    execFile('lpstat', ['-e'], (_error, output) => {
      const names = output.split('\n').map(line => line.trim())
      resolve(names.filter(name => name !== '').map(name => ({ name })))
    })
  })
}

function printUnixJob(printer: string, bytes: Buffer): Promise<void> {
  return new Promise((resolve, reject) => {
    const job = execFile('lp', ['-d', printer, '-o', 'raw', '-s'], (error, _output, text) =>
      error ? reject(new Error(text.trim() || error.message)) : resolve(),
    )
    job.stdin?.on('error', () => {}) // the program's own end says why
    job.stdin?.end(bytes)
  })
}
