/*
 * Makes a release of the version in package.json: reads the publisher's private key, hands it to
 * makeRelease with the target folder, and says what to publish.
 */
import path from 'node:path'
import { parseArgs } from 'node:util'
import { version } from '../package.json'
import { getMessage } from '../shell/file/log'
import { makeRelease } from './release/makeRelease'
import { readPrivateKey } from './release/publisherKey'

const { values: options } = parseArgs({
  options: {
    /** The file with the publisher's private key. */
    key: { type: 'string' },
    /** Where the installer and `latest.json` go. */
    out: { type: 'string', default: path.join(process.env.BUILD_FOLDER ?? 'build', 'release') },
  },
})

// A missing --key is thrown like any other failure, so all that goes wrong in here ends as one
// message and exit code 1.
try {
  if (!options.key) throw new Error('Uso: npm run release -- --key <arquivo>; npm run release:keys cria a chave.')
  // Read before makeRelease starts, so a key that cannot be read stops the run before that work.
  const privateKey = readPrivateKey(options.key)
  console.log(`Preparando a versão ${version}…`)
  const installer = await makeRelease({ version, privateKey, folder: path.resolve(options.out) })
  console.log(`Publique ${installer} e, por último, o latest.json ao lado dele.`)
} catch (error) {
  console.error(getMessage(error))
  process.exit(1)
}
