import { Button } from '@/core/kit/Button'
import type { Answer } from '@/type/answers'
import type { ThemeColor } from '@/type/namedColors'

interface TileProps extends Pick<Answer, 'leads'> {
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
