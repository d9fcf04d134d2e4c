/*
 * Draws the internet and server states from the diagnostic slice as icons that are lit or off, and
 * adds a clock icon only while the clock is wrong.
 */
import { Icon } from '@/core/kit/Icon'
import { useAppState } from '@/core/store'
import { describeClockOffset } from './describeClockOffset'

/** What the terminal knows of its own health, at a glance. */
export function DiagnosticStatusIcons() {
  const isOnline = useAppState(state => state.HelperDiagnostic.statusInternet)
  const isServerUp = useAppState(state => state.HelperDiagnostic.statusServer)
  const isClockRight = useAppState(state => state.HelperDiagnostic.statusClock)
  // May be missing while the clock counts as wrong; the hint then describes an offset of 0.
  const clockOffset = useAppState(state => state.HelperDiagnostic.clockOffsetSeconds)
  return (
    <div className="DiagnosticStatusIcons">
      <StatusIcon icon="globe" label="Internet" isLit={isOnline} />
      <StatusIcon icon="server" label="Servidor" isLit={isServerUp} />
      {!isClockRight && (
        <StatusIcon
          icon="clock"
          label="Relógio"
          isLit={false}
          hint={`Relógio do equipamento ${describeClockOffset(clockOffset ?? 0)} — acerte a data e a hora`}
        />
      )}
    </div>
  )
}

interface StatusIconProps {
  icon: string
  label: string
  isLit: boolean
  hint?: string
}

/**
 * An unlit icon keeps its label and gets the class `off`. Without a hint `title` is undefined, and
 * React leaves the attribute out.
 */
function StatusIcon({ icon, label, isLit, hint }: StatusIconProps) {
  return (
    <span className={isLit ? undefined : 'off'} title={hint}>
      <Icon name={icon} />
      {label}
    </span>
  )
}
