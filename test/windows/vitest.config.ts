import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** What `npm run test:windows` runs. The files have an ending of their own, so that `npm test` never needs Wine. */
export default defineConfig({
  test: {
    root: fileURLToPath(new URL('.', import.meta.url)),
    include: ['*.wine.ts'],
    fileParallelism: false,
    reporters: ['verbose'],
    testTimeout: 900_000,
    hookTimeout: 900_000,
    expect: { poll: { timeout: 120_000 } },
  },
})
