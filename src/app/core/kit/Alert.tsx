import type { ReactNode } from 'react'
import type { ThemeColor } from '@/type/namedColors'
import { Icon } from './Icon'
import { Text } from './Text'

interface AlertProps {
  color?: ThemeColor
  /** The toolkit's word for the colour; `color` when absent. */
  variant?: ThemeColor
  /** Markup. */
  title?: string
  icon?: string
  iconAfter?: string
  className?: string
  children?: ReactNode
}

/** Something that the operator should know before he goes on. */
export function Alert({
  color = 'info',
  variant = color,
  title,
  icon,
  iconAfter,
  className = '',
  children,
}: AlertProps) {
  return (
    <div className={`alert alert-${variant} ${className}`.trim()} role="alert">
      {icon && <Icon name={icon} />}
      <div>
        {title && <Text as="strong">{title}</Text>}
        {typeof children === 'string' ? <Text as="div">{children}</Text> : children}
      </div>
      {iconAfter && <Icon name={iconAfter} />}
    </div>
  )
}
