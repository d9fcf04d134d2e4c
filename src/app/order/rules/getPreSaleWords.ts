import { capitalize, isMasculineWord } from '@/helper/Function/text'

/** The shop's word for a presale, and the words that agree with its gender. Plain text. */
export function getPreSaleWords(term: string) {
  const isMasculine = isMasculineWord(term)
  const ending = isMasculine ? 'o' : 'a'
  return {
    term,
    Term: capitalize(term),
    /** "o" or "a": the article, and the last letter of "fechado" or "fechada". */
    ending,
    theTerm: `${ending} ${term}`,
    ofTheTerm: `d${ending} ${term}`,
    isMasculine,
  }
}
