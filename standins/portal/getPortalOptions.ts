/** The shell's options that lead a terminal to this stand-in, which is also the relay and the public look-ups. */
export function getPortalOptions(url: string): string[] {
  return [`--portal=${url}`, `--relay=${url}/relay`, `--lookups=${url}`]
}
