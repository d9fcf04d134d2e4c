import { Button } from '@/core/kit/Button'
import type { ThemeColor } from '@/type/namedColors'

interface TileProps {
  /** Markup. */
  text: string
  color?: ThemeColor
  icon?: string
  disabled?: boolean
  onTouch: () => unknown
}

/** A large answer for a guest's finger. It never keeps the focus: a scanner's Enter would press it again. */
export function Tile({ onTouch, ...looks }: TileProps) {
  return <Button {...looks} className="GuestTile" keepsFocusAway onClick={onTouch} />
}
