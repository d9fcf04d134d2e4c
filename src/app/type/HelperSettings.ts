/** The settings object of the terminal, section by section. */
export interface HelperSettings {
  general: { theme: string; saleModel: string }
}

export const DEFAULT_SETTINGS: HelperSettings = { general: { theme: 'light', saleModel: 'SALEMODEL_CATEGORIZED' } }
