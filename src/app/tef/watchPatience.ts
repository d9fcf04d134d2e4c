import { dialogRemove, dialogShowFirst } from '@/core/slices/dialogQueue'
import type { AppDispatch, AppState } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { offerToEndWait } from '@/tef/cardWait'

/** A customer may look for his card, and type his PIN twice. */
const PATIENCE_MS = 60_000

/** Says on the veil for whom the terminal waits, and lets the operator end that, until the answered function is called. */
export function offerToLeave(dispatch: AppDispatch, program: string, leave: () => void): () => void {
  const { HelperLoading: veil } = dispatch((_dispatch, getState): AppState => getState())
  dispatch(setLoading(true, `${program} ainda não respondeu`))
  const stopOffering = offerToEndWait(dispatch, () => {
    leave()
    return true
  })
  return () => {
    stopOffering()
    dispatch(setLoading(veil.show, veil.text, veil.icon))
  }
}

/**
 * A card program that was closed, or that hangs, never answers. After a while the operator is offered to stop waiting, and
 * asked whether he means it: the customer may still be typing his PIN.
 */
export function watchPatience(dispatch: AppDispatch, program: string) {
  const getState = dispatch((_dispatch, read): (() => AppState) => read)
  const veil = getState().HelperLoading
  let isLate = false
  let hasGivenUp = false
  const question = crypto.randomUUID()
  let stopOffering: (() => void) | null = null
  const isAsking = () => getState().HelperDialog.dialogs.some(({ dialogId }) => dialogId === question)
  const timer = setTimeout(() => {
    isLate = true
  }, PATIENCE_MS)

  function offer() {
    if (stopOffering) return
    dispatch(setLoading(true, `${program} ainda não respondeu`))
    stopOffering = offerToEndWait(dispatch, ask)
  }

  function ask(): boolean {
    stopOffering?.()
    stopOffering = null
    dispatch(setLoading(false))
    dispatch(
      dialogShowFirst({
        dialogId: question,
        title: 'Desistir de esperar?',
        text: `${program} ainda não disse o que foi feito. O programa pode ter sido fechado.<br>Só desista se a maquininha não estiver com o cliente.`,
        buttons: [
          // First, so that Enter gives nothing up.
          { text: 'Continuar esperando', color: 'success', icon: 'hourglass', hotkey: 'escape', onClick: offer },
          {
            text: 'Desistir',
            color: 'danger',
            icon: 'times',
            onClick: () => {
              hasGivenUp = true
            },
          },
        ],
      }),
    )
    return true
  }

  return {
    /** To be asked again and again while the wait goes on. */
    isOver(): boolean {
      // Others close dialogs too: without an answer the way out is offered anew.
      if (isLate && !hasGivenUp && !isAsking()) offer()
      return hasGivenUp
    },
    end(): void {
      clearTimeout(timer)
      if (!isLate) return
      stopOffering?.()
      dispatch(dialogRemove(question))
      dispatch(setLoading(veil.show, veil.text, veil.icon))
    },
  }
}
