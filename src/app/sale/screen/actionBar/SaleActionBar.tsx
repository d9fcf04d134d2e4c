/*
 * Draws the actions that the state offers as buttons, and sends each press through pressBarButton.
 * The list is worked out from the whole state and compared by content, while each button reads its
 * own icon. Being in reach is a class on the strip and takes no button away. Mounting the strip
 * also starts the report on a missing exit and the presale counters.
 */
import { memo, useEffect } from 'react'
import { Icon } from '@/core/kit/Icon'
import { useAppDispatch, useAppState } from '@/core/store'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { getKeyActionIcon } from './actionIcons'
import { type ActionBarOption, getActionBarOptions, isBarInReach } from './getActionBarOptions'
import { pressBarButton } from './pressBarButton'
import { refreshPreSaleCounters } from './refreshPreSaleCounters'
import { useMissingExitReport } from './useMissingExitReport'

const COUNTERS_AGAIN_MS = 15_000
/**
 * A name of six characters is still drawn at normal size; the seventh makes it long.
 */
const LONG_KEY_NAME = 6

/** The strip of buttons at the foot: each does exactly what its key does. */
export function SaleActionBar() {
  // The list is built from new objects at each call, so comparing by reference would see a change
  // in every one.
  const options = useAppState(getActionBarOptions, isSameBar)
  // A card wait that can be cancelled shows its key at the touch counter too, as Escape then
  // cancels.
  const showsKeys = useAppState(
    ({ HelperSettings, SceneSale }) =>
      HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL || SceneSale.tefCancelableWaiting,
  )
  const isInReach = useAppState(isBarInReach) && options.length > 0
  useMissingExitReport(options)
  usePreSaleCounters()
  return (
    <nav className={`SaleActionBar ${isInReach ? 'inReach' : ''}`}>
      {options.map(option => (
        <BarButton key={option.keyAction} option={option} showsKey={showsKeys} />
      ))}
    </nav>
  )
}

/**
 * The option is compared by reference: the memo holds while only the reach changes, and gives way
 * when a new list is taken.
 */
const BarButton = memo(function BarButton({ option, showsKey }: { option: ActionBarOption; showsKey: boolean }) {
  const dispatch = useAppDispatch()
  // Some icons depend on the sale and are not part of the option, so the button follows them
  // itself.
  const icon = useAppState(state => getKeyActionIcon(option.keyAction, state.SceneSale))
  const { keyAction, badgeCounter, isLast } = option
  return (
    <button
      type="button"
      tabIndex={-1}
      data-action={keyAction}
      className={isLast ? 'btn last' : 'btn'}
      // The next Enter belongs to the sale, not to this button.
      onMouseDown={event => event.preventDefault()}
      onClick={() => dispatch(pressBarButton(option))}
    >
      {showsKey && option.keyName && (
        <kbd className={option.keyName.length > LONG_KEY_NAME ? 'long' : ''}>{option.keyName}&lrm;</kbd>
      )}
      {!showsKey && <Icon name={icon} />}
      <span>{option.actionLabel}</span>
      {badgeCounter !== null && <span className="badge">{badgeCounter}</span>}
    </button>
  )
})

/** The bar is drawn anew only when a button changes. */
function isSameBar(left: ActionBarOption[], right: ActionBarOption[]): boolean {
  // Order counts: the same buttons in another order are another bar.
  return left.length === right.length && left.every((option, index) => isSameOption(option, right[index]))
}

function isSameOption(left: ActionBarOption, right: ActionBarOption | undefined): boolean {
  if (!right) return false
  const names = Object.keys(left) as (keyof ActionBarOption)[]
  // The two escape flags are optional, so the number of fields is compared too. A plain CANCEL has
  // five and the added one seven; looking only at the names on the left would miss the flags on
  // the right.
  return names.length === Object.keys(right).length && names.every(name => left[name] === right[name])
}

/** How many presales are open: once the bar is there, and once more when the terminal has come to rest. */
function usePreSaleCounters() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    dispatch(refreshPreSaleCounters())
    const timer = window.setTimeout(() => dispatch(refreshPreSaleCounters()), COUNTERS_AGAIN_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch])
}
