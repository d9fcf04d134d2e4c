import type { PageHost } from '@shell/channels'

/**
 * What the Android build puts into the page before the first script, anew for each load: what every host of the page
 * offers, the device's files and its own plugins. Absent on desktops and in browsers.
 */
export interface AndroidBridge extends PageHost {
  setFullScreen(active: boolean): Promise<void>
  openExternalUrl(url: string): Promise<void>
  writeLog(entry: { level: NativeLogLevel; message: string }): Promise<void>
  readLogs(): Promise<string>
  readLastCrash(): Promise<string>
  copyLogToDownloads(): Promise<unknown>
  /** Reads one barcode with the camera; null when the operator gave up. */
  captureBarcode(): Promise<string | null>
  /** Hands every press of the back key to the handler, which may pass it on; answers the function that lets go of it. */
  takeBackKey(priority: number, handler: (passOn: () => void) => void): () => void
  /** A handle of the plugin that the maker of the device registered under this name. */
  createPlugin(name: string): unknown
  /** Text files of the application's documents folder. */
  readFile(path: string): Promise<string>
  writeFile(path: string, text: string): Promise<void>
  deleteFile(path: string): Promise<void>
  /** The host of this build's update channel. */
  updateHost: string
  cache: AndroidCache
}

/** Files of the application's cache folder, where the installer of a new version is kept. */
export interface AndroidCache {
  download(url: string, name: string): Promise<void>
  /** Creates the file, or overwrites it. */
  write(name: string, bytes: Uint8Array): Promise<void>
  append(name: string, bytes: Uint8Array): Promise<void>
  describe(name: string): Promise<{ size: number; uri: string }>
  /** Hands the file to the application that the system has for this type. */
  open(uri: string, type: string): Promise<void>
}

export type NativeLogLevel = 'INFO' | 'ERROR'

declare global {
  var android: AndroidBridge | undefined
}
