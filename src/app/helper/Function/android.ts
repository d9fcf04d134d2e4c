/**
 * What the Android build puts into the page before the first script: the device's files and its own plugins. Absent on
 * desktops and in browsers.
 */
export interface AndroidBridge {
  setFullScreen(active: boolean): Promise<void>
  openExternalUrl(url: string): Promise<void>
  writeLog(entry: { level: NativeLogLevel; message: string }): Promise<void>
  readLogs(): Promise<string>
  readLastCrash(): Promise<string>
  copyLogToDownloads(): Promise<string>
  /** Reads one barcode with the camera; null when the operator gave up. */
  captureBarcode(): Promise<string | null>
  /** Hands every press of the back key to the handler, which may pass it on; answers the function that lets go of it. */
  takeBackKey(priority: number, handler: (passOn: () => void) => void): () => void
  startSunmiScanner(): void
  stopSunmiScanner(): void
  /** A handle of the plugin that the maker of the device registered under this name. */
  createPlugin(name: string): unknown
  /** Text files of the application's documents folder. */
  readFile(path: string): Promise<string>
  writeFile(path: string, text: string): Promise<void>
  deleteFile(path: string): Promise<void>
}

export type NativeLogLevel = 'INFO' | 'ERROR'

declare global {
  var android: AndroidBridge | undefined
}
