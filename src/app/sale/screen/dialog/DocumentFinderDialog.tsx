/*
 * Lets the user pick a stored document while the sale's status is one that asks for a document.
 * The results and the marked index live in SceneSale; opening the list starts a first search, and
 * the number prompt can start another. A touch on a row moves the mark and nothing more:
 * confirming and cancelling are sent to handleSaleKeyPress as key actions, so the sale's own key
 * handling decides what happens next.
 */
import { useEffect } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { dateLibrary } from '@/helper/Function/dates'
import { formatNumber } from '@/helper/Function/numbers'
import { searchDocuments } from '@/sale/engine/document/searchDocuments'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { getDocumentMark } from '@/sale/state/describeDocument'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { FoundDocument } from '@/type/SceneSale'
import { getStatusTraits } from '@/type/statuses'
import { StatusDialog } from './StatusDialog'
import './dialogs.css'

/** The stored sales and budgets to choose from, by touch; at a counter the keys of the sale work the same list. */
export function DocumentFinderDialog() {
  const dispatch = useAppDispatch()
  // The title is the sale's prompt with its first "Informe" replaced: "Informe o documento"
  // becomes "Selecione o documento".
  const prompt = useAppState(state => state.SceneSale.interactiveMachine)
  // Yields the status itself and not a boolean, because StatusDialog needs to know which one is
  // open.
  const search = useAppState(({ SceneSale: { saleStatus } }) =>
    getStatusTraits(saleStatus).asks === 'document' ? saleStatus : null,
  )
  // Reduced to a boolean, so a new result redraws this component only when it changes between
  // empty and filled. An empty result disables the confirm button.
  const hasDocuments = useAppState(state => state.SceneSale.searchDocumentResult.length > 0)
  const askNumber = () =>
    dispatch(
      valueGetterShow({
        title: 'Informe o número do documento',
        mask: '9999999999',
        autoClose: true,
        onConfirm: digits => dispatch(searchDocuments(digits)),
      }),
    )
  // Stands below the hooks, which React needs in the same order on each render. Returning null
  // also unmounts the list, and its cleanup then runs.
  if (!search) return null
  return (
    <StatusDialog
      status={search}
      title={prompt?.replace('Informe', 'Selecione')}
      className="DocumentFinder"
      hasKeys={false}
      buttons={<Button text="Buscar..." color="light" icon="search" keepsFocusAway onClick={askNumber} />}
      cancelText="Voltar"
      onCancel={() => dispatch(handleSaleKeyPress({ keyAction: 'CANCEL' }))}
      confirmDisabled={!hasDocuments}
      onConfirm={() => dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))}
    >
      <FoundDocuments />
      <ul className="DialogLegend">
        <li>Setas ↑ ↓ mudam o documento</li>
        <li>Digite o número para filtrar</li>
        <li>Enter confirma</li>
      </ul>
    </StatusDialog>
  )
}

function FoundDocuments() {
  const dispatch = useAppDispatch()
  const documents = useAppState(state => state.SceneSale.searchDocumentResult)
  const selectedIndex = useAppState(state => state.SceneSale.searchDocumentSelectedIndex)
  const searched = useAppState(state => state.SceneSale.interactiveHumanIn)

  // The newest documents stand there at once.
  useEffect(() => {
    // The flag lives exactly as long as the list is mounted. It belongs to this inner component
    // because the outer one stays mounted, rendering null, when nothing is searched.
    dispatch(updateSaleReducer({ showingDocumentFinder: true }))
    dispatch(searchDocuments(''))
    return () => {
      dispatch(updateSaleReducer({ showingDocumentFinder: false }))
    }
  }, [dispatch])

  // The row buttons are out of the Tab order and prevent the default of mouse down, so a touch
  // does not pull the focus away from where it was.
  return (
    <ul className="FoundDocuments">
      {documents.length === 0 && (
        <li className="empty">
          Nenhum documento foi encontrado
          <br />
          Pesquisado: {searched}
        </li>
      )}
      {documents.map((document, index) => (
        <li key={document.iddocument}>
          <button
            type="button"
            className={index === selectedIndex ? 'active' : ''}
            aria-pressed={index === selectedIndex}
            tabIndex={-1}
            onMouseDown={event => event.preventDefault()}
            onClick={() => dispatch(updateSaleReducer({ searchDocumentSelectedIndex: index }))}
          >
            <DocumentColumns document={document} />
          </button>
        </li>
      ))}
    </ul>
  )
}

function DocumentColumns({ document }: { document: FoundDocument }) {
  // The time of creation is read as UTC and shown in the terminal's zone: 15:00 stored appears as
  // 12:00 at UTC-3.
  const { document_number, total_document, customer_cpf_cnpj, created } = document
  const mark = getDocumentMark(document)
  return (
    <>
      <span>
        <small>Número</small>
        <strong>{document_number}</strong>
        {mark && <small>{mark}</small>}
      </span>
      <span>
        <small>Valor total</small>
        <strong>R${`\u00a0${formatNumber(total_document)}`}</strong>
      </span>
      <span>
        <small>CPF/CNPJ</small>
        {customer_cpf_cnpj || 'nenhum'}
      </span>
      <span>
        <small>Registrado em</small>
        {dateLibrary.utc(created).local().format('DD/MM/YYYY HH:mm:ss')}
      </span>
    </>
  )
}
