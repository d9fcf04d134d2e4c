import { readdirSync, readFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** These classes are put together while the terminal runs, or set by the toolkit itself. */
const RUN_TIME_CLASS = /^(alert|btn|fade|modal)\b/

/** The toolkit has rules for two thousand classes, and the terminal names some seventy: each start would read them all. */
function dropUnusedRules(): Plugin {
  return {
    name: 'drop-unused-rules',
    apply: 'build',
    enforce: 'pre',
    transform(css, file) {
      if (!file.endsWith('/bootstrap.min.css')) return
      const sources = readdirSync(folder('./src/app'), { recursive: true, encoding: 'utf8' })
      const names = new Set(
        sources
          .filter(name => /\.tsx?$/.test(name))
          .flatMap(name => readFileSync(folder(`./src/app/${name}`), 'utf8').match(/[\w-]+/g) ?? []),
      )
      const isUsed = (selector: string) =>
        [...selector.replace(/:not\([^)]*\)/g, '').matchAll(/\.([a-z][\w-]*)/gi)].every(
          ([, name]) => names.has(name) || RUN_TIME_CLASS.test(name),
        )
      return css.replace(/([^{}]+){[^{}]*}/g, (rule, selectors: string) =>
        selectors.split(',').some(isUsed) ? rule : '',
      )
    },
  }
}

export default defineConfig({
  root: folder('./src'),
  plugins: [dropUnusedRules(), react()],
  resolve: { alias: { '@': folder('./src/app'), '@shell': folder('./shell') } },
  build: {
    outDir: process.env.BUILD_FOLDER ? `${process.env.BUILD_FOLDER}/app` : folder('./build/app'),
    emptyOutDir: true,
    target: 'chrome120',
    // Reports of failures name the places in the source; the source itself is not shipped.
    sourcemap: 'hidden',
    rolldownOptions: { output: { sourcemapExcludeSources: true } },
    chunkSizeWarningLimit: 2000,
  },
  test: {
    root: folder('.'),
    silent: 'passed-only',
    env: { TZ: 'America/Sao_Paulo' },
    // A busy machine is slow, not wrong.
    testTimeout: 60_000,
    hookTimeout: 120_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'parts',
          include: ['{src,shell,standins,scripts}/**/*.test.{ts,tsx}'],
          // The local database works in memory.
          setupFiles: ['fake-indexeddb/auto', './scripts/repeatRandomCases.ts'],
          expect: { poll: { timeout: 15_000 } },
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'window',
          include: ['test/**/*.test.ts'],
          exclude: process.env.SKIPPED_JOURNEYS?.split(',').filter(Boolean) ?? [],
          testTimeout: 180_000,
          expect: { poll: { timeout: 20_000 } },
          // Each one has a browser, a shell and a Portal of its own. Most of the time it waits for one of them.
          maxWorkers: Math.max(4, availableParallelism()),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
