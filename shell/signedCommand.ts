import { createPublicKey, type KeyObject, sign, verify } from 'node:crypto'
import type { SignedCommand } from './channels'

type Statement = Omit<SignedCommand, 'signature'>

/**
 * Answers the check that a command of the Portal must pass before it runs: signed with the support's key for this
 * device and this request, not expired, not run before. The check throws the reason of a refusal.
 */
export function createCommandGuard(publicKey: string | null, now = Date.now): (command: SignedCommand) => void {
  const usedRequests = new Set<string>()
  return command => {
    if (!publicKey) throw new Error('Este terminal não aceita comandos remotos: falta a chave de diagnóstico.')
    const signature = Buffer.from(String(command.signature), 'base64')
    if (!verify(null, writeStatement(command), createPublicKey(publicKey), signature)) {
      throw new Error('A assinatura do comando não confere.')
    }
    if (!(Date.parse(command.expires) > now())) throw new Error('A assinatura do comando expirou.')
    if (usedRequests.has(command.idrequest)) throw new Error('Este comando já foi executado.')
    usedRequests.add(command.idrequest)
  }
}

/** For whoever sends a command: Ed25519, in Base64. */
export function signCommand(statement: Statement, privateKey: KeyObject): string {
  return sign(null, writeStatement(statement), privateKey).toString('base64')
}

/** A JSON list, so that no field can spill into its neighbour. */
function writeStatement({ iddevice, idrequest, expires, command }: Statement): Buffer {
  return Buffer.from(JSON.stringify([iddevice, idrequest, expires, command]))
}
