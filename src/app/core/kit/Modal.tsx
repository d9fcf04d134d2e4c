import { type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import ModalFrame from 'react-bootstrap/Modal'
import { claimKeyboard } from '@/core/keyboard/keyRoad'

export interface ModalProps {
  show: boolean
  /** Plain text. */
  title?: ReactNode
  /** For who hears the screen, when there is no title. */
  label?: string
  size?: 'sm' | 'md' | 'lg' | 'xl'
  footer?: ReactNode
  /** Below the footer. */
  children?: ReactNode
  className?: string
  /** Off for the overlays whose keys have a place of their own: queued dialogs, value entry, permission prompt. */
  ownsKeyboard?: boolean
  /** The key before it asked for it: it may be answered before it is read. */
  isAsked?: boolean
  /** For a question that opens over any scene: the sale behind it gets no keys. */
  hidesSale?: boolean
  /** Something in front keeps the focus: the permission prompt, which a notice must not interrupt. */
  isBehind?: boolean
}

/**
 * The frame of everything that opens over a scene. Only its own buttons close it: no Escape, no click beside it.
 * Overlays of any other kind would lose the focus to this one, so there are none.
 */
export function Modal({
  show,
  title,
  label,
  size = 'md',
  footer,
  children,
  className,
  ownsKeyboard = true,
  isAsked = false,
  hidesSale = false,
  isBehind = false,
}: ModalProps) {
  const titleId = useId()
  return (
    <ModalFrame
      show={show}
      size={size === 'md' ? undefined : size}
      animation={false}
      backdrop={false}
      keyboard={false}
      autoFocus={!isBehind}
      enforceFocus={!isBehind}
      className={className}
      aria-label={title ? undefined : label}
      aria-labelledby={title ? titleId : undefined}
    >
      <KeyboardClaim isOn={ownsKeyboard} isAsked={isAsked} hidesSale={hidesSale}>
        {title && (
          <div className="modal-header">
            <h2 className="modal-title" id={titleId}>
              {title}
            </h2>
          </div>
        )}
        {children !== undefined && children !== null && <div className="modal-body">{children}</div>}
        {footer && <div className="modal-footer">{footer}</div>}
      </KeyboardClaim>
    </ModalFrame>
  )
}

type KeyboardClaimProps = Pick<ModalProps, 'isAsked' | 'hidesSale' | 'children'> & { isOn: boolean }

function KeyboardClaim({ isOn, isAsked, hidesSale, children }: KeyboardClaimProps) {
  const element = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (isOn && element.current) return claimKeyboard(element.current)
  }, [isOn])
  return (
    <div ref={element} className="modal-frame" data-is-asked={isAsked} data-hides-sale={hidesSale}>
      {children}
    </div>
  )
}
