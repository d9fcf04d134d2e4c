import type { ComponentPropsWithoutRef, ReactNode } from 'react'
import { Heading } from './Heading'

interface CardProps extends Omit<ComponentPropsWithoutRef<'section'>, 'title'> {
  /** Markup. */
  title?: string
  icon?: string
  iconAfter?: string
  /** A second, smaller line under the title. */
  small?: string
  children?: ReactNode
}

/** Paper with a title, for rows of fields or whatever belongs together. */
export function Card({ title, icon, iconAfter, small, className = '', children, ...rest }: CardProps) {
  return (
    <section {...rest} className={`card ${className}`.trim()}>
      {title && <Heading className="card-title" {...{ icon, iconAfter, small }} text={title} />}
      {children}
    </section>
  )
}
