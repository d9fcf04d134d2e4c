/*
 * Wraps the shell's update events in a single promise that never rejects for an update error or a
 * time-out, but resolves with a reason.
 */
import { onShellMessage, sendToShell } from '@/core/shell'

/**
 * Three minutes, which must cover the download as well as the check.
 */
const CHECK_LIMIT_MS = 180_000

export type WindowsUpdateResult =
  | { ok: true; status: 'ja-atualizado' }
  | { ok: true; status: 'baixado'; version: string }
  | { ok: false; reason: string }

/** Has the shell look for a newer version and download it; answers with the first outcome, a time-out included. */
export function checkWindowsUpdate(limitMs = CHECK_LIMIT_MS): Promise<WindowsUpdateResult> {
  return new Promise(resolve => {
    // Stops the clock and every listener, so later events cannot reach a finished check.
    const settle = (result: WindowsUpdateResult) => {
      clearTimeout(timer)
      for (const stopListening of listeners) stopListening()
      resolve(result)
    }
    const timer = setTimeout(() => settle({ ok: false, reason: 'timeout' }), limitMs)
    const listeners = [
      onShellMessage('update_not_available', () => settle({ ok: true, status: 'ja-atualizado' })),
      onShellMessage('update_downloaded', ({ version }) => settle({ ok: true, status: 'baixado', version })),
      onShellMessage('update_error', ({ message }) => settle({ ok: false, reason: message ?? 'erro' })),
    ]
    // Sent last, when the listeners are in place, so that a quick answer is not missed.
    sendToShell('check_updates')
  })
}
