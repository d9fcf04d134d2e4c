/*
 * Answers the hardware requests with fixed results: the lists of ports and printers are empty, and
 * the serial, printing and `sitef_call` requests throw at once. Neither the environment nor the
 * version affects an answer.
 */
import type { ShellAnswers } from '../answers'
import type { Environment } from '../environment'

type HardwareAnswers = Pick<
  ShellAnswers,
  | 'list_serial_ports'
  | 'list_system_printers'
  | 'serial_open'
  | 'serial_write'
  | 'serial_close'
  | 'print_raw'
  | 'print_page'
  | 'sitef_call'
>

export function answerHardware(_environment: Environment, _version: string): HardwareAnswers {
  const later = () => {
    throw new Error('Ainda não disponível.')
  }
  return {
    list_serial_ports: () => [],
    list_system_printers: () => [],
    serial_open: later,
    serial_write: later,
    serial_close: later,
    print_raw: later,
    print_page: later,
    sitef_call: later,
  }
}
