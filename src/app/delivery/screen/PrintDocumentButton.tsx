import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { Text } from '@/core/kit/Text'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { type AppThunk, useAppDispatch } from '@/core/store'
import { printDocument } from '@/device/printout/printDocument'
import { db } from '@/helper/Database/database'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { ActionButton } from './orderActions'
import { showOrderFailure } from './useWork'

/** Prints an order's coupon again; a terminal that prints on its screen shows it here. `number` is markup. */
export function PrintDocumentButton({ iddocument, number }: { iddocument: string; number: string }) {
  const dispatch = useAppDispatch()
  const [paper, setPaper] = useState<string | null>(null)
  const ask = async () => {
    if (!(await db.document.get(iddocument)))
      return showFastMessage('Documento não encontrado para impressão.', 'danger')
    const print = () => dispatch(printOrShow(iddocument)).then(setPaper, showOrderFailure)
    dispatch(dialogConfirm('Imprimir cupom fiscal', `Deseja imprimir o cupom fiscal do pedido ${number}?`, print))
  }
  const footer = <Button text="Fechar" icon="times" hotkey="Escape" onClick={() => setPaper(null)} />
  return (
    <>
      <ActionButton text="Imprimir cupom fiscal" icon="receipt" onClick={() => ask().catch(showOrderFailure)} />
      <Modal show={paper !== null} title="Cupom fiscal" className="OrderCoupon" footer={footer}>
        <Text as="div">{paper}</Text>
      </Modal>
    </>
  )
}

/** Answers the printout when it is meant for the screen: it must not wait in the sale for the next customer. */
function printOrShow(iddocument: string): AppThunk<Promise<string | null>> {
  return async (dispatch, getState) => {
    await dispatch(printDocument(iddocument))
    const { HelperSettings, SceneSale } = getState()
    if (HelperSettings.printer.model !== 'screen' || SceneSale.printerScreenContent === null) return null
    dispatch(updateSaleReducer({ printerScreenContent: null, printerScreenDocument: null }))
    return SceneSale.printerScreenContent
  }
}
