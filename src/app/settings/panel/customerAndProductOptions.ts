/** The second half of the general panel. */

import { all, atCounter, either, isOn, not, onAndroid, sells } from '@/settings/field/conditions'
import { check, when } from '@/settings/field/fields'
import * as is from '@/type/sale'

/**
 * These conditions are built once and shared by the fields below. Combining them with not, either
 * or all gives another condition, so the sale model is looked at only when a condition is called
 * with a context, not when this module loads.
 */
const isCollector = sells(is.SALEMODEL_PRESALECOLLECTOR)
const isPriceChecker = sells(is.SALEMODEL_PRICECHECKER)
const isSelfCheckout = sells(is.SALEMODEL_SELFCHECKOUT)
const isTraditional = sells(is.SALEMODEL_TRADITIONAL)
/**
 * Leaves out the collector and the price checker. A field under this condition is gone for both,
 * even if its own condition would hold.
 */
const closesSales = not(either(isCollector, isPriceChecker))
/**
 * Naming several models means that one of them is enough. The collector counts here although
 * closesSales fails for it, so neither condition can replace the other.
 */
const showsCategories = sells(is.SALEMODEL_CATEGORIZED, is.SALEMODEL_PRESALECOLLECTOR)

/**
 * closesSales covers the whole list, so a box with its own isShown needs both: the question at the
 * start of a sale wants closesSales and atCounter. The keys name the stored values and must match
 * them letter by letter, as in autoAskCustumerCpfCnpj; a key spelled otherwise would read and
 * write another setting.
 */
export const CUSTOMER_OPTIONS = when(closesSales, [
  check('general.autoAskCustumerCpfCnpj', 'Pedir CPF do cliente no final da venda.'),
  check(
    'general.askCustomerCpfCnpjOnStartSale',
    'Pedir CPF do cliente no início da venda (ao passar o primeiro produto, no lugar do final da venda).',
    { isShown: atCounter },
  ),
  check('general.forceCustomerCpfCnpjOnSale', 'Obrigar CPF do cliente no final da venda.'),
  check('general.forceCustomerCpfCnpjWhenAlcoolic', 'Obrigar CPF do cliente quando contém produto alcoólico.'),
  check('general.copyCustomerCpfCnpjToSaleOnPayment', 'Copiar CPF do cliente do pagamento para a venda.'),
  check('general.askCustomerNameOnStartSale', 'Perguntar nome do cliente ao passar primeiro produto.', {
    isShown: atCounter,
  }),
  check('general.allowAnyTimeCustomerSearch', 'Permitir consultar cliente a qualquer momento.', { isShown: atCounter }),
])

/**
 * No condition covers this list as a whole, so a box without isShown, such as the EAN preference
 * or the two badge boxes, stands there for every model. Similar boxes can differ in their models.
 * The collector may add up repeated products, but gets no box for moving them to the end, because
 * that one also needs closesSales. The price checker gets the box for photos but not the one for
 * prices: showsCategories and the catalog model fail in both, and only the photo's condition goes
 * on to name isPriceChecker.
 */
export const PRODUCT_OPTIONS = [
  check('general.showOnlyCatalogProducts', 'Exibir apenas os produtos disponíveis no cardápio.', {
    isShown: either(isCollector, isSelfCheckout),
  }),
  check('general.activeCameraBarcode', 'Ativar câmera para leitura de produtos.', { isShown: onAndroid }),
  check('general.showProductsCategorized', 'Permitir incluir produto pelo painel categorizado.', {
    isShown: isSelfCheckout,
  }),
  check(
    'general.showPlaceProductAsideMessage',
    'Pedir para colocar o produto ao lado após registrá-lo (quando a balança de segurança estiver desligada).',
    { isShown: isSelfCheckout },
  ),
  check('general.preferEanOverPlu', 'Dar preferência ao EAN em vez do PLU ao informar o código.'),
  check('general.enableBalanceProductOnSelfCheckout', 'Permitir produto de balança no autoatendimento.'),
  check('general.selectProductBySequential', 'Informar sequencial do produto para cancelar.', {
    isShown: isTraditional,
  }),
  check('general.accumulateProductQuantity', 'Somar quantidade de produtos repetidos.', {
    isShown: not(isPriceChecker),
  }),
  check(
    'general.moveAccumulatedProductToEnd',
    'Mover para o final da lista o produto repetido (ao somar a quantidade).',
    { isShown: all(closesSales, isOn('general.accumulateProductQuantity')) },
  ),
  check('general.showComboParentOnSale', 'Exibir o produto do combo (em vez dos itens individuais) na tela de venda.', {
    isShown: atCounter,
  }),
  check('general.alwaysAskQuantity', 'Sempre pedir a quantidade dos produtos.', {
    isShown: either(atCounter, isCollector),
  }),
  check('general.showIncraseDecraseButtons', 'Exibir botões para aumentar/diminuir quantidade dos produtos.', {
    isShown: not(sells(is.SALEMODEL_TRADITIONAL, is.SALEMODEL_CATALOG, is.SALEMODEL_PRICECHECKER)),
  }),
  check('general.enableDocumentNote', 'Habilitar observação na venda.', { isShown: atCounter }),
  check('general.askForProductNote', 'Informar observação ao incluir um novo produto.', {
    isShown: either(atCounter, isCollector),
  }),
  check('general.enableLocateLastSale', 'Habilitar função de localizar última venda.', { isShown: atCounter }),
  check('general.enableRecoverCancelledSale', 'Habilitar função de recuperar a última venda cancelada.', {
    isShown: atCounter,
  }),
  check('general.showCategoryIcon', 'Exibir ícones nos botões de categorias.', { isShown: showsCategories }),
  check('general.showProductPrice', 'Exibir preço dos produtos.', {
    isShown: either(showsCategories, sells(is.SALEMODEL_CATALOG)),
  }),
  check('general.showProductPhoto', 'Exibir foto dos produtos.', {
    isShown: either(showsCategories, sells(is.SALEMODEL_CATALOG), isSelfCheckout, isPriceChecker),
  }),
  check('general.enableProductSurcharge', 'Permitir aplicar acréscimo nos produtos.', { isShown: atCounter }),
  check('general.allowInsertProductOnPriceConsult', 'Permitir confirmar produto na consulta de preço.', {
    isShown: isTraditional,
  }),
  check(
    'general.disableAutoProductNameSearch',
    'Desativar busca automática de produto por nome ao digitar (libera teclas para uso como atalho).',
    { isShown: isTraditional },
  ),
  check('general.requireBadgeScanOnLogin', 'Exigir crachá no login'),
  check('general.requireBadgeScanOnPermission', 'Exigir crachá na liberação do supervisor'),
]
