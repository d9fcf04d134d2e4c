/** What is drawn, and the colour that tells it from its neighbours. */
export type Drawing = readonly [kind: string, color: string]
