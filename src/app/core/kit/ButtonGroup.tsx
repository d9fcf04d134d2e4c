/*
 * Wraps its children in a fieldset that carries the btn-group class.
 */
import type { ReactNode } from 'react'

export function ButtonGroup({ children, className = '' }: { children: ReactNode; className?: string }) {
  return <fieldset className={`btn-group ${className}`.trim()}>{children}</fieldset>
}
