/*
 * Shows a sale that is over, with its facts and lines, before its items are put into a new sale.
 * The document and its products come from SceneSale, and the document's source decides the wording
 * and which facts and columns appear. Nothing is edited here: confirming dispatches
 * reloadItemsIntoSale, and going back dispatches leaveReloadView.
 */
import type { ReactNode } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { dateLibrary } from '@/helper/Function/dates'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { leaveReloadView, reloadItemsIntoSale } from '@/sale/engine/document/reloadSale'
import type { ReloadDocument } from '@/type/SceneSale'
import { STATUS_VIEWING_DOCUMENT_RELOAD } from '@/type/sale'
import { StatusDialog } from './StatusDialog'
import './dialogs.css'

/** An earlier sale, or the one cancelled last, before its lines are sold again. */
export function DocumentReloadDialog() {
  const dispatch = useAppDispatch()
  const document = useAppState(state => state.SceneSale.reloadDocument)
  // With no lines there is nothing to sell again, so the confirm button stays disabled.
  const hasLines = useAppState(state => state.SceneSale.reloadDocumentProducts.length > 0)
  // A missing document counts as an earlier sale, so the title still has a text before any facts
  // can be shown.
  const isCancelledSale = document?.source === 'cancelled-sale'
  return (
    <StatusDialog
      status={STATUS_VIEWING_DOCUMENT_RELOAD}
      title={isCancelledSale ? 'Recuperar venda cancelada' : 'Visualizar venda anterior'}
      size="lg"
      cancelText="Voltar"
      onCancel={() => dispatch(leaveReloadView())}
      confirmText={isCancelledSale ? 'Recuperar itens' : 'Recarregar como nova venda'}
      confirmDisabled={!hasLines}
      onConfirm={() => dispatch(reloadItemsIntoSale())}
    >
      {document && <DocumentFacts document={document} />}
      <ReloadLines hasDiscounts={!isCancelledSale} />
    </StatusDialog>
  )
}

function DocumentFacts({ document }: { document: ReloadDocument }) {
  const { created, total_document } = document
  // Read as UTC and shown in local time; a document without a date gets a dash.
  const createdAt = created ? dateLibrary.utc(created).local().format('DD/MM/YYYY HH:mm:ss') : '-'
  // A document without a source is a stored one. With a source, the number and the customer are
  // left out, and the date is labelled as that of the cancellation.
  const isStored = document.source === undefined
  return (
    <dl className="DocumentFacts">
      {isStored && <Fact label="Número">{document.document_number || 'sem numeração'}</Fact>}
      <Fact label={isStored ? 'Registrada em' : 'Cancelada em'}>{createdAt}</Fact>
      <Fact label="Situação">
        <Situation document={document} />
      </Fact>
      {isStored && (
        <Fact label="Cliente">{document.customer_name || document.customer_cpf_cnpj || 'não informado'}</Fact>
      )}
      <Fact label="Total da venda">{formatMoney(total_document)}</Fact>
    </dl>
  )
}

/**
 * The div keeps a term and its value together as one group, which HTML allows inside a dl.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  )
}

function Situation({ document }: { document: ReloadDocument }) {
  // Cancellation is tested first and outranks the fiscal status: a document both cancelled and
  // authorized reads "CANCELADA".
  if (document.status === 'cancelled') return <span className="letter-danger">CANCELADA</span>
  const isAuthorized = document.fiscal_status === 'authorized'
  // Any fiscal status other than 'authorized', including none, reads "ATIVA".
  return <span className="letter-success">{isAuthorized ? 'AUTORIZADA' : 'ATIVA'}</span>
}

/**
 * The flag governs the heading and the cell alike, so the columns stay aligned: five with
 * discounts, four for a cancelled sale.
 */
function ReloadLines({ hasDiscounts }: { hasDiscounts: boolean }) {
  const lines = useAppState(state => state.SceneSale.reloadDocumentProducts)
  return (
    <div className="DialogTable">
      <table className="table">
        <thead>
          <tr>
            <th>Produto</th>
            <th className="number">Quantidade</th>
            <th className="number">Preço</th>
            {hasDiscounts && <th className="number">Desconto Unit</th>}
            <th className="number">Total</th>
          </tr>
        </thead>
        <tbody>
          {lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines stand as they were sold
            <tr key={index}>
              <td>{line.product_name}</td>
              <td className="number">{formatNumber(line.quantity, 3)}</td>
              <td className="number">{formatMoney(line.price)}</td>
              {hasDiscounts && <td className="number">{formatMoney(line.unit_discount)}</td>}
              <td className="number">{formatMoney(line.total_item)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}
