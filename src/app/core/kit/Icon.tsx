import type { IconDefinition } from '@fortawesome/fontawesome-svg-core'
import { type ReactNode, useEffect, useState } from 'react'
import { findGlyph } from './glyphs'

interface IconProps {
  /** One of our glyphs, or any name of the free solid set. */
  name: string
  spin?: boolean
  title?: string
  className?: string
}

/** A glyph as large as the letters beside it; it has its place before it is drawn. */
export function Icon({ name, className = '', ...rest }: IconProps) {
  const strokes = findGlyph(name)
  if (!strokes) return <SolidIcon name={name} className={className} {...rest} />
  return (
    <Drawing {...rest} viewBox="0 0 24 24" className={`strokes ${className}`}>
      <path d={strokes} />
    </Drawing>
  )
}

/** The rare glyphs come in a file of their own. */
function SolidIcon({ name, ...rest }: IconProps) {
  const [icon, setIcon] = useState<IconDefinition>()
  useEffect(() => {
    let isShown = true
    import('./allIcons').then(({ findIcon }) => {
      if (isShown) setIcon(findIcon(name))
    })
    return () => {
      isShown = false
    }
  }, [name])
  return icon ? <Pictogram icon={icon} {...rest} /> : <Drawing {...rest} viewBox="0 0 24 24" />
}

/** A glyph of the free solid set that is at hand. */
export function Pictogram({ icon, ...rest }: Omit<IconProps, 'name'> & { icon: IconDefinition }) {
  const [width, height, , , path] = icon.icon
  return (
    <Drawing {...rest} viewBox={`0 0 ${width} ${height}`}>
      {[path].flat().map(d => (
        <path key={d} d={d} />
      ))}
    </Drawing>
  )
}

interface DrawingProps extends Omit<IconProps, 'name'> {
  viewBox: string
  children?: ReactNode
}

function Drawing({ spin = false, title, className = '', viewBox, children }: DrawingProps) {
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: without a title it only repeats the words beside it
    <svg
      className={`icon ${spin ? 'spin' : ''} ${className}`.replace(/\s+/g, ' ').trim()}
      viewBox={viewBox}
      role={title ? 'img' : undefined}
      aria-hidden={title ? undefined : true}
    >
      {title && <title>{title}</title>}
      {children}
    </svg>
  )
}
