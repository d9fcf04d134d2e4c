import * as v from 'valibot'
import { requestShell } from '@/core/shell'
import type { SiTefStep } from './SiTefConversation'

const Step = v.object({ retorno: v.number(), comando: v.number(), tipoCampo: v.number(), valor: v.string() })

/** One call of the card library. What is typed and what comes back may be a PIN or a card: the log has only lengths. */
export async function chamadaCanal(
  funcao: string,
  fields: Record<string, string | number | undefined> = {},
): Promise<unknown> {
  const reply = await requestShell('sitef_call', { funcao, ...fields })
  const logged = v.is(Step, reply) ? { ...reply, valor: reply.valor.length } : { retorno: reply }
  // The waits come many times a second, and tell nothing.
  if (!('comando' in logged) || logged.comando !== 23) {
    console.info('[SiTef]', funcao, JSON.stringify({ Entrada: String(fields.Entrada ?? '').length, ...logged }))
  }
  return reply
}

export async function takeStep(Entrada: string, Continua: string): Promise<SiTefStep> {
  const step = await chamadaCanal('ContinuaFuncaoSiTefInterativo', { Entrada, Continua })
  // No `TefError`, which would say that the library refused: it may have done what it was asked.
  if (!v.is(Step, step)) throw new Error('A biblioteca do TEF deu uma resposta ilegível.')
  return step
}
