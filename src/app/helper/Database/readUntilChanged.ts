import Dexie from 'dexie'
import type { TableName } from '@/type/database'
import { db } from './database'

interface Reading {
  of: string
  tables: readonly TableName[]
  value: Promise<unknown>
}

/** What was read, by name, until one of its tables changes. */
const readings = new Map<string, Reading>()
const watch = { isOn: false }

/**
 * Reads what every scan needs of small tables once, and again only after a change of them. What is read `of` one sale is
 * kept until another one is asked about.
 */
export function readUntilChanged<Value>(
  name: string,
  tables: readonly TableName[],
  read: () => Promise<Value>,
  of = '',
): Promise<Value> {
  if (!watch.isOn) {
    watch.isOn = true
    Dexie.on('storagemutated', forgetChanged)
  }
  const known = readings.get(name)
  if (known?.of === of) return known.value as Promise<Value>
  const value = read()
  const reading = { of, tables, value }
  readings.set(name, reading)
  // A failed reading is its caller's to handle; the next caller tries again.
  value.catch(() => readings.get(name) === reading && readings.delete(name))
  return value
}

function forgetChanged(changes: object): void {
  const isChanged = (table: TableName) =>
    Object.keys(changes).some(part => part.startsWith(`idb://${db.name}/${table}/`))
  for (const [name, { tables }] of readings) if (tables.some(isChanged)) readings.delete(name)
}
