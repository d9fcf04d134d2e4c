/*
 * Lists the stored documents that a search found, while the sale's status asks for a document. The
 * outer component only watches the status; the inner one reads the results and the active index
 * from the store and hands them to the shared list, which writes the index back when a row is
 * touched.
 */
import { useAppState } from '@/core/store'
import { dateLibrary } from '@/helper/Function/dates'
import { formatNumber } from '@/helper/Function/numbers'
import { getDocumentMark } from '@/sale/state/describeDocument'
import type { FoundDocument } from '@/type/SceneSale'
import { getStatusTraits } from '@/type/statuses'
import { SearchList } from './SearchList'

/** The stored sales, returns or budgets found by their number. */
export function SearchDocumentList() {
  const isSearching = useAppState(({ SceneSale }) => getStatusTraits(SceneSale.saleStatus).asks === 'document')
  return isSearching ? <DocumentResults /> : null
}

/**
 * Mounted only during a search, so changes in the results cost nothing at other times.
 */
function DocumentResults() {
  const documents = useAppState(state => state.SceneSale.searchDocumentResult)
  const activeIndex = useAppState(state => state.SceneSale.searchDocumentSelectedIndex)
  return (
    <SearchList
      size="lg"
      items={documents}
      renderItem={document => <DocumentResult document={document} />}
      activeIndex={activeIndex}
      indexField="searchDocumentSelectedIndex"
      emptyText="Nenhum documento foi encontrado na busca"
    />
  )
}

function DocumentResult({ document }: { document: FoundDocument }) {
  // The stored time is read as UTC and shown in the terminal's zone: at UTC-3, 01:30 appears as
  // 22:30 of the day before.
  const created = dateLibrary.utc(document.created).local()
  // A number can also be the text 'undefined', which passes the first test and is caught by the
  // second. Zero and empty count as no number.
  const hasNumber = document.document_number && String(document.document_number) !== 'undefined'
  return (
    <>
      <div className="found">
        <span>{created.format('DD/MM/YYYY')}</span>
        <span>{created.format('HH:mm:ss')}</span>
      </div>
      <div className="found">
        <strong>
          {hasNumber ? document.document_number : 'documento sem numeração'} {getDocumentMark(document)}
        </strong>
        <small>{document.customer_cpf_cnpj || 'cliente não informado'}</small>
      </div>
      <strong className="amounts">
        <small>R$</small> {formatNumber(document.total_document)}
      </strong>
    </>
  )
}
