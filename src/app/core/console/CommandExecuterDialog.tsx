/** The diagnostic console; nothing opens it yet. */
export function CommandExecuterDialog() {
  return null
}
