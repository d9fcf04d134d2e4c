import { useAppState } from '@/core'
import { dateLibrary, formatNumber } from '@/helper/Function'
import type { FoundDocument } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { SearchList } from './SearchList'

const SEARCH_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_SEARCHING_BUDGET,
  is.STATUS_SEARCHING_DOCUMENT_CANCELATION,
  is.STATUS_SEARCHING_DOCUMENT_RELOAD,
  is.STATUS_SEARCHING_DOCUMENT_KITCHEN,
  is.STATUS_SEARCHING_DOCUMENT_REPRINT,
  is.STATUS_SEARCHING_DOCUMENT_RETURN,
])
const OPERATION_MARKS: Record<string, string> = { 'sale-return': 'Devolução', service: 'Serviços' }

/** The stored sales, returns or budgets found by their number. */
export function SearchDocumentList() {
  const isSearching = useAppState(state => SEARCH_STATUSES.has(state.SceneSale.saleStatus))
  return isSearching ? <DocumentResults /> : null
}

function DocumentResults() {
  const documents = useAppState(state => state.SceneSale.searchDocumentResult)
  const activeIndex = useAppState(state => state.SceneSale.searchDocumentSelectedIndex)
  return (
    <SearchList
      size="lg"
      rows={documents.map(document => <DocumentResult key={document.iddocument} document={document} />)}
      activeIndex={activeIndex}
      emptyText="Nenhum documento foi encontrado na busca"
    />
  )
}

function DocumentResult({ document }: { document: FoundDocument }) {
  const created = dateLibrary.utc(document.created).local()
  const hasNumber = document.document_number && String(document.document_number) !== 'undefined'
  return (
    <>
      <div className="found">
        <span>{created.format('DD/MM/YYYY')}</span>
        <span>{created.format('HH:mm:ss')}</span>
      </div>
      <div className="found">
        <strong>
          {hasNumber ? document.document_number : 'documento sem numeração'} {OPERATION_MARKS[document.operation ?? '']}
        </strong>
        <small>{document.customer_cpf_cnpj || 'cliente não informado'}</small>
      </div>
      <strong className="amounts">
        <small>R$</small> {formatNumber(document.total_document)}
      </strong>
    </>
  )
}
