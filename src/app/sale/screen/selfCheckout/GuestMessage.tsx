import type { ReactNode } from 'react'
import { Icon } from '@/core/kit/Icon'
import { Text } from '@/core/kit/Text'
import './selfCheckout.css'

interface GuestMessageProps {
  icon: string
  color?: 'primary' | 'success' | 'warning' | 'danger'
  /** Markup. */
  text: string
  children?: ReactNode
}

/** One thing to understand at a glance: a picture, and a sentence under it. */
export function GuestMessage({ icon, color = 'primary', text, children }: GuestMessageProps) {
  return (
    <div className="GuestMessage" role="status">
      <span className={`emblem ${color}`}>
        <Icon name={icon} />
      </span>
      <Text as="strong" className="message">
        {text}
      </Text>
      {children && <div className="details">{children}</div>}
    </div>
  )
}
