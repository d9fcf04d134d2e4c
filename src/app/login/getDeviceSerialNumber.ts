import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { readLocalFile, writeLocalFile } from '@/helper/Function/localFiles'

const FILE_NAME = 'device.uuid'
const MIN_LENGTH = 8
const MAX_LENGTH = 100

/**
 * Identifies this installation to the Portal. Kept in three places, so that it survives the loss of any one of them.
 * The machine's own identifier is not used: two terminals on one computer would be the same device.
 */
export async function getDeviceSerialNumber(): Promise<string> {
  const serialNumber =
    storage.getItem('device-uuid') || (await readFromOwnFile()) || (await readFromSettingsFile()) || crypto.randomUUID()
  storage.setItem('device-uuid', serialNumber)
  await writeLocalFile(FILE_NAME, serialNumber)
  return serialNumber
}

async function readText(name: string): Promise<string> {
  const content = await readLocalFile(name)
  return typeof content === 'string' ? content : new TextDecoder().decode(content ?? undefined)
}

async function readFromOwnFile(): Promise<string | null> {
  const text = (await readText(FILE_NAME)).trim()
  return text.length >= MIN_LENGTH && text.length <= MAX_LENGTH ? text : null
}

async function readFromSettingsFile(): Promise<string | null> {
  const settings = parseJson<{ server?: { serialNumber?: unknown } }>(await readText('settings.json'))
  const serialNumber = settings?.server?.serialNumber
  return typeof serialNumber === 'string' && serialNumber ? serialNumber : null
}
