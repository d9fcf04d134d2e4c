/*
 * Renders a div that takes its handlers from useLongClick when onLongClick is given, and otherwise
 * attaches onClick directly.
 */
import { type ComponentPropsWithoutRef, type MouseEvent, type Ref, useState } from 'react'
import { useLongClick } from './useLongClick'

type Press = MouseEvent<HTMLElement>

interface LongClickProps extends Omit<ComponentPropsWithoutRef<'div'>, 'onClick'> {
  onClick?: (event: Press) => unknown
  onLongClick?: (event: Press) => unknown
  onLongClickDelay?: number
  innerRef?: Ref<HTMLDivElement>
}

/** An element that tells a press from a long press. */
export function LongClick({ onClick, onLongClick, onLongClickDelay = 500, innerRef, id, ...rest }: LongClickProps) {
  // The state initializer runs once per mount, so the id survives redraws; an id from the caller
  // wins.
  const [ownId] = useState(() => crypto.randomUUID())
  const longClick = useLongClick(event => onLongClick?.(event), onClick, onLongClickDelay)
  return <div {...rest} {...(onLongClick ? longClick : { onClick })} id={id ?? ownId} ref={innerRef} />
}
