/** The longest answers, typed on the prompt line or into the value entry. */
export const CLUB_IDENTIFIER_LENGTH = 200
export const SERVICE_ORDER_CODE_LENGTH = 9
