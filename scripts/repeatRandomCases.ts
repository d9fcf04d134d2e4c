import fc from 'fast-check'

/** Tests meet the same random cases in each run. Another RANDOM_SEED draws others; a case that fails names its seed. */
fc.configureGlobal({ seed: Number(process.env.RANDOM_SEED ?? 1) })
