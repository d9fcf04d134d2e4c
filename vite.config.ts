import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: folder('./src'),
  plugins: [react()],
  resolve: { alias: { '@': folder('./src/app'), '@shell': folder('./shell') } },
  build: {
    outDir: process.env.BUILD_FOLDER ? `${process.env.BUILD_FOLDER}/app` : folder('./build/app'),
    emptyOutDir: true,
    target: 'chrome120',
    chunkSizeWarningLimit: 2000,
  },
  test: {
    root: folder('.'),
    include: [
      'src/**/*.test.{ts,tsx}',
      'shell/**/*.test.ts',
      'standins/**/*.test.ts',
      'scripts/**/*.test.ts',
      'test/**/*.test.ts',
    ],
    // The local database works in memory.
    setupFiles: ['fake-indexeddb/auto'],
    testTimeout: 20_000,
    silent: 'passed-only',
    env: { TZ: 'America/Sao_Paulo' },
  },
})
