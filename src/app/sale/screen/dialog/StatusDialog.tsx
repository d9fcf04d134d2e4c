import type { KeyboardEvent, ReactNode } from 'react'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { Button } from '@/core/kit/Button'
import { Modal, type ModalProps } from '@/core/kit/Modal'
import { refuseHalfDates } from '@/core/kit/refuseHalfDates'
import { useAppState } from '@/core/store'
import type { SaleStatus } from '@/type/sale'
import { FocusFirstField } from './FocusFirstField'

interface StatusDialogProps extends Omit<ModalProps, 'show' | 'ownsKeyboard'> {
  /** The statuses of the sale in which the dialog is shown. */
  status: SaleStatus | readonly SaleStatus[]
  /** A further condition besides the status. */
  when?: boolean
  /** What the keys of `CONFIRM` and the last button do; without it there is no such button. */
  onConfirm?: () => unknown
  confirmText?: string
  confirmDisabled?: boolean
  /** What the keys of `CANCEL` and the button before it do. */
  onCancel?: () => unknown
  cancelText?: string
  /** Further buttons, before the two. */
  buttons?: ReactNode
  /** Off where the keys of the status do what the buttons do. */
  hasKeys?: boolean
}

/**
 * A dialog that belongs to a status of the sale. It opens and closes with the status and in no other way, owns the
 * keyboard meanwhile, and gives the focus to its first field (or the one marked `autoFocus`) before the next key
 * arrives. What it holds is made anew each time it opens.
 */
export function StatusDialog({ status, when = true, ...content }: StatusDialogProps) {
  const isShown = useAppState(({ SceneSale }) => {
    const current = SceneSale.saleStatus as SaleStatus
    return when && (Array.isArray(status) ? status.includes(current) : status === current)
  })
  return isShown ? <OpenStatusDialog {...content} /> : null
}

function OpenStatusDialog({
  onConfirm: onComplete,
  confirmText = 'Confirmar',
  confirmDisabled = false,
  onCancel,
  cancelText = 'Cancelar',
  buttons,
  hasKeys = true,
  footer,
  children,
  ...frame
}: Omit<StatusDialogProps, 'status' | 'when'>) {
  const onConfirm = onComplete && (() => (refuseHalfDates() ? undefined : onComplete()))
  const hasFooter = buttons || onCancel || onConfirm
  /** In a field of the dialog Enter and Escape are its own, whatever the settings bind to the two buttons. */
  const answerFromField = (event: KeyboardEvent) => {
    const field = event.target
    if (!hasKeys || !(field instanceof HTMLInputElement)) return
    const answers = { Enter: confirmDisabled ? undefined : onConfirm, Escape: onCancel }
    const answer = answers[event.key as keyof typeof answers]
    if (!answer) return
    markKeyUsed(event)
    answer()
  }
  return (
    <Modal
      {...frame}
      show
      footer={
        footer ??
        (hasFooter && (
          <>
            {buttons}
            {onCancel && (
              <Button
                text={cancelText}
                color="danger"
                icon="undo"
                keyAction={hasKeys ? 'CANCEL' : undefined}
                keepsFocusAway
                onClick={onCancel}
              />
            )}
            {onConfirm && (
              <Button
                text={confirmText}
                color="success"
                icon="check"
                keyAction={hasKeys ? 'CONFIRM' : undefined}
                disabled={confirmDisabled}
                keepsFocusAway
                onClick={onConfirm}
              />
            )}
          </>
        ))
      }
    >
      <FocusFirstField onKeyDown={answerFromField}>{children}</FocusFirstField>
    </Modal>
  )
}
