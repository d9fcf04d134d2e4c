import type { IconDefinition } from '@fortawesome/fontawesome-svg-core'
import { useEffect, useState } from 'react'
import { ICONS } from './icons'

interface IconProps {
  /** A name of the free solid set, or one of `ICONS`. */
  name: string
  spin?: boolean
  title?: string
  className?: string
}

/** A glyph as large as the letters beside it; it takes its place before it is drawn. */
export function Icon({ name, spin = false, title, className = '' }: IconProps) {
  const icon = useIcon(name)
  const [width, height, , , path] = icon?.icon ?? [512, 512, [], '', '']
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: without a title it only repeats the words beside it
    <svg
      className={`icon ${spin ? 'spin' : ''} ${className}`.trim()}
      viewBox={`0 0 ${width} ${height}`}
      role={title ? 'img' : undefined}
      aria-hidden={title ? undefined : true}
    >
      {title && <title>{title}</title>}
      <path d={Array.isArray(path) ? path.join('') : path} />
    </svg>
  )
}

/** The rare glyphs (a shop's categories have over a hundred) come in a file of their own. */
function useIcon(name: string): IconDefinition | undefined {
  const known: IconDefinition | undefined = (ICONS as Record<string, IconDefinition>)[name]
  const [loaded, setLoaded] = useState<Record<string, IconDefinition | undefined>>({})
  useEffect(() => {
    if (known || !name) return
    let isShown = true
    import('./allIcons').then(({ findIcon }) => {
      if (isShown) setLoaded(icons => ({ ...icons, [name]: findIcon(name) }))
    })
    return () => {
      isShown = false
    }
  }, [known, name])
  return known ?? loaded[name]
}
