/*
 * Writes a release key pair to the path given as first argument; a missing path or a failed write
 * prints its message and exits with 1.
 */
import { getMessage } from '../shell/file/log'
import { writeKeyPair } from './release/publisherKey'

const [file] = process.argv.slice(2)
try {
  if (!file) throw new Error('Uso: npm run release:keys -- <arquivo da chave, fora do projeto>')
  writeKeyPair(file)
  console.log(`Chave privada: ${file}\nChave pública: ${file}.pub`)
  console.log('Guarde uma cópia da chave privada: os caixas instalados só aceitam versões assinadas com ela.')
} catch (error) {
  console.error(getMessage(error))
  process.exit(1)
}
