/*
 * Draws an h2 with an optional icon before and after its words. The text and the smaller line
 * share one span, so the icons flank both together.
 */
import { Icon } from './Icon'
import { Text } from './Text'

interface HeadingProps {
  /** Markup. */
  text: string
  icon?: string
  iconAfter?: string
  /** A second, smaller line. */
  small?: string
  className?: string
}

export function Heading({ text, icon, iconAfter, small, className = '' }: HeadingProps) {
  return (
    <h2 className={`heading ${className}`.trim()}>
      {icon && <Icon name={icon} />}
      <span>
        <Text>{text}</Text>
        {small && <Text className="heading-small">{small}</Text>}
      </span>
      {iconAfter && <Icon name={iconAfter} />}
    </h2>
  )
}
