/** What a terminal lets the customer type himself. */
export type PinPadField = 'cpf' | 'pin'

type Question = { field: PinPadField; answer: (digits: string) => void }

/** The machine's keys and display: one question at a time, which the terminal may take back. */
export function createPinPad() {
  let question: Question | null = null
  let isPlugged = true
  return {
    isPlugged: () => isPlugged,
    /** false pulls its cable. */
    plug(isIn: boolean) {
      isPlugged = isIn
    },
    /** Answers how to take the question back. */
    ask(field: PinPadField, answer: Question['answer']): () => void {
      const asked = { field, answer }
      question = asked
      return () => {
        if (question === asked) question = null
      }
    },
    /** What the display asks for now. */
    asked: () => question?.field ?? null,
    /** The customer types this and confirms. */
    type(digits: string) {
      if (!question) throw new Error('A maquininha não pede nada ao cliente.')
      const { answer } = question
      question = null
      answer(digits)
    },
  }
}
