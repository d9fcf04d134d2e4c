import { createPublicKey, type KeyObject, sign, verify } from 'node:crypto'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { SignedCommand } from '../channels'

type Statement = Omit<SignedCommand, 'signature'> & { serialnumber: string }

/**
 * Answers the check that a command of the Portal must pass before it runs: signed with the support's key for this
 * computer and this request, not expired, not run before. The check throws the reason of a refusal.
 */
export function createCommandGuard(
  publicKey: string | null,
  productFolder: string,
  now = Date.now,
): (command: SignedCommand) => void {
  const usedRequests = new Set<string>()
  return command => {
    if (!publicKey) throw new Error('Este terminal não aceita comandos remotos: falta a chave de diagnóstico.')
    const signature = Buffer.from(String(command.signature), 'base64')
    const statement = { ...command, serialnumber: readSerialNumber(productFolder) }
    if (!verify(null, writeStatement(statement), createPublicKey(publicKey), signature)) {
      throw new Error('A assinatura do comando não confere.')
    }
    if (!(Date.parse(command.expires) > now())) throw new Error('A assinatura do comando expirou.')
    if (usedRequests.has(command.idrequest)) throw new Error('Este comando já foi executado.')
    usedRequests.add(command.idrequest)
  }
}

/** Not the device id of the settings: a request can change those, and so pass this terminal off as another. */
function readSerialNumber(productFolder: string): string {
  try {
    return readFileSync(path.join(productFolder, 'device.uuid'), 'utf8').trim()
  } catch (cause) {
    throw new Error('Este terminal não aceita comandos remotos: seu número de série não pôde ser lido.', { cause })
  }
}

/** For whoever sends a command: Ed25519, in Base64. */
export function signCommand(statement: Statement, privateKey: KeyObject): string {
  return sign(null, writeStatement(statement), privateKey).toString('base64')
}

/** A JSON list, so that no field can spill into its neighbour. */
function writeStatement({ serialnumber, idrequest, expires, command }: Statement): Buffer {
  return Buffer.from(JSON.stringify([serialnumber, idrequest, expires, command]))
}
