import { requireNative } from '../process/functions'

type Koffi = typeof import('koffi')
type Blob = { size: number; bytes: unknown }

const NO_DIALOG = 1

/** Encrypts for the Windows user at work: on another computer, or for another user, nobody can read it. */
export function sealForUser(bytes: Buffer): Buffer {
  return callDataProtection('CryptProtectData', bytes)
}

/** Throws when it was sealed for somebody else. */
export function openForUser(sealed: Buffer): Buffer {
  return callDataProtection('CryptUnprotectData', sealed)
}

/** Called here and not in a child process: it is a part of Windows, and the start of the program waits for the key. */
function callDataProtection(name: 'CryptProtectData' | 'CryptUnprotectData', bytes: Buffer): Buffer {
  const koffi = requireNative<Koffi>('koffi')
  const blob = koffi.struct({ size: 'uint32', bytes: 'void *' })
  const blobPointer = koffi.pointer(blob)
  const call = koffi
    .load('crypt32.dll')
    .func('__stdcall', name, 'bool', [
      blobPointer,
      'void *',
      'void *',
      'void *',
      'void *',
      'uint32',
      koffi.out(blobPointer),
    ])
  const free = koffi.load('kernel32.dll').func('void * __stdcall LocalFree(void *memory)')

  const result = {} as Blob
  if (!call({ size: bytes.length, bytes }, null, null, null, null, NO_DIALOG, result)) {
    throw new Error(`O Windows recusou ${name}.`)
  }
  try {
    return Buffer.from(koffi.decode(result.bytes, koffi.array('uint8', result.size)) as Uint8Array)
  } finally {
    free(result.bytes)
  }
}
