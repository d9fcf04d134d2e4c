/**
 * Makes the terminal's ten sounds. They are heard fifty times an hour, so all are soft, short strokes on wood, and what
 * goes well rises while what goes wrong falls. Run it after a change here (needs the encoder `lame`):
 *
 *   node src/assets/sounds/makeSounds.mjs
 */
import { execFileSync } from 'node:child_process'
import { rmSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const RATE = 44100
const NOTES = {
  C4: 261.63,
  E4: 329.63,
  G4: 392,
  A4: 440,
  C5: 523.25,
  D5: 587.33,
  E5: 659.26,
  G5: 783.99,
  A5: 880,
  C6: 1046.5,
  E6: 1318.5,
}

/** Each stroke: note, when (s), how long it rings (s), how loud. */
const SOUNDS = {
  beep: [['A5', 0, 0.12, 0.8]],
  productInserted: [['G5', 0, 0.14, 0.7]],
  productPlusMinus: [['E5', 0, 0.07, 0.5]],
  productDelete: [
    ['E5', 0, 0.12, 0.6],
    ['A4', 0.09, 0.2, 0.6],
  ],
  productNotFound: [
    ['A4', 0, 0.2, 0.9],
    ['E4', 0.15, 0.35, 0.9],
  ],
  positiveActionShort: [
    ['C5', 0, 0.15, 0.7],
    ['G5', 0.09, 0.3, 0.7],
  ],
  positiveAction: [
    ['C5', 0, 0.2, 0.6],
    ['E5', 0.1, 0.25, 0.6],
    ['G5', 0.2, 0.3, 0.6],
    ['C6', 0.3, 0.6, 0.6],
  ],
  notificationPop: [
    ['D5', 0, 0.08, 0.6],
    ['A5', 0.05, 0.18, 0.6],
  ],
  notificationLong: [0, 0.9].flatMap(at => [
    ['G5', at, 0.5, 0.7],
    ['E5', at + 0.18, 0.5, 0.7],
    ['C6', at + 0.36, 0.8, 0.7],
  ]),
  paymentDenied: [
    ['G4', 0, 0.22, 0.9],
    ['C4', 0.2, 0.45, 0.9],
    ['C4', 0.42, 0.5, 0.6],
  ],
}

function play(strokes) {
  const seconds = Math.max(...strokes.map(([, start, ring]) => start + ring)) + 0.03
  const samples = new Float64Array(Math.ceil(seconds * RATE))
  for (const [note, start, ring, loudness] of strokes) {
    const pitch = NOTES[note]
    for (let index = 0; index < ring * RATE; index += 1) {
      const time = index / RATE
      const attack = Math.min(1, time / 0.004)
      const release = Math.min(1, (ring - time) / 0.02)
      const fade = Math.exp((-5 * time) / ring)
      // A wooden bar: its tone, and two overtones that are gone at once.
      const tone =
        Math.sin(2 * Math.PI * pitch * time) +
        0.22 * Math.exp(-40 * time) * Math.sin(2 * Math.PI * pitch * 3.93 * time) +
        0.12 * Math.exp(-18 * time) * Math.sin(2 * Math.PI * pitch * 2 * time)
      const at = Math.round(start * RATE) + index
      if (at < samples.length) samples[at] += tone * attack * release * fade * loudness * 0.5
    }
  }
  return samples
}

function toWav(samples, rate) {
  const step = RATE / rate
  const count = Math.floor(samples.length / step)
  const data = Buffer.alloc(44 + count * 2)
  data.write('RIFF', 0)
  data.writeUInt32LE(36 + count * 2, 4)
  data.write('WAVEfmt ', 8)
  data.writeUInt32LE(16, 16)
  data.writeUInt16LE(1, 20)
  data.writeUInt16LE(1, 22)
  data.writeUInt32LE(rate, 24)
  data.writeUInt32LE(rate * 2, 28)
  data.writeUInt16LE(2, 32)
  data.writeUInt16LE(16, 34)
  data.write('data', 36)
  data.writeUInt32LE(count * 2, 40)
  for (let index = 0; index < count; index += 1) {
    const sample = Math.tanh(samples[index * step])
    data.writeInt16LE(Math.round(sample * 32767), 44 + index * 2)
  }
  return data
}

const folder = fileURLToPath(new URL('.', import.meta.url))
for (const [name, strokes] of Object.entries(SOUNDS)) {
  const samples = play(strokes)
  if (name === 'paymentDenied') {
    writeFileSync(`${folder}${name}.wav`, toWav(samples, RATE / 4))
    continue
  }
  const wav = `${folder}${name}.tmp.wav`
  writeFileSync(wav, toWav(samples, RATE))
  execFileSync('lame', ['--quiet', '-m', 'm', '-b', '64', wav, `${folder}${name}.mp3`])
  rmSync(wav)
}
