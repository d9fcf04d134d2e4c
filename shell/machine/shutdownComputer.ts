import { execFile } from 'node:child_process'
import { type Environment, isWindows } from '../environment'
import { getMessage } from '../file/log'
import { findWindowsProgram } from './windowsProgram'

const STOP_COMPUTER = 'try { Stop-Computer -Confirm:$false -ErrorAction Stop; exit 0 } catch { Write-Error $_; exit 1 }'

/** Asks Windows to shut down once the program has ended. Other programs are asked to close, never forced. */
export async function shutdownComputerNow(environment: Environment): Promise<void> {
  const { log } = environment
  const shutdown = findWindowsProgram(environment, 'shutdown.exe')
  const refusal = await run(shutdown, ['/s', '/t', '0'], 15_000)
  if (refusal === null) {
    log.info('[SHUTDOWN] shutdown.exe aceitou o pedido de desligamento')
    return
  }
  log.error(
    refusal.started ? '[SHUTDOWN] shutdown.exe falhou:' : '[SHUTDOWN] Falha ao chamar o shutdown.exe:',
    refusal.text,
  )

  const options = ['-NoProfile', '-NonInteractive', '-WindowStyle', 'Hidden', '-Command', STOP_COMPUTER]
  const secondRefusal = await run(findWindowsProgram(environment, 'powershell.exe'), options, 30_000)
  if (secondRefusal === null) {
    log.info('[SHUTDOWN] Stop-Computer aceitou o pedido de desligamento (segunda via)')
    return
  }
  log.error(
    secondRefusal.started
      ? '[SHUTDOWN] Stop-Computer falhou:'
      : '[SHUTDOWN] Falha ao pedir o desligamento pelo PowerShell:',
    secondRefusal.text,
  )
}

export function canShutDownComputer(environment: Environment): boolean {
  if (isWindows(environment)) return true
  environment.log.warn('[SHUTDOWN] Desligar o computador so e suportado no Windows, pedido ignorado')
  return false
}

/** null when the program ended well. */
function run(program: string, options: string[], timeout: number): Promise<{ started: boolean; text: string } | null> {
  return new Promise(resolve => {
    execFile(program, options, { timeout, windowsHide: true }, (error, _output, errorOutput) => {
      if (!error) resolve(null)
      else if (typeof error.code === 'number') {
        resolve({ started: true, text: `codigo ${error.code} ${errorOutput.trim()}`.trim() })
      } else {
        resolve({ started: error.killed === true, text: `${getMessage(error)} ${errorOutput.trim()}`.trim() })
      }
    })
  })
}
