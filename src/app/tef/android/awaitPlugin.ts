import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppDispatch } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { type TefCardResult, UnansweredError } from '@/tef/TefCardResult'
import { watchPatience } from '@/tef/watchPatience'

const POLL_MS = 500

/** Answers what the plugin does, or fails once the operator has given it up: a plugin that hangs ends no call. */
export async function awaitPlugin<Answer>(
  dispatch: AppDispatch,
  call: Promise<Answer>,
  { isPix = false } = {},
): Promise<Answer> {
  const patience = watchPatience(dispatch, 'O TEF')
  let isAnswered = false
  const end = call.finally(() => {
    isAnswered = true
  })
  const giveUp = async (): Promise<never> => {
    while (!patience.isOver()) {
      await sleep(POLL_MS)
      if (isAnswered) return end as Promise<never>
    }
    void end.then(tellLateCharge(dispatch, isPix), () => {})
    throw new UnansweredError('O TEF não respondeu.')
  }
  try {
    return await Promise.race([end, giveUp()])
  } finally {
    patience.end()
  }
}

/** The sale has gone on without it, perhaps to another card. */
const tellLateCharge = (dispatch: AppDispatch, isPix: boolean) => (answer: unknown) => {
  // A Pix may have no NSU; a card without one was refused.
  const nsu = (answer as TefCardResult | null)?.card_nsu || (isPix && answer ? '-' : '')
  if (!nsu) return
  reportError('high', 'tef', `O TEF respondeu depois da desistência. NSU: ${nsu}`)
  dispatch(
    dialogShow({
      title: 'Resposta atrasada do TEF',
      text: `O TEF concluiu a transação de que você tinha desistido (NSU ${escapeHtml(nsu)}).<br>Confira no menu administrativo do TEF se o cliente não foi cobrado duas vezes.`,
    }),
  )
}
