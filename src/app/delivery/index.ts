/** What the delivery marketplaces offer to the other subjects. */
export { Food99Integration, IFoodIntegration } from './marketplaceIntegration'
