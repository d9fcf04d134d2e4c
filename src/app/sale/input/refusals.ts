/** What the prompt line says when a key may not act. */

export const FROM_SERVICE_ORDER =
  'Este item veio da OS e não pode ser alterado nem cancelado. Para desistir, cancele a venda inteira.'
export const SELLER_FROM_SERVICE_ORDER = 'O vendedor veio da OS e não pode ser alterado.'
/**
 * One text for discount and surcharge on the whole sale; on a combo's item each has its own.
 */
export const TOTALS_FROM_SERVICE_ORDER = 'Com uma OS carregada não é possível aplicar desconto ou acréscimo na venda.'
/**
 * For editing only: the two below name the refused step, discount or surcharge.
 */
export const PART_OF_COMBO = 'Este item faz parte de um combo e não pode ser editado individualmente.'
export const NO_COMBO_DISCOUNT = 'Este item faz parte de um combo e não pode receber desconto individual.'
export const NO_COMBO_SURCHARGE = 'Este item faz parte de um combo e não pode receber acréscimo individual.'
export const PRODUCT_NOT_FOUND = 'Produto não encontrado'
export const INVALID_QUANTITY = 'Quantidade inválida para o produto'
export const SELECT_A_LINE = 'Selecione um item da venda para editar'
/**
 * Asks for patience, not for another action: the cash movement becomes possible once the product
 * is in the sale.
 */
export const WAIT_FOR_PRODUCT = 'Aguarde o produto entrar na venda para movimentar o caixa'
