import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { CATALOGUE_TABLES, type PortalState } from './PortalState'
import type { Row } from './tables'

const SAVE_EVERY_MS = 1000

/** The catalogue is written down in this program; everything else came from the terminals. */
const FROM_PROGRAM = new Set<string>([...CATALOGUE_TABLES, 'pizzasize', 'pizzaflavor', 'pizzaflavorprice', 'logerror'])

type SavedState = {
  lastProtocol: number
  settings: Parameters<PortalState['settings']['loadDevices']>[0]
  tables: Record<string, [id: string, row: Row][]>
}

/** Brings back what the file holds and keeps it up to date; answers what saves it a last time. */
export function keepState(state: PortalState, file: string): () => void {
  if (existsSync(file)) {
    const saved: SavedState = JSON.parse(readFileSync(file, 'utf8'))
    state.lastProtocol = saved.lastProtocol
    state.settings.loadDevices(saved.settings)
    // Printer and card machine stand elsewhere in this run.
    state.settings.patch(state.besides)
    for (const [table, rows] of Object.entries(saved.tables)) {
      // What was closed or deleted, such as a paid comanda, stays away.
      for (const [id] of state.tables.pairs(table)) state.tables.remove(table, id)
      for (const [id, row] of rows) state.tables.put(table, id, row)
    }
  }

  let written = state.tables.version()
  const save = () => {
    if (state.tables.version() === written) return
    written = state.tables.version()
    const tables = state.tables.names().filter(table => !FROM_PROGRAM.has(table))
    const saved: SavedState = {
      lastProtocol: state.lastProtocol,
      settings: state.settings.saveDevices(),
      tables: Object.fromEntries(tables.map(table => [table, state.tables.pairs(table)])),
    }
    // Replaced whole: the demo is often ended by closing its console.
    writeFileSync(`${file}.new`, JSON.stringify(saved))
    renameSync(`${file}.new`, file)
  }
  const timer = setInterval(save, SAVE_EVERY_MS)
  timer.unref()
  return () => {
    clearInterval(timer)
    save()
  }
}
