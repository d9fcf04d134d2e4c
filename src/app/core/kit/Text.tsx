import { type CSSProperties, createElement, type ReactNode } from 'react'
import type { ThemeColor } from '@/type/namedColors'
import { renderMarkup } from './renderMarkup'

const SIZES: Record<string, string> = { xs: '.5em', sm: '.75em', md: '1em', lg: '1.25em', xl: '1.5em' }

interface TextProps {
  /** A text is markup: whoever writes it escapes the values from outside. Anything else is drawn as it is. */
  children?: ReactNode
  size?: string
  bold?: boolean
  color?: ThemeColor | null
  className?: string
  as?: 'span' | 'div' | 'p' | 'strong' | 'label'
}

export function Text({ children, size, bold = false, color, className, as = 'span' }: TextProps) {
  const style: CSSProperties = {}
  if (size) style.fontSize = SIZES[size] ?? size
  if (bold) style.fontWeight = 700
  const props = { className: `${color ? `letter-${color}` : ''} ${className ?? ''}`.trim() || undefined, style }
  return typeof children === 'string'
    ? createElement(as, { ...props, ...renderMarkup(children) })
    : createElement(as, props, children)
}
