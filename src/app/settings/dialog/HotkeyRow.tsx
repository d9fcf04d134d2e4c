/*
 * Draws one action of the hotkey editor: its label and key, a button to remove the key, and a cell
 * for its place in the sale's footer. Clicking the binding only marks the action as active in the
 * store; the editor around it then captures the key. Showing or hiding in the footer is written
 * straight to the working copy, while removal is left to the parent.
 */
import { getKeyName } from '@/core/kit/getKeyName'
import { Icon } from '@/core/kit/Icon'
import { useAppDispatch } from '@/core/store'
import { getHotkeyMissingFeature } from '@/sale/input/hotkeyFeatures'
import { isAlwaysVisibleHotkey, isFooterHotkey, isHotkeyHidden, isHotkeyRemovable } from '@/sale/input/hotkeyRules'
import { changeSettingsValues, updateSettingsScene } from '@/settings/workingCopy'
import type { HelperSettings } from '@/type/HelperSettings'
import type { KeyAction } from '@/type/keyActions'

interface HotkeyRowProps {
  action: KeyAction
  label: string
  /** The settings that would be in force if the working copy were saved now. */
  settings: HelperSettings
  /** The next key pressed goes to this action. */
  isActive: boolean
  /**
   * Left to the parent because the notice about the last key is its state and must be cleared
   * together with the binding.
   */
  onRemove: () => void
}

export function HotkeyRow({ action, label, settings, isActive, onRemove }: HotkeyRowProps) {
  const dispatch = useAppDispatch()
  // A key that was removed (null) and one that was never set (undefined) are treated alike: the
  // name reads "Sem tecla" and the remove button is hidden.
  const keyCode = settings.hotkey[action] ?? null
  // A missing feature only dims the row and names what to turn on; the key can still be changed or
  // removed.
  const missingFeature = getHotkeyMissingFeature(action, settings)
  return (
    <div className={`HotkeyRow ${missingFeature ? 'dimmed' : ''}`} aria-current={isActive}>
      <button type="button" className="binding" onClick={() => dispatch(updateSettingsScene({ activeHotkey: action }))}>
        <span>
          {label}
          {missingFeature && <small>Requer ativar "{missingFeature}"</small>}
        </span>
        <span>
          {keyCode}
          <small className="key-name">{getKeyName(keyCode) || 'Sem tecla'}</small>
          {isActive && <span className="key-prompt">Pressione a tecla desejada para a ação</span>}
        </span>
      </button>
      {isHotkeyRemovable(action) ? (
        <button
          type="button"
          title="Remover a tecla desta ação (ela fica sem tecla)"
          hidden={keyCode === null}
          onClick={onRemove}
        >
          <Icon name="times" />
        </button>
      ) : (
        <span title="Tecla essencial para usar o teclado: não pode ser removida">—</span>
      )}
      <FooterCell action={action} isHidden={isHotkeyHidden(action, settings)} />
    </div>
  )
}

/**
 * The checks go from the fixed cases to the free one: an action outside the footer gets a dash,
 * one that must stay visible gets a lock, and only the rest get a button.
 */
function FooterCell({ action, isHidden }: { action: KeyAction; isHidden: boolean }) {
  const dispatch = useAppDispatch()
  if (!isFooterHotkey(action)) return <span title="Esta ação não aparece no rodapé da venda">—</span>
  if (isAlwaysVisibleHotkey(action)) {
    return (
      <span title="Sempre no rodapé: é a saída do operador da tela">
        <Icon name="lock-alt" />
      </span>
    )
  }
  // The click writes the opposite of the present state for this action alone: a hidden one is
  // stored as false in hotkeyHidden, a visible one as true.
  return (
    <button
      type="button"
      className={isHidden ? 'off' : undefined}
      title={
        isHidden
          ? 'Oculta no rodapé da venda (a tecla continua funcionando). Clique para mostrar'
          : 'Aparece no rodapé da venda. Clique para ocultar'
      }
      onClick={() => dispatch(changeSettingsValues({ hotkeyHidden: { [action]: !isHidden } }))}
    >
      <Icon name={isHidden ? 'eye-slash' : 'eye'} />
    </button>
  )
}
