/*
 * Builds the rows of the demo's user table while the module loads. Permissions become columns
 * holding 1 or 0, taken from two maps derived from the same list, and a user's row spreads one of
 * them. Passwords and the badge code go into the rows as hex digests, so whatever compares a login
 * with them has to hash the typed text the same way.
 */
import { createHash } from 'node:crypto'
import { USER_PERMISSIONS, type UserPermission } from '../../../src/app/type/database'
import type { Row } from '../tables'

/** What an operator asks a supervisor for. */
const SUPERVISOR_ONLY: readonly UserPermission[] = [
  'can_accept_negative_covenant',
  'can_apply_discount_document',
  'can_apply_discount_item',
  'can_apply_surcharge_document',
  'can_cancel_finished_document',
  'can_cancel_item',
  'can_cancel_payment',
  'can_cancel_unfinished_document',
  'can_delete_cashier_movement',
  'can_delete_presale',
  'can_edit_product_on_sale',
  'can_open_terminal_reports',
  'can_open_terminal_settings',
  'can_release_alcoholic_without_customer_check',
  'can_release_card_brand_mismatch',
  'can_release_security_balance',
]

/**
 * The flags are the numbers 1 and 0, not booleans.
 */
const EVERYTHING = Object.fromEntries(USER_PERMISSIONS.map(permission => [permission, 1]))
/**
 * A permission is granted here unless SUPERVISOR_ONLY names it. One newly added to
 * USER_PERMISSIONS therefore reaches the operators at once, until it is listed above.
 */
const COUNTER_WORK = Object.fromEntries(
  USER_PERMISSIONS.map(permission => [permission, SUPERVISOR_ONLY.includes(permission) ? 0 : 1]),
)

/**
 * The rows call digest while this constant is initialised. That works because a function
 * declaration is hoisted; the two permission maps are constants and must stay above.
 */
export const DEMO_USERS: Row[] = [
  {
    reference: 'ana',
    name: 'Ana Souza',
    identificator: 'ana',
    email: 'ana@mercadomodelo.com.br',
    identification: '529.982.247-25',
    password: digest('md5', '1234'),
    usertype: 'operator',
    ...COUNTER_WORK,
  },
  {
    reference: 'caio',
    name: 'Caio Lima',
    identificator: 'caio',
    email: 'caio@mercadomodelo.com.br',
    identification: '111.444.777-35',
    password: digest('md5', '5555'),
    usertype: 'operator',
    max_discount_percent: 5,
    ...COUNTER_WORK,
  },
  {
    reference: 'sup',
    name: 'Sueli Prado',
    identificator: 'sup',
    email: 'sueli@mercadomodelo.com.br',
    identification: '123.456.789-09',
    password: digest('md5', '9999'),
    badgecode: digest('sha256', 'CRACHA-07'),
    usertype: 'supervisor',
    support_staff: 1,
    ...EVERYTHING,
  },
  {
    reference: 'marta',
    name: 'Marta Reis',
    identificator: 'marta',
    email: 'marta@mercadomodelo.com.br',
    identification: '390.533.447-05',
    password: digest('md5', '8888'),
    usertype: 'administrator',
    ...EVERYTHING,
  },
  {
    reference: 'beto',
    name: 'Beto Nunes',
    identificator: 'beto',
    email: 'beto@mercadomodelo.com.br',
    identification: '987.654.321-00',
    password: digest('md5', '7777'),
    usertype: 'operator',
    active: 0,
    can_login_terminal: 0,
    ...COUNTER_WORK,
  },
]

/**
 * Hex in lower case, without salt: 32 characters for md5, 64 for sha256.
 */
function digest(algorithm: 'md5' | 'sha256', text: string): string {
  return createHash(algorithm).update(text).digest('hex')
}
