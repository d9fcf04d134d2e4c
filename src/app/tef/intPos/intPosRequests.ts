/** The fields of each request, between its identifier and its last line. */

import { startRecord } from '@/core/shell'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { toCents } from '@/sale/totals/splitCents'
import { getReversedType, getReversedValue, type ReversedPayment, type TefCharge } from '@/tef/TefClient'
import { type IntPosModel, mapIntPosAcquirer } from './intPosDialects'
import type { IntPosFields } from './intPosMessage'

/**
 * A field set to undefined may stand in `fields`, because writeIntPosMessage leaves it out.
 */
export type IntPosRequest = { command: 'CRT' | 'PIX' | 'CNC' | 'ADM'; fields: IntPosFields }

/**
 * A type without an entry, such as 'pix', is sent as '0' by the builders below.
 */
const CARD_TYPES: Record<string, string> = { 'credit-card': '1', 'debit-card': '2', voucher: '3' }

/**
 * Expects the acquirer as mapIntPosAcquirer returns it: for scope, 'SHIPAY' has become 'PIX
 * SHIPAY', which gives '51', while the unmapped name would give '50'. A credit card gives '10' for
 * one installment and '11' for three.
 */
function getScopeType(type: string, installments: number, acquirer: string): string {
  if (type === 'credit-card') return installments > 1 ? '11' : '10'
  if (type === 'pix') return acquirer === 'PIX SHIPAY' ? '51' : '50'
  return type === 'debit-card' || type === 'voucher' ? '20' : '0'
}

/** Adds who is asking, and puts the fields in the order of their numbers. */
function withApplication(fields: IntPosFields): IntPosFields {
  // The request's own fields come last and win over these. That is how a scope charge drops
  // 738-000: it sets the field to undefined, and the writer skips it.
  const all = {
    '706-000': '135',
    '716-000': 'OSKEVAL AUTOMACAO COMERCIAL EIRELI',
    '733-000': '210',
    '735-000': 'Quenvar PDV',
    '736-000': startRecord.version,
    '738-000': startRecord.tefRegistrationCode,
    ...fields,
  }
  // The keys share the fixed form NNN-NNN, so sorting them as text also sorts them by number.
  return Object.fromEntries(Object.entries(all).sort(([one], [other]) => one.localeCompare(other)))
}

export function buildChargeRequest(
  model: IntPosModel,
  { method, value, installments }: Omit<TefCharge, 'onApproved'>,
): IntPosRequest {
  const type = method.type ?? ''
  const acquirer = mapIntPosAcquirer(model, method.acquirer)
  const own =
    model === 'scope'
      ? { '011-000': getScopeType(type, installments, acquirer), '731-000': '0', '738-000': undefined }
      : { '731-000': CARD_TYPES[type] ?? '0', '737-000': '3', '749-000': type === 'pix' ? '8' : '1' }
  // The command follows the mapped acquirer and not the method's type: for elgin both 'ITAU' and
  // 'SHIPAY' become 'PIX', and any other name is sent as 'CRT'.
  return {
    command: model === 'elgin' && acquirer === 'PIX' ? 'PIX' : 'CRT',
    fields: withApplication({
      '003-000': toCents(value),
      '004-000': '0',
      '010-000': acquirer,
      '018-000': installments,
      '732-000': installments > 1 ? '3' : '1',
      ...own,
    }),
  }
}

export function buildReversalRequest(model: IntPosModel, payment: ReversedPayment): IntPosRequest {
  const type = getReversedType(payment)
  const acquirer = mapIntPosAcquirer(model, payment.acquirer || payment.card_acquirer)
  // A missing, zero or unreadable count becomes 1.
  const installments = Number(payment.installments) || 1
  // The stored date and time go back to the form of the reply they came from: '2026-12-27' is sent
  // as '27122026', and a time loses its colons.
  return {
    command: 'CNC',
    fields: withApplication({
      '003-000': toCents(getReversedValue(payment)),
      '004-000': '0',
      '010-000': acquirer,
      '012-000': payment.card_nsu ?? '',
      '013-000': payment.card_authorization_code ?? '',
      '018-000': installments,
      '022-000': (payment.card_receipt_date ?? '').split('-').reverse().join(''),
      '023-000': onlyNumbers(payment.card_receipt_time),
      '731-000': model === 'scope' ? getScopeType(type, installments, acquirer) : (CARD_TYPES[type] ?? '0'),
      '737-000': '3',
    }),
  }
}

export function buildMenuRequest(): IntPosRequest {
  return { command: 'ADM', fields: withApplication({ '730-000': '51' }) }
}
