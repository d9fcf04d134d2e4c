import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { findAnswer, keepAnswer } from './lastAnswers'

test('a long answer of a diagnostic command stays until the next one, a ticket beside it longer', () => {
  storage.clear()
  const keep = (idrequest: string, output: string) => {
    keepAnswer('executeJavascript', { idrequest, status: 'completed', output })
  }
  const listKept = () => ['ticket', 'log', 'next log'].filter(id => findAnswer(id))
  keep('ticket', 'ok')
  keep('log', 'x'.repeat(1_000_000))
  expect(listKept()).toEqual(['ticket', 'log'])
  keep('next log', 'x'.repeat(1_000_000))
  expect(listKept()).toEqual(['ticket', 'next log'])
})
