/*
 * Offers to print the coupon of an order that already has one. A click looks the document up in
 * the local database, asks for confirmation and then prints.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { useAppDispatch } from '@/core/store'
import { printDocument } from '@/device/printout/printDocument'
import { db } from '@/helper/Database/database'
import { ActionButton } from './orderActions'
import { showOrderFailure } from './useWork'

/** Prints an order's coupon again. `number` is markup. */
export function PrintDocumentButton({ iddocument, number }: { iddocument: string; number: string }) {
  const dispatch = useAppDispatch()
  const ask = async () => {
    // Checked before asking, so the operator does not confirm a print that has no document.
    if (!(await db.document.get(iddocument)))
      return showFastMessage('Documento não encontrado para impressão.', 'danger')
    // Needs its own catch: it runs after the confirmation, when `ask` has already finished.
    const print = () => dispatch(printDocument(iddocument)).catch(showOrderFailure)
    dispatch(dialogConfirm('Imprimir cupom fiscal', `Deseja imprimir o cupom fiscal do pedido ${number}?`, print))
  }
  return <ActionButton text="Imprimir cupom fiscal" icon="receipt" onClick={() => ask().catch(showOrderFailure)} />
}
