/*
 * Draws one button of the home menu and runs the same action for a click and for its key. The key
 * action names an entry in the hotkey settings: useKeys reports the action when the key is
 * pressed, and the stored key code supplies the letter that is underlined in the label. Primary
 * tiles take the reseller's colour from the theme, if there is one.
 */
import { useKeys } from '@/core/keyboard/useKeys'
import { Icon } from '@/core/kit/Icon'
import { useAppState } from '@/core/store'
import { adjustColorForContrast } from '@/core/theme/contrast'
import { useTheme } from '@/core/theme/useTheme'
import type { KeyAction } from '@/type/keyActions'

interface HomeMenuTileProps {
  text: string
  icon: string
  color: 'success' | 'primary' | 'danger' | 'gray'
  large?: boolean
  disabled?: boolean
  /**
   * Without it the tile answers only to clicks, and no letter is underlined.
   */
  keyAction?: KeyAction
  onClick: () => unknown
}

/** A way from the home menu, by touch or by the underlined letter. */
export function HomeMenuTile({
  text,
  icon,
  color,
  large = false,
  disabled = false,
  keyAction,
  onClick,
}: HomeMenuTileProps) {
  // A key code, turned into its letter for the label: 83 becomes "S".
  const keyCode = useAppState(state => (keyAction ? state.HelperSettings.hotkey[keyAction] : null))
  const brandFill = useBrandFill(color)

  useKeys('scene', (_event, { actions, owner }) => {
    // The browser holds back clicks on a disabled button, but keys don't pass through the button,
    // so disabled has to be checked here too.
    if (!keyAction || disabled || owner !== 'scene' || !actions.includes(keyAction)) return false
    void onClick()
    return true
  })

  return (
    <button
      type="button"
      className={`HomeMenuTile ${large ? 'large' : ''} ${color}`}
      style={brandFill}
      disabled={disabled}
      onClick={() => void onClick()}
    >
      <Icon name={icon} />
      <TileText
        text={text}
        hotkey={keyCode === null || keyCode === undefined ? '' : String.fromCharCode(Number(keyCode))}
      />
    </button>
  )
}

/** The label, with the letter of its key underlined where it stands first. */
function TileText({ text, hotkey }: { text: string; hotkey: string }) {
  // Case is ignored in the search, but the label keeps its own letter: "V" in "Iniciar Venda" is
  // found at 8. A letter that isn't in the label gives -1, and the label stays plain.
  const position = hotkey ? text.toLowerCase().indexOf(hotkey.toLowerCase()) : -1
  if (position < 0) return <span>{text}</span>
  return (
    <span>
      {text.slice(0, position)}
      <u>{text[position]}</u>
      {text.slice(position + 1)}
    </span>
  )
}

/** The reseller's colour for the tile, darkened until its letters are legible. */
function useBrandFill(color: HomeMenuTileProps['color']) {
  const { $brand: brand, $name: name } = useTheme()
  // Without an inline style the tile keeps the colour of its class.
  if (!brand || color !== 'primary') return undefined
  const { color: fill, on } = brand.primary
  // The high contrast theme asks for a stricter ratio between the fill and its letters.
  const ratio = name === 'highContrast' ? 7 : 4.5
  return { '--fill': adjustColorForContrast(fill, 'darken', 0.07, on, ratio), color: on } as React.CSSProperties
}
