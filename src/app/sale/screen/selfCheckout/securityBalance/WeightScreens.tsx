/*
 * Draws the steps at which the bag scale holds a self-checkout sale: goods still to be bagged, the
 * last weighing, a weight that does not match, and a product taken out. Two screens list items
 * read straight from the sale's tracker, and none of them judges a weight itself. The verifying
 * screen also starts the final check, which moves the sale on to payment or to the mismatch. Both
 * alarm screens share one tile, through which an attendant can release the sale.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { useAppDispatch, useAppStore } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { GuestMessage } from '@/sale/screen/selfCheckout/GuestMessage'
import { GuestScreen } from '@/sale/screen/selfCheckout/GuestScreen'
import { Tile } from '@/sale/screen/selfCheckout/Tile'
import { STATUS_SECURITY_BALANCE_VERIFYING } from '@/type/sale'
import { askWeightRelease } from './askWeightRelease'
import { getTracker } from './getTracker'
import { runFinalCheck } from './runFinalCheck'
import type { PendingItem } from './SecurityBalanceTracker'

const TITLE = 'Verificação de peso'

function useTrackedItems(list: 'pendingItems' | 'suspectItems'): readonly PendingItem[] {
  const { subscribe, getState } = useAppStore()
  // The snapshot is compared by identity, so the tracker must hand out the same array until the
  // list changes; a fresh array on each call would render without end. A change is noticed when
  // the store notifies, since the tracker is no part of the store's state.
  return useSyncExternalStore(subscribe, () => getTracker(getState)[list])
}

function describeItem({ name, quantity }: PendingItem): string {
  // A quantity of 2.5 adds "(x2,5)"; 1 or 0.35 leaves the bare name.
  return `• ${name}${quantity > 1 ? ` (x${roundDecimals(quantity, 3).toLocaleString('pt-BR')})` : ''}`
}

export function GraceScreen() {
  const items = useTrackedItems('pendingItems')
  return (
    <GuestScreen title={TITLE} hasAdminAccess>
      <GuestMessage icon="basket-shopping" text="Ponha os itens no cestinho">
        {items.map(item => (
          <p key={item.internal_uuid}>{describeItem(item)}</p>
        ))}
      </GuestMessage>
    </GuestScreen>
  )
}

export function VerifyingScreen() {
  const { dispatch, getState } = useAppStore()
  useEffect(() => {
    const shown = new AbortController()
    // The status is read when the effect runs, so a sale that has already moved on is not weighed
    // again. Leaving the screen aborts the signal, and a weighing still under way then ends
    // without touching the sale.
    if (getState().SceneSale.saleStatus === STATUS_SECURITY_BALANCE_VERIFYING) dispatch(runFinalCheck(shown.signal))
    return () => shown.abort()
  }, [dispatch, getState])
  return (
    <GuestScreen title="Verificando peso">
      <GuestMessage icon="scale-balanced" text="Aguarde, verificando o peso dos itens..." />
    </GuestScreen>
  )
}

/**
 * The list may be empty, and then its heading goes too. Expected grams are rounded for display
 * only: 349.6 reads as 350g.
 */
export function MismatchScreen() {
  const items = useTrackedItems('suspectItems')
  return (
    <GuestScreen title={TITLE} hasAdminAccess tiles={<ReleaseTile message="Liberar divergência de peso" />}>
      <GuestMessage
        icon="scale-unbalanced"
        color="danger"
        text="Peso não confere.<br/>Um atendente foi chamado para auxiliar."
      >
        {items.length > 0 && <strong>Itens com divergência:</strong>}
        {items.map(item => (
          <p key={item.internal_uuid}>{`${describeItem(item)} — esperado: ${Math.round(item.expectedWeight)}g`}</p>
        ))}
      </GuestMessage>
    </GuestScreen>
  )
}

export function RemovedScreen() {
  return (
    <GuestScreen title={TITLE} hasAdminAccess tiles={<ReleaseTile message="Liberar produto retirado da balança" />}>
      <GuestMessage
        icon="scale-unbalanced"
        color="warning"
        text="Você retirou um produto da balança.<br/>Coloque-o de volta no cestinho para continuar."
      />
    </GuestScreen>
  )
}

function ReleaseTile({ message }: { message: string }) {
  const dispatch = useAppDispatch()
  return <Tile text="Liberar" color="success" icon="check-circle" onTouch={() => dispatch(askWeightRelease(message))} />
}
