import type { ReactNode } from 'react'

/** Small squares in the shop's colour, in two corners of the scene: they lie still and leave the middle free. */
export function Particles({
  light = false,
  className = '',
  children,
}: {
  light?: boolean
  className?: string
  children?: ReactNode
}) {
  return <div className={`particles ${light ? 'light' : ''} ${className}`.trim()}>{children}</div>
}
