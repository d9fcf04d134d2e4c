/*
 * Lays a printout over the sale and leaves the keyboard to the sale, taking only keys that scroll
 * the paper. Whether it is open follows from the status of the sale alone, so its button does not
 * hide it but sends CONFIRM through handleSaleKeyPress.
 */
import { useRef } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { scrollByKey } from '@/core/kit/scrollByKey'
import { Text } from '@/core/kit/Text'
import { useAppDispatch, useAppState } from '@/core/store'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import {
  SALEMODEL_CATALOG,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_TRADITIONAL,
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'

/**
 * Under these sale models the modal gets a button of its own to close it.
 */
const WITHOUT_KEYS_AND_BAR: readonly string[] = [SALEMODEL_CATALOG, SALEMODEL_PRESALECOLLECTOR]

/** A printout on screen instead of on paper. The keys of the sale close it, or the bar that offers them by touch. */
export function ScreenPrinterModal() {
  const dispatch = useAppDispatch()
  // Its own status shows the printout under every model. The traditional one also keeps it in view
  // while the e-mail is asked for, unless that question came from
  // STATUS_CONFIRMING_DOCUMENT_PRINT.
  const isShown = useAppState(({ SceneSale: { saleStatus, lastSaleStatus }, HelperSettings }) => {
    if (saleStatus === STATUS_WAITING_SCREEN_PRINTER) return true
    return (
      HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL &&
      saleStatus === STATUS_WAITING_CUSTOMER_EMAIL &&
      lastSaleStatus !== STATUS_CONFIRMING_DOCUMENT_PRINT
    )
  })
  const content = useAppState(state => state.SceneSale.printerScreenContent)
  const hasButton = useAppState(state => WITHOUT_KEYS_AND_BAR.includes(state.HelperSettings.general.saleModel))
  const close = () => dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  const paper = useRef<HTMLDivElement>(null)
  // Narrower than the condition for showing: while the e-mail is asked for the paper may be in
  // view, but the keys do not scroll it.
  useKeys('button', (event, { owner, saleStatus, actions }) => {
    if (owner !== 'sale' || saleStatus !== STATUS_WAITING_SCREEN_PRINTER) return false
    // A store may have bound one of these keys to an answer.
    if (actions.includes('CONFIRM') || actions.includes('INFORM_EMAIL')) return false
    return scrollByKey(paper.current, event.key)
  })
  return (
    <Modal
      show={isShown}
      label="Cupom"
      size="sm"
      className="ScreenPrinterModal"
      ownsKeyboard={false}
      footer={hasButton && <Button text="Fechar" icon="undo" size="lg" onClick={close} />}
    >
      <div ref={paper} className="paper">
        <Text as="div">{typeof content === 'string' ? content : ''}</Text>
      </div>
    </Modal>
  )
}
