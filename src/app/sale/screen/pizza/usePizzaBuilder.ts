/*
 * Holds the sizes, the offer of the current size, the chosen flavours and the notes while a pizza
 * is put together. The sizes are read once and the offer for each product id. Toggling and notes
 * change local state only; a new size and the confirmation are dispatched, and their answers may
 * replace the offer and the selection. Errors are logged and shown as a message.
 */
import { useEffect, useState } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { confirmPizzaFlavors } from '@/order/pizza/confirmPizzaFlavors'
import { changePizzaSize, listPizzaSizes } from '@/order/pizza/pizzaAssembly'
import { getPizzaFlavorsForSize, priceFlavor } from '@/order/rules/pizzaFlavors'
import type { ProductRecord } from '@/type/database'
import type { ChosenFlavor, SizeFlavors } from '@/type/pizza'

const REMOVAL_NOTICE_MS = 6000

export const countFlavors = (count: number) => `${count} ${count > 1 ? 'sabores' : 'sabor'}`
const refuse = (message: string) => showFastMessage(escapeHtml(message), 'danger')

function fail(error: unknown) {
  console.error('Falha ao montar a pizza:', error)
  refuse('Não foi possível montar a pizza.')
}

/** What the builder knows of the pizza until "Continuar" hands it to the sale. */
export function usePizzaBuilder(idproduct: string | undefined) {
  const dispatch = useAppDispatch()
  const [sizes, setSizes] = useState<ProductRecord[]>([])
  const [offer, setOffer] = useState<SizeFlavors | null>(null)
  const [selection, setSelection] = useState<ChosenFlavor[]>([])
  const [note, setNote] = useState('')
  const [isBusy, setBusy] = useState(false)
  // One flavour until the offer has arrived.
  const maximum = offer?.maxflavors ?? 1

  useEffect(() => {
    listPizzaSizes().then(setSizes, fail)
  }, [])
  useEffect(() => {
    // Cleared when the id changes or the dialog closes, so that a late answer for the former size
    // cannot replace the newer offer.
    let isCurrent = true
    getPizzaFlavorsForSize(idproduct).then(flavors => isCurrent && setOffer(flavors), fail)
    return () => {
      isCurrent = false
    }
  }, [idproduct])

  // `finally` ends the busy state after a failure too; otherwise the dialog would stay locked.
  const whileBusy = (work: () => Promise<void>) => {
    setBusy(true)
    work()
      .catch(fail)
      .finally(() => setBusy(false))
  }
  const isChosen = (id: string) => selection.some(({ idpizzaflavor }) => idpizzaflavor === id)

  // A chosen flavour can go even at the maximum. With a maximum of 2, a third flavour is refused,
  // while touching one of the two removes it and makes room.
  const toggle = ({ idpizzaflavor, name }: Omit<ChosenFlavor, 'note'>) => {
    if (isChosen(idpizzaflavor)) setSelection(selection.filter(chosen => chosen.idpizzaflavor !== idpizzaflavor))
    else if (selection.length >= maximum) refuse(`Este tamanho aceita no máximo ${countFlavors(maximum)}.`)
    else setSelection([...selection, { idpizzaflavor, name, note: '' }])
  }

  const setFlavorNote = (flavor: ChosenFlavor, note: string) =>
    setSelection(all => all.map(other => (other.idpizzaflavor === flavor.idpizzaflavor ? { ...other, note } : other)))

  const chooseSize = (size: ProductRecord) =>
    whileBusy(async () => {
      if (size.idproduct === idproduct) return
      // The selection goes along because the new size may not take every flavour; the answer
      // carries those that stay and those removed, with reasons.
      const changed = await dispatch(changePizzaSize(size, selection))
      if (!changed.ok) return refuse(changed.message)
      setOffer(changed.context)
      setSelection(changed.selection)
      const removed = changed.removed.map(({ name, reason }) => `${name} (${reason})`).join('; ')
      if (removed) showFastMessage(escapeHtml(`Saiu da pizza: ${removed}.`), 'warning', REMOVAL_NOTICE_MS)
    })

  const confirm = () =>
    whileBusy(async () => {
      const outcome = await dispatch(confirmPizzaFlavors({ selection, note }))
      // Only an explicit refusal goes on; no outcome at all is left without a message.
      if (!outcome || outcome.ok) return
      refuse(outcome.message)
      const current = await getPizzaFlavorsForSize(idproduct)
      setOffer(current)
      // Flavours that the freshly read offer no longer prices are dropped, while the others keep
      // their notes.
      setSelection(selection.filter(flavor => priceFlavor(flavor, current)))
    })

  const actions = { isChosen, toggle, setFlavorNote, setNote, chooseSize, confirm }
  return { sizes, offer, maximum, selection, note, isBusy, ...actions }
}

export type PizzaBuilder = ReturnType<typeof usePizzaBuilder>
