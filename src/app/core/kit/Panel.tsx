import type { ComponentPropsWithoutRef } from 'react'
import { getScreenBreakpoint } from '@/helper/Function/screen'
import { Text } from './Text'

interface PanelProps extends Omit<ComponentPropsWithoutRef<'div'>, 'title'> {
  /** Markup. */
  title?: string
  /** A line under the title. */
  underlined?: boolean
}

/** A block of a scene, with less air on the smallest screens. */
export function Panel({ title, underlined = false, className = '', children, ...rest }: PanelProps) {
  const isSmall = getScreenBreakpoint() === 'xs'
  return (
    <div {...rest} className={`panel ${isSmall ? 'panel-xs' : ''} ${className}`.trim()}>
      {title && (
        <h2 className={`panel-title ${underlined ? 'underlined' : ''}`}>
          <Text>{title}</Text>
        </h2>
      )}
      {children}
    </div>
  )
}
