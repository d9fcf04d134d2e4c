interface CardPlugin {
  startTransaction(request: object): Promise<unknown>
  cancelTransaction(request: object): Promise<unknown>
  startAdministrativeMenu(request?: object): Promise<unknown>
}

/** What this terminal asks of the plugins that the makers of Android terminals provide. */
export interface NativePlugins {
  ThermalPrinter: {
    /** An empty address stands for the first printer that is connected. */
    printBluetooth(address: string, content: string): Promise<unknown>
    printTcp(address: string, port: number, content: string): Promise<unknown>
  }
  GertecGPOS: { printEscPos(text: string): Promise<unknown> }
  GertecGS300: {
    printEscPos(text: string): Promise<unknown>
    writeTextOnSubDisplay(text: string, alignment: string, size: number): Promise<unknown>
  }
  GertecSK210: { printEscPos(text: string, columns: number): Promise<unknown>; startBarcodeScanner(): Promise<unknown> }
  ElginM11Scanner: { startScanner(): Promise<unknown> }
  ElginM10: {
    DirectIO(text: string): Promise<unknown>
    /** Draws the marker lines of codes as well. */
    printHybrid(text: string): Promise<unknown>
  }
  ElginTEF: CardPlugin
  ScopeTEF: CardPlugin
  PayGo: CardPlugin
  SiTef: CardPlugin
  GetNet: CardPlugin & { startTefLogin(): Promise<unknown> }
  Sunmi: {
    printEscPos(text: string): Promise<unknown>
    startScanner(): Promise<unknown>
    stopScanner(): Promise<unknown>
  }
  SiTefClover: CardPlugin & { printText(request: { text: string }): Promise<unknown> }
}

/** A plugin holds its device: one handle each, for the life of the application. */
const plugins: Partial<NativePlugins> = {}

export function getNativePlugin<Name extends keyof NativePlugins>(name: Name): NativePlugins[Name] {
  if (!globalThis.android) throw new Error(`"${name}" só existe em terminais Android.`)
  const plugin = plugins[name] ?? (globalThis.android.createPlugin(name) as NativePlugins[Name])
  plugins[name] = plugin
  return plugin
}
