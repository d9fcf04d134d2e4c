import { originalPositionFor, TraceMap } from '@jridgewell/trace-mapping'

const BUILT_PLACE = /(https?:\/\/[^\s()]+\/assets\/[^\s():]+\.js):(\d+):(\d+)/g

/** The stack with its places in the built scripts turned into places in the source, as far as their maps tell. */
export async function resolveStack(stack: string, readMap = fetchMap): Promise<string> {
  const scripts = new Set(Array.from(stack.matchAll(BUILT_PLACE), ([, script]) => script))
  const maps = new Map<string, TraceMap | null>()
  for (const script of scripts) maps.set(script, await readMap(script))
  return stack.replace(BUILT_PLACE, (place, script: string, line: string, column: string) => {
    const map = maps.get(script)
    // A stack counts columns from 1, a map from 0.
    const original =
      map &&
      Number(line) > 0 &&
      Number(column) > 0 &&
      originalPositionFor(map, { line: Number(line), column: Number(column) - 1 })
    if (!original || original.source === null) return place
    return `${original.source.replace(/^.*?(?=(src|node_modules)\/)/, '')}:${original.line}:${original.column + 1}`
  })
}

async function fetchMap(script: string): Promise<TraceMap | null> {
  if (new URL(script).origin !== location.origin) return null
  try {
    return new TraceMap(await (await fetch(`${script}.map`)).text())
  } catch {
    return null // the report goes out with the places of the built script
  }
}
