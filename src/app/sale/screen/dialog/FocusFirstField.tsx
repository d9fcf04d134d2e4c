import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'

interface FocusFirstFieldProps {
  children: ReactNode
  onKeyDown: (event: KeyboardEvent) => void
}

/** The fields of a dialog: the first one, or the one marked `autoFocus`, has the focus before the next key arrives. */
export function FocusFirstField({ children, onKeyDown }: FocusFirstFieldProps) {
  const element = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const body = element.current
    const frame = body?.closest('.modal')
    if (!body || !frame) return
    const findField = () =>
      body.querySelector<HTMLInputElement>('input:not([type=checkbox], [readonly], :disabled), textarea')
    if (!body.contains(document.activeElement)) {
      const field = findField()
      field?.focus()
      field?.select()
    }
    // A dialog that closes as this one opens gives the focus back to the scene; then only the frame takes it again.
    const passOn = ({ target }: Event) => {
      if (target === frame) findField()?.focus()
    }
    frame.addEventListener('focusin', passOn)
    return () => frame.removeEventListener('focusin', passOn)
  }, [])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the fields in it
    <div ref={element} onKeyDown={onKeyDown}>
      {children}
    </div>
  )
}
