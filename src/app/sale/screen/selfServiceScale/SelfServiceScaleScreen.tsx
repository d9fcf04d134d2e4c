/*
 * Shows a guest at the buffet how the weighing of the plate stands, from the empty scale to the
 * printed ticket. A weighing station does the work and reports each state through the setter it is
 * given; the screen only draws that state and passes touches back. Its effect starts the station
 * and stops it when the screen closes or another station takes its place.
 */
import { useEffect, useState } from 'react'
import { useAppStore } from '@/core/store'
import { formatGrams } from '@/device/printout/buildWeighingTicket'
import { computeBalanceLabelValues } from '@/device/scale/scaleLabel'
import { formatMoney } from '@/helper/Function/numbers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { GuestMessage } from '@/sale/screen/selfCheckout/GuestMessage'
import { GuestScreen } from '@/sale/screen/selfCheckout/GuestScreen'
import { Tile } from '@/sale/screen/selfCheckout/Tile'
import { IDLE_STATION, type StationState, WeighingStation } from './WeighingStation'
import './selfServiceScale.css'

/** The buffet's scale: it sells nothing, and prints what a cashier will sell. */
export function SelfServiceScaleScreen() {
  const store = useAppStore()
  const [state, setState] = useState(IDLE_STATION)
  // The initializer is a function, so later renders do not build further stations.
  const [station, setStation] = useState(() => new WeighingStation(store, setState))
  useEffect(() => {
    store.dispatch(resetSaleState())
  }, [store])
  useEffect(() => {
    void station.start()
    return () => station.stop()
  }, [station])

  // Replacing the station reruns the effect above: the old one is stopped before the new one
  // starts, so two never run side by side from here.
  const restart = () => setStation(new WeighingStation(store, setState))
  // A silent scale hides the reprint tile even after a failed print, just as its message comes
  // before the print error below.
  const canReprint = state.weighing.phase === 'error' && !state.isSilent
  const tiles = state.setupError ? (
    <Tile text="Tentar novamente" icon="arrows-rotate" onTouch={restart} />
  ) : (
    canReprint && <Tile text="Tentar de novo" icon="print" disabled={!state.ticket} onTouch={() => station.reprint()} />
  )
  return (
    <GuestScreen hasAdminAccess tiles={tiles}>
      <StationMessage {...state} />
    </GuestScreen>
  )
}

/**
 * The order of the checks decides what the guest reads: a setup error hides all else, then
 * silence, then a failed print. Only after these do the phases of a normal weighing count.
 */
function StationMessage({ setupError, isSilent, weighing, printError, ticket, meal, ...plate }: StationState) {
  if (setupError) return <Trouble title="Balança indisponível" cause={setupError} advice="Chame um atendente." />
  if (isSilent) return <Trouble title="Balança sem resposta" advice="Chame um atendente." />
  if (weighing.phase === 'error') {
    const advice = 'Chame um atendente ou tente de novo.'
    return <Trouble title="Não foi possível imprimir o ticket" cause={printError} advice={advice} />
  }
  // Without a meal there is no price to reckon with, so the guest sees the idle prompt whatever
  // the phase.
  if (weighing.phase === 'idle' || !meal) {
    return (
      <GuestMessage icon="scale-balanced" text="Coloque o prato na balança">
        {meal && <p>Preço do kg: {formatMoney(meal.unitPrice)}</p>}
      </GuestMessage>
    )
  }
  // Once a ticket exists its own figures are shown, so a plate that still moves cannot alter the
  // total on screen. Before that, weight and total are worked out from the current reading.
  const { netGrams, totalCents } = ticket ?? computeBalanceLabelValues({ ...plate, unitPrice: meal.unitPrice })
  // Totals are kept in whole cents: 2000 becomes 20 before it is formatted.
  const total = <output className="PlateTotal">{formatMoney(totalCents / 100)}</output>
  const weight = <p>Peso líquido: {formatGrams(netGrams)}</p>
  if (weighing.phase === 'printing') {
    return (
      <GuestMessage icon="print" text="Imprimindo seu ticket...">
        {total}
      </GuestMessage>
    )
  }
  return weighing.phase === 'printed' ? (
    <GuestMessage icon="check" color="success" text="Retire seu ticket">
      {total}
      {weight}
      <p>Retire o prato da balança e apresente o ticket no caixa.</p>
    </GuestMessage>
  ) : (
    <GuestMessage icon="scale-balanced" text="Pesando... não mexa no prato">
      {total}
      {weight}
    </GuestMessage>
  )
}

/**
 * A missing, null or empty cause leaves just the title and the advice.
 */
function Trouble({ title, cause, advice }: { title: string; cause?: string | null; advice: string }) {
  return (
    <GuestMessage icon="triangle-exclamation" color="danger" text={title}>
      {cause && <p>{cause}</p>}
      <p>
        <strong>{advice}</strong>
      </p>
    </GuestMessage>
  )
}
