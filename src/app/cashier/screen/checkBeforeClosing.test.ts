// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { keepBillPayment } from '@/payment/bills/billPayment'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import { checkBeforeCashierClose } from './checkBeforeClosing'

type TestTerminal = Awaited<ReturnType<typeof openTestTerminal>>

async function openShift(): Promise<TestTerminal> {
  const terminal = await openTestTerminal()
  onTestFinished(() => terminal.portal.close())
  await terminal.db.table('cashiercontrol').add({ idcashiercontrol: 'C', opened: new Date() })
  return terminal
}

/** Begins the checks, which end once nobody is asked any more; `answer` tells what was asked, and presses a button. */
function beginClosing({ dispatch, getState }: TestTerminal) {
  const readQuestion = () => getState().HelperDialog.dialogs[0]
  const ended = dispatch(checkBeforeCashierClose())
  const answer = async (text: string) => {
    await expect.poll(readQuestion).toBeDefined()
    const question = readQuestion()
    dispatch(dialogHide())
    question?.buttons.find(button => button.text === text)?.onClick?.()
    return question
  }
  return { ended, answer }
}

test('closing sends offline sales for as long as some get through, and only then asks', async () => {
  const terminal = await openShift()
  const { db, portal } = terminal
  const ids = Array.from({ length: 35 }, (_, index) => `sale-${index}`)
  const sale = {
    created: new Date(),
    status: 'active',
    operation: 'sale',
    synchronization: 1,
    total_document: 10,
    model: '65',
  }
  await db.document.bulkAdd(
    ids.map(
      (iddocument, index) =>
        ({ ...sale, iddocument, model: '65', document_series: 1, document_number: index + 1 }) as DocumentRecord,
    ),
  )
  await db.documentproduct.bulkAdd(ids.map(id => ({ iddocumentproduct: id, iddocument: id }) as DocumentProductRecord))

  await portal.script({ path: '/synchronize/document', skip: 2, status: 500 })
  const closing = beginClosing(terminal)
  expect(await closing.answer('Tentar enviar de novo')).toMatchObject({ text: expect.stringContaining('15 venda(s)') })
  await closing.ended
  expect(await portal.records('document')).toHaveLength(35)
})

test('who closes all the same is asked about each thing that is missing, once', async () => {
  const terminal = await openShift()
  const { db, change, portal } = terminal
  const opened = new Date()
  await change({ ifood: { active: true }, food99: { active: true } })
  await db.table('ifoodorder').add({ idifoodorder: 'I', created: opened, status: 'PLACED' })
  await db.table('food99order').add({ idfood99order: 'F', created: opened, status: 'PENDING' })
  const bills = { idcustomer: 'joana', customername: 'Joana', customercpfcnpj: '', totalpending: 70 }
  const method = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro' }
  await keepBillPayment({ bills, method, amount: 70, change: 0, tef: null, outcome: 'unknown' })
  const unsent = { operation: 'sale', status: 'active', synchronization: 1, total_document: 10, model: '65' }
  await db.table('document').add({ iddocument: 'S', created: opened, document_number: 14, ...unsent })
  await db.table('documentproduct').add({ iddocumentproduct: 'line', iddocument: 'S' })
  await portal.script({ path: '/synchronize/document', status: 500, times: null })

  const closing = beginClosing(terminal)
  const asked: unknown[] = []
  for (let count = 0; count < 5; count += 1) {
    const question = await closing.answer(count === 3 ? 'Tentar enviar de novo' : 'Fechar assim mesmo')
    asked.push(question?.title)
  }
  await closing.ended
  expect(asked).toEqual([
    'Pedidos do iFood sem venda',
    'Pedidos da 99Food sem venda',
    'Recebimento de cliente pendente',
    'Vendas ainda não enviadas à nuvem',
    'Vendas ainda não enviadas à nuvem',
  ])
})
