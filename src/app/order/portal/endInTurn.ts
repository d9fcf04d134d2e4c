/** The last try to end each presale that was paid here. */
const turns = new Map<string, Promise<unknown>>()

/** Its sale and the reconciliation try one after the other: what one leaves in the presale is not paid. */
export function endInTurn<Result>(idpresale: string, end: () => Promise<Result>): Promise<Result> {
  const turn = (turns.get(idpresale) ?? Promise.resolve()).then(end, end)
  turns.set(idpresale, turn)
  return turn
}
