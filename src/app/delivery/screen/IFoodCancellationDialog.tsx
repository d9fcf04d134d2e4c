/*
 * Asks for a cancellation reason whenever the store holds an order id to cancel. The reasons are
 * loaded first, and the modal appears only when there is at least one; otherwise the id is cleared
 * again. Confirming sends the chosen reason to iFood, closes the dialog and then looks for the
 * events that follow.
 */
import { useCallback, useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { SelectField } from '@/core/kit/SelectField'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppState } from '@/core/store'
import { checkEventsAfterAction } from '@/delivery/ifood/checkNewEvents'
import { updateHelperIFood } from '@/delivery/ifood/createIFoodInstance'
import type { IFoodCancellationReason, IFoodIntegration } from '@/delivery/ifood/IFoodIntegration'
import { learnFromRefusedReasons } from '@/delivery/ifood/resolveIFoodOrder'
import { useIFood } from './useIntegration'
import { useWork } from './useWork'

/** Asks why the store cancels an iFood order, on whatever scene. */
export function IFoodCancellationDialog() {
  const ifood = useIFood()
  const orderId = useAppState(state => state.HelperIFood.orderIdToRequestCancellation)
  // The key gives each order a fresh question, so the reasons and the chosen code of one order
  // cannot carry over to the next.
  return ifood && orderId ? <ReasonQuestion key={orderId} ifood={ifood} orderId={orderId} /> : null
}

function ReasonQuestion({ ifood, orderId }: { ifood: IFoodIntegration; orderId: string }) {
  const [reasons, setReasons] = useState<IFoodCancellationReason[]>([])
  const [code, setCode] = useState('')
  const [isBusy, run] = useWork()
  // Clearing the id in the store is what closes the dialog, as the parent then renders null. The
  // callback has to stay stable because the loading effect depends on it: a new function on each
  // render would load the reasons again.
  const close = useCallback(() => ifood.dispatch(updateHelperIFood({ orderIdToRequestCancellation: null })), [ifood])
  useEffect(() => {
    void loadReasons(ifood, orderId).then(loaded => (loaded.length > 0 ? setReasons(loaded) : close()))
  }, [ifood, orderId, close])

  if (!reasons.length) return null
  const chosen = reasons.find(reason => reason.cancelCodeId === code)
  // When the request fails, close is not reached, so the question stays open with its chosen
  // reason.
  const cancel = async ({ cancelCodeId, description }: IFoodCancellationReason) => {
    await ifood.apiRequestCancellation(orderId, cancelCodeId, description)
    close()
    await checkEventsAfterAction(ifood)
  }
  const footer = (
    <>
      <Button text="Voltar" icon="undo" hotkey="Escape" onClick={close} />
      <Button
        text="Confirmar cancelamento"
        icon="thumbs-up"
        color="danger"
        disabled={!chosen || isBusy}
        onClick={() => chosen && run(() => cancel(chosen))}
      />
    </>
  )
  return (
    <Modal show title="Motivo do cancelamento" footer={footer}>
      <SelectField
        autoFocus
        label="Informe abaixo o motivo do cancelamento"
        value={code}
        options={reasons.map(reason => ({ value: reason.cancelCodeId, label: reason.description }))}
        onChange={setCode}
      />
    </Modal>
  )
}

/** Without reasons the operator has been told why. */
async function loadReasons(ifood: IFoodIntegration, orderId: string): Promise<IFoodCancellationReason[]> {
  try {
    const reasons = await ifood.apiCancellationReasons(orderId)
    if (!reasons.length) showFastMessage('O pedido não pode ser cancelado.', 'danger')
    return reasons
  } catch (error) {
    // A refusal can mean that the order has moved on. CANCELLED gets its own warning, another
    // known status means it cannot be cancelled, and no status leaves only the loading error to
    // tell.
    const { status } = await learnFromRefusedReasons(ifood, orderId, error)
    if (status === 'CANCELLED') showFastMessage('Pedido já se encontra cancelado no iFood.', 'warning')
    else
      showFastMessage(
        status ? 'O pedido não pode ser cancelado.' : 'Erro ao carregar motivos de cancelamento.',
        'danger',
      )
    return []
  }
}
