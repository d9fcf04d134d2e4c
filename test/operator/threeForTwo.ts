/** A promotion of one product, as the Portal sends it. */
export function threeForTwo(idproduct: string) {
  const inputs = { operator: 'each', value: '3', idproduct: [idproduct] }
  return {
    reference: 'leve-3',
    name: 'Leve 3, pague 2',
    conditions: [{ rule: 'product_quantity', way: 'specific_product', inputs }],
    results: [
      {
        rule: 'product_condition_discount',
        way: 'percent',
        inputs: { value: '100', quantity: '1' },
        description: '1 grátis',
      },
    ],
  }
}
