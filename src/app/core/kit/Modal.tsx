import { type KeyboardEvent, type ReactNode, useEffect, useId, useLayoutEffect, useRef } from 'react'
import ModalFrame from 'react-bootstrap/Modal'
import { claimKeyboard } from '@/core/keyboard/keyRoad'
import { isEditableElement } from './isEditableElement'

export interface ModalProps {
  show: boolean
  /** Plain text. */
  title?: ReactNode
  /** What a screen reader says, when there is no title. */
  label?: string
  size?: 'sm' | 'md' | 'lg' | 'xl'
  footer?: ReactNode
  /** Below the footer. */
  children?: ReactNode
  className?: string
  /** Off for the overlays whose keys have a place of their own: queued dialogs, value entry, permission prompt. */
  ownsKeyboard?: boolean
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
}: ModalProps) {
  const titleId = useId()
  return (
    <ModalFrame
      show={show}
      size={size === 'md' ? undefined : size}
      animation={false}
      backdrop={false}
      keyboard={false}
      className={className}
      aria-label={title ? undefined : label}
      aria-labelledby={title ? titleId : undefined}
    >
      <KeyboardClaim isOn={ownsKeyboard}>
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

function KeyboardClaim({ isOn, children }: { isOn: boolean; children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (isOn && element.current) return claimKeyboard(element.current)
  }, [isOn])
  useEffect(keepFieldBehind, [])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the controls in it
    <div ref={element} className="modal-frame" onKeyDown={keepTabInside}>
      {children}
    </div>
  )
}

/** A scene drawn behind the dialog gives its first field the focus, in vain: it gets it once the dialog is gone. */
function keepFieldBehind(): () => void {
  let field: HTMLElement | null = null
  const note = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && isEditableElement(target) && !target.closest('.modal')) field = target
  }
  document.addEventListener('focusin', note)
  return () => {
    document.removeEventListener('focusin', note)
    window.setTimeout(() => document.activeElement === document.body && field?.focus())
  }
}

/** What Tab leads to. */
export const TAB_STOPS = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex="-1"])'

/** After the last control comes the first: the frame itself shows no focus. */
function keepTabInside(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== 'Tab') return
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(
    stop => stop.offsetParent !== null,
  )
  const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
  if (document.activeElement !== from) return
  event.preventDefault()
  to?.focus()
}
