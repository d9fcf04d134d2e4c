/*
 * Turns one micro terminal's byte stream into promises for typed text, confirmations and stable
 * weights. Received bytes are cut into frames, and a frame can free waiting senders, edit the open
 * prompt or update the last weight. Commands are written at once without a queue; their senders
 * share one acknowledgement signal. A prompt is a single resolver that Enter, Escape or the end of
 * the connection settles, so callers must open one prompt at a time. A weighing opens such a
 * prompt too, for Escape, while it samples the last weight.
 */
import { pause } from '@/device/pause'
import type { DeviceConnection } from '@/device/server/DeviceConnection'
import { toHex } from '@/device/toHex'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import {
  buildFrame,
  COMMAND,
  HEADER_LENGTH,
  KEY_PRESSED,
  layOutText,
  readScaleFrame,
  SCALE_DATA,
  takeFrames,
} from './frames'
import { traceMicroTerminal } from './traceMicroTerminal'

const [BACKSPACE, ENTER, ESCAPE] = ['\b', '\r', '\x1b']
const MAX_INPUT_LENGTH = 18
const MAX_LENGTH_BEFORE_ASTERISK = 16

const ACKNOWLEDGEMENT_LIMIT_MS = 3000
const WEIGHT_LIMIT_MS = 30_000
const EQUAL_SAMPLES = 5
const SAMPLE_EVERY_MS = 100
const LOOK_FOR_WEIGHT_EVERY_MS = 50

/** The typed text, or null for Escape; of a confirmation true for Enter and false for Escape. */
type Answer = string | boolean | null

/** Drives the display, keypad and scale of one micro terminal. Once its connection has ended every wait answers at once. */
export class MicroTerminalDriver {
  buffer = ''
  /** The acknowledgement of the last command, until it has come. */
  waitingCommand: number | null = null
  waitingInput = false
  inputValue = ''
  inputOnlyConfirmation = false
  /** The last weight above 0, in kilograms. */
  currentWeight: number | null = null
  acceptMultiplication = false
  /** The device has acknowledged its start and cleared its display, or took too long to. */
  readonly started: Promise<void>

  #acknowledgement = new AbortController()
  /**
   * Settles the open prompt; does nothing until there has been one, as the connection may end
   * before that.
   */
  #answer: (answer: Answer) => void = () => {}

  constructor(readonly socket: DeviceConnection) {
    this.prepareEvents()
    this.started = this.startMicroTerminal()
  }

  get isConnected(): boolean {
    return !this.socket.ended.aborted
  }

  /** Shows the text and waits for the operator. */
  askForInput(text: string, onlyConfirmation: true): Promise<boolean>
  askForInput(text: string, onlyConfirmation?: false, acceptMultiplication?: boolean): Promise<string | null>
  askForInput(text: string, onlyConfirmation = false, acceptMultiplication = false): Promise<Answer> {
    traceMicroTerminal(1, 'Perguntando:', text)
    void this.clearAllLines()
    void this.writeText(text)
    if (!onlyConfirmation) void this.setPointerPosition(2, 1)
    return this.#waitForAnswer(onlyConfirmation, acceptMultiplication)
  }

  clearAllLines(): Promise<void> {
    return this.sendData(COMMAND.clearDisplay)
  }

  clearLine(line: number): Promise<void> {
    return this.sendData(COMMAND.clearLine, [line])
  }

  /**
   * buildFrame keeps the low byte of each number, so a baud rate of 9600 (hex 2580) goes out as
   * 80.
   */
  async configureSerialPort(baudRate = 9600, dataBits = 8, parity = 0, stopBits = 1): Promise<void> {
    await this.sendData(COMMAND.enableSerialPort, [1])
    await this.sendData(COMMAND.configureSerialPort, [baudRate, dataBits, parity, stopBits, 0])
  }

  /** The stable weight on the device's scale in kilograms; null after Escape, or when none came in time. */
  async getBalanceWeight(text?: string): Promise<number | null> {
    if (text) {
      void this.clearAllLines()
      void this.writeText(text)
    }
    // One signal ends the sampling, whether the time runs out, Escape is pressed or the connection
    // ends.
    const wait = new AbortController()
    const timer = setTimeout(() => wait.abort(), WEIGHT_LIMIT_MS)
    void this.#waitForEscape(wait.signal).then(() => wait.abort())
    const weight = await this.#sampleUntilStable(wait.signal)
    clearTimeout(timer)
    // After a weight or a timeout the wait for Escape is still open; this closes it, so that later
    // keys don't go to it. After Escape it changes nothing, as that promise is already settled.
    this.#endPrompt(false)
    return weight
  }

  /** Writes a command and waits until the device has acknowledged it or a later one, but not for ever. */
  async sendData(command: number, data: readonly number[] = []): Promise<void> {
    if (!this.isConnected) return
    this.socket.write(buildFrame(command, data))
    // A later command overwrites this number, so of clear (40), write (52) and move (42) sent in a
    // row only 42 frees the senders, and it frees all three.
    this.waitingCommand = command + 1
    await pause(ACKNOWLEDGEMENT_LIMIT_MS, this.#acknowledgement.signal)
  }

  prepareEvents(): void {
    this.socket.onData(bytes => this.#receive(bytes))
    this.socket.ended.addEventListener('abort', () => {
      this.#freeSenders()
      this.#escape()
    })
  }

  setPointerPosition(row = 1, column = 1): Promise<void> {
    return this.sendData(COMMAND.moveCursor, [row, column])
  }

  async startMicroTerminal(): Promise<void> {
    await this.sendData(COMMAND.start)
    await this.clearAllLines()
  }

  writeChar(character: string): Promise<void> {
    return this.sendData(COMMAND.writeCharacter, [character.charCodeAt(0)])
  }

  writeText(text: string): Promise<void> {
    traceMicroTerminal(1, 'Escrevendo:', text)
    return this.sendData(COMMAND.writeText, layOutText(text))
  }

  #receive(bytes: string): void {
    traceMicroTerminal(2, 'Recebido:', toHex(this.buffer + bytes))
    const { frames, rest } = takeFrames(this.buffer + bytes)
    this.buffer = rest
    for (const frame of frames) {
      const command = frame.charCodeAt(0)
      // No command's number plus one is 29 or 61, so an acknowledgement can't be taken for a key
      // or a weight. Keys pressed with no prompt open are dropped, as are unknown frames.
      if (command === this.waitingCommand) this.#freeSenders()
      else if (command === KEY_PRESSED && this.waitingInput) this.#editInput(frame.charAt(HEADER_LENGTH))
      else if (command === SCALE_DATA) this.#noteWeight(frame)
    }
  }

  #freeSenders(): void {
    this.waitingCommand = null
    this.#acknowledgement.abort()
    // An aborted controller stays aborted: without a new one, later commands would not wait at
    // all.
    this.#acknowledgement = new AbortController()
  }

  #waitForAnswer(onlyConfirmation: boolean, acceptMultiplication = false): Promise<Answer> {
    this.inputOnlyConfirmation = onlyConfirmation
    this.acceptMultiplication = acceptMultiplication
    this.inputValue = ''
    this.waitingInput = true
    // The executor runs at once, so after the end of the connection the resolver is in place
    // before #escape calls it.
    return new Promise(resolve => {
      this.#answer = resolve
      if (!this.isConnected) this.#escape()
    })
  }

  /** Enter means nothing while the scale settles. */
  async #waitForEscape(end: AbortSignal): Promise<void> {
    let isEnter = true
    while (isEnter && !end.aborted) isEnter = (await this.#waitForAnswer(true)) === true
  }

  #editInput(key: string): void {
    const typed = this.inputValue
    if (key === ESCAPE) {
      this.#escape()
    } else if (this.inputOnlyConfirmation) {
      if (key === ENTER) this.#endPrompt(true)
    } else if (key === ENTER) {
      // Enter on an empty line is ignored, so a typed answer is never an empty string.
      if (typed) this.#endPrompt(typed)
    } else if (key === BACKSPACE) {
      void this.sendData(COMMAND.eraseCharacter)
      this.inputValue = typed.slice(0, -1)
    } else if (this.#accepts(key)) {
      void this.writeChar(key)
      this.inputValue = typed + key
    }
  }

  /**
   * Takes up to 18 characters, digits and spaces. An asterisk may follow 1 to 15 characters, and
   * only once: typing *2**101 leaves 2*101.
   */
  #accepts(key: string): boolean {
    const { length } = this.inputValue
    if (key !== '*') return /^[\d ]$/.test(key) && length < MAX_INPUT_LENGTH
    const isFirst = !this.inputValue.includes('*')
    return this.acceptMultiplication && isFirst && length > 0 && length < MAX_LENGTH_BEFORE_ASTERISK
  }

  #escape(): void {
    this.#endPrompt(this.inputOnlyConfirmation ? false : null)
  }

  #endPrompt(answer: Answer): void {
    this.waitingInput = false
    this.inputValue = ''
    this.#answer(answer)
  }

  #noteWeight(frame: string): void {
    const { kilograms, ...read } = readScaleFrame(frame)
    // An empty plate (0) or an unreadable text (NaN) fails this test and leaves the last weight as
    // it was.
    if (kilograms > 0) this.currentWeight = kilograms
    traceMicroTerminal(1, 'Peso:', read.validChars)
    if (globalThis.microTerminalDebugLevel >= 1) writeLocalLog('microterminal-balance', null, JSON.stringify(read))
  }

  async #sampleUntilStable(end: AbortSignal): Promise<number | null> {
    // Forgets the weight of an earlier item, so only a frame that comes from now on counts.
    this.currentWeight = null
    let run: number[] = []
    while (!end.aborted) {
      const weight: number | null = this.currentWeight
      // A weight that differs was read while the plate moved: it does not start the next run.
      if (weight !== null) run = run.every(sample => sample === weight) ? [...run, weight] : []
      // The samples read the last weight noted, so a single frame is enough: it is counted five
      // times, 100 ms apart.
      if (run.length === EQUAL_SAMPLES) return weight
      await pause(weight === null ? LOOK_FOR_WEIGHT_EVERY_MS : SAMPLE_EVERY_MS, end)
    }
    return null
  }
}
