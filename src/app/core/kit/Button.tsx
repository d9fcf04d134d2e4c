import {
  type ComponentPropsWithoutRef,
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react'
import { takeKeys, whenAlone } from '@/core/keyboard/keyRoad'
import { useAppState } from '@/core/store'
import { keyCodeToChar } from '@/helper/Function/keys'
import type { KeyAction } from '@/type/keyActions'
import type { ThemeColor } from '@/type/namedColors'
import { Icon } from './Icon'
import { keepKeyboardOnScreen } from './keepKeyboardOnScreen'
import { Text } from './Text'

export type ButtonSize = 'xs' | 'sm' | 'md' | 'lg' | 'xl'

export interface ButtonProps extends Omit<ComponentPropsWithoutRef<'button'>, 'color' | 'onClick'> {
  ref?: Ref<HTMLButtonElement>
  /** The label, when there are no children. Markup. */
  text?: string | null
  color?: ThemeColor
  /** A colour in the toolkit's word for it; `color` when absent. */
  variant?: ThemeColor
  icon?: string | null
  loading?: boolean
  /** A pill after the label; 0 is shown. */
  badge?: ReactNode
  size?: ButtonSize
  block?: boolean
  align?: 'left' | 'center' | 'right'
  /** The key that presses the button, as key events name it: F2, a letter, Enter. */
  hotkey?: string
  /** The key bound to this action in the settings presses the button. */
  keyAction?: KeyAction
  /** The small key name in the corner; that of the hotkey or the action when absent. */
  hotkeyLabel?: string
  /** What Enter would press. */
  active?: boolean
  dark?: boolean
  /** A click leaves the focus where it is, so that the next Enter doesn't press the button again. */
  keepsFocusAway?: boolean
  /** Runs at a click and at the key. */
  onClick?: () => unknown
}

const SHOWN_KEY = /^(\S|f\d|f1[0-2])$/i

export function Button(props: ButtonProps) {
  const {
    text = null,
    color = 'primary',
    variant = color,
    icon,
    loading = false,
    badge,
    size = 'md',
    block = false,
    align = 'center',
    hotkey,
    keyAction,
    hotkeyLabel,
    active = false,
    dark = false,
    disabled = false,
    onClick,
    className = '',
    children,
    type = 'button',
    ref,
    keepsFocusAway = false,
    onMouseDown,
    ...rest
  } = props
  const element = useRef<HTMLButtonElement>(null)
  useImperativeHandle(ref, () => element.current as HTMLButtonElement)
  const boundKey = useAppState(state => (keyAction ? state.HelperSettings.hotkey?.[keyAction] : null))
  const keyLabel = hotkeyLabel ?? (keyAction ? toKeyLabel(boundKey) : hotkey) ?? ''
  const label = children ?? text

  useHotkey(element, { hotkey, keyAction, onClick: disabled ? undefined : onClick })

  const classes = [
    'btn',
    `btn-${variant}`,
    size !== 'md' && `btn-${size}`,
    block && 'btn-block',
    align !== 'center' && `align-${align}`,
    active && 'active',
    dark && 'on-dark',
    className,
  ]
  return (
    <button
      {...rest}
      ref={element}
      type={type}
      disabled={disabled}
      className={classes.filter(Boolean).join(' ')}
      onMouseDown={event => {
        if (keepsFocusAway) event.preventDefault()
        else if (!keepKeyboardOnScreen(event)) onMouseDown?.(event)
      }}
      onClick={onClick && (() => void onClick())}
    >
      {icon && <Icon name={icon} />}
      {typeof label === 'string' ? <Text>{label}</Text> : label}
      {loading && <Icon name="spinner" spin />}
      {badge !== null && badge !== undefined && badge !== false && <span className="badge">{badge}</span>}
      {SHOWN_KEY.test(keyLabel) && <span className="hotkey">{keyLabel}</span>}
    </button>
  )
}

function toKeyLabel(keyCode: number | string | null | undefined): string {
  return keyCode === null || keyCode === undefined ? '' : keyCodeToChar(Number(keyCode)) || ''
}

/** The newest `onClick` answers the key; a button that something else covers, or that is gone, does not. */
function useHotkey(
  element: RefObject<HTMLButtonElement | null>,
  { hotkey, keyAction, onClick }: Pick<ButtonProps, 'hotkey' | 'keyAction' | 'onClick'>,
) {
  const press = useRef(onClick)
  useEffect(() => {
    press.current = onClick
    return () => {
      press.current = undefined
    }
  })
  useEffect(() => {
    if (!hotkey && !keyAction) return
    return takeKeys('button', (event, note) => {
      const { actions, overlay } = note
      if (!press.current || (overlay && !overlay.contains(element.current))) return false
      const isMine = keyAction ? actions.includes(keyAction) : event.key.toLowerCase() === hotkey?.toLowerCase()
      if (isMine && overlay) return whenAlone(event, note, () => press.current?.())
      if (isMine) press.current()
      return isMine
    })
  }, [element, hotkey, keyAction])
}
