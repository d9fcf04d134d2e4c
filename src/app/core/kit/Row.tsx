import type { ReactNode } from 'react'

/** Fields beside each other, as many as the width holds. */
export function Row({ children, className = '' }: { children: ReactNode; className?: string }) {
  return <div className={`field-row ${className}`.trim()}>{children}</div>
}
