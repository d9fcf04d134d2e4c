import type { AndroidBridge } from '../../src/app/helper/Function/android'

/** Runs in the page before its own scripts, as an Android host's does. The device answers below /device/. */
export function installBridge(): void {
  const ask = async (name: string, ...data: unknown[]) => {
    const response = await fetch(`/device/${name}`, { method: 'POST', body: JSON.stringify(data) })
    const answer = await response.json()
    if (!response.ok) throw new Error(answer)
    return answer
  }
  /**
   * Asks the device and blocks until it has done it: what the page calls without waiting must have happened when the
   * call returns.
   */
  const askAtOnce = (name: string, ...data: unknown[]) => {
    const request = new XMLHttpRequest()
    request.open('POST', `/device/${name}`, false)
    request.send(JSON.stringify(data))
    return JSON.parse(request.responseText)
  }
  const bridge: AndroidBridge = {
    ...askAtOnce('start'),
    writeStorage: change => askAtOnce('writeStorage', change),
    flushStorage: () => ask('flushStorage'),
    evaluateCommand: command => ask('evaluateCommand', command),
    evaluateSignedCommand: command => ask('evaluateSignedCommand', command),
    setFullScreen: active => ask('setFullScreen', active),
    openExternalUrl: url => ask('openExternalUrl', url),
    writeLog: entry => ask('writeLog', entry),
    readLogs: () => ask('readLogs'),
    readLastCrash: () => ask('readLastCrash'),
    copyLogToDownloads: () => ask('copyLogToDownloads'),
    captureBarcode: () => ask('captureBarcode'),
    takeBackKey: () => () => {},
    createPlugin: plugin =>
      new Proxy(
        {},
        {
          get:
            (_, operation) =>
            (...data: unknown[]) =>
              ask(`${plugin}.${String(operation)}`, ...data),
        },
      ),
    readFile: path => ask('readFile', path),
    writeFile: (path, text) => ask('writeFile', path, text),
    deleteFile: path => ask('deleteFile', path),
  }
  window.android = bridge
}
