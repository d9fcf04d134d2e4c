import { dialogRemove, dialogShow } from '@/core/slices/dialogQueue'
import type { AppDispatch, AppState } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { offerToEndWait } from '@/tef/cardWait'

/** A customer may look for his card, and type his PIN twice. */
const PATIENCE_MS = 60_000

/**
 * A TEF client that was closed, or that hangs, never answers. After a while the operator may stop waiting, and is asked
 * whether he means it: the customer may still be typing his PIN. `end` has to follow in any case.
 */
export function watchPatience(dispatch: AppDispatch, client: string): { givenUp: AbortSignal; end: () => void } {
  const { HelperLoading: veil } = dispatch((_dispatch, getState): AppState => getState())
  const leaving = new AbortController()
  const dialogId = crypto.randomUUID()
  let stopOffering: (() => void) | null = null

  const offer = () => {
    dispatch(setLoading(true, `${client} ainda não respondeu`))
    stopOffering = offerToEndWait(dispatch, ask)
  }
  const ask = () => {
    stopOffering?.()
    dispatch(setLoading(false))
    dispatch(
      dialogShow({
        dialogId,
        title: 'Desistir de esperar?',
        text: `${client} ainda não disse o que foi feito. O programa pode ter sido fechado.<br>Só desista se a maquininha não estiver com o cliente.`,
        buttons: [
          // First, so that Enter gives nothing up.
          { text: 'Continuar esperando', color: 'success', icon: 'hourglass', hotkey: 'escape', onClick: offer },
          { text: 'Desistir', color: 'danger', icon: 'times', onClick: () => leaving.abort() },
        ],
      }),
    )
    return true
  }
  const timer = setTimeout(offer, PATIENCE_MS)

  return {
    givenUp: leaving.signal,
    end() {
      clearTimeout(timer)
      if (!stopOffering) return
      stopOffering()
      dispatch(dialogRemove(dialogId))
      dispatch(setLoading(veil.show, veil.text, veil.icon))
    },
  }
}
