import { spawn } from 'node:child_process'
import path from 'node:path'

/** Opens the terminal and ends with it. Without a display it runs without showing its window, and says so. */
export function runShell(build: string, options: string[], isHidden: boolean, close: () => Promise<unknown>): void {
  const hasDisplay = process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
  const isHeadless = isHidden || !hasDisplay
  // Without one that was set, the shell keeps to the browser that has opened its profile before.
  const browser = process.env.BROWSER_PATH ? [`--browser=${process.env.BROWSER_PATH}`] : []
  const values = [path.join(build, 'shell', 'index.js'), ...browser, ...options, ...(isHeadless ? ['--headless'] : [])]
  const shell = spawn(process.execPath, values, { stdio: 'inherit' })
  if (isHeadless) console.log('Não há tela: o PDV roda sem mostrar a janela. Ctrl+C encerra.')
  else console.log('O PDV está aberto. Feche a janela ou tecle Ctrl+C para encerrar.')

  // Windows' console signals the shell by itself; `kill` would end it at once there, like a power cut.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.on(signal, () => process.platform === 'win32' || shell.kill(signal))
  shell.on('exit', async code => {
    await close()
    process.exit(code ?? 1)
  })
}
