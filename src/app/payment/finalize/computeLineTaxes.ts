/*
 * Works out the taxes contained in one line's total, without touching any state. The older taxes
 * are computed first, because their rounded amounts are taken off the total to form the base of
 * the newer ones. A situation code outside the taxed lists sets the base to 0, which makes the tax
 * 0 whatever the rate says.
 */
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type { TaxFields, TaxTotals } from '@/type/database'

/** Situations in which a tax is charged on the sale itself. */
const TAXED_ICMS = ['00', '10', '20', '70', '90', '101', '201', '900']
const TAXED_PIS_COFINS = ['01', '02']
const TAXED_IBS_CBS = ['000', '200', '510', '515', '550']

/**
 * A percentage becomes a fraction, so '1,65' gives 0.0165. A rate that is absent counts as 0.
 */
const rateOf = (value: unknown) => (parseNumber(value as string | number | null) ?? 0) / 100
const cents = (value: number) => roundDecimals(value, 2)

/**
 * Codes are compared as trimmed text, so leading zeros matter: the number 0 would not match '00'.
 */
const isTaxed = (situation: unknown, taxed: readonly string[]) => taxed.includes(String(situation ?? '').trim())

/** Rates arrive as numbers or as text with a comma. */
type TaxedLine = { [Field in keyof TaxFields]?: unknown } & { total_item: number }

/** The taxes inside the price of a line. The newer taxes on goods are not charged on the older ones. */
export function computeLineTaxes(line: TaxedLine): TaxTotals & { total_is_base: number; total_is: number } {
  const total = line.total_item
  // The csosn is consulted when icms_cst is empty; otherwise icms_cst decides alone.
  const hasIcms = isTaxed(line.icms_cst || line.csosn, TAXED_ICMS)
  const total_icms_base = hasIcms ? cents(total * (1 - rateOf(line.icms_reduction))) : 0
  const total_icms = cents(total_icms_base * rateOf(line.icms_aliquota))
  const total_pis_base = isTaxed(line.pis_cst, TAXED_PIS_COFINS) ? total : 0
  const total_pis = cents(total_pis_base * rateOf(line.pis_aliquota))
  const total_cofins_base = isTaxed(line.cofins_cst, TAXED_PIS_COFINS) ? total : 0
  const total_cofins = cents(total_cofins_base * rateOf(line.cofins_aliquota))

  const net = cents(total - total_icms - total_pis - total_cofins)
  const ibsBase = isTaxed(line.ibs_cst, TAXED_IBS_CBS) ? net : 0
  const cbsBase = isTaxed(line.cbs_cst, TAXED_IBS_CBS) ? net : 0
  // Here the reduction lowers the rate and leaves the base whole, unlike ICMS above: 10% reduced
  // by 60% is an effective 4%.
  const reduced = (rate: unknown, reduction: unknown) => rateOf(rate) * (1 - rateOf(reduction))
  // Any non-empty is_cst makes the net the base; no list of codes is consulted.
  const isBase = line.is_cst ? net : 0
  return {
    total_icms_base,
    total_icms,
    total_pis_base,
    total_pis,
    total_cofins_base,
    total_cofins,
    total_ibs_est_base: ibsBase,
    total_ibs_est: cents(ibsBase * reduced(line.ibs_est_aliquota, line.ibs_est_reduction)),
    total_ibs_mun_base: ibsBase,
    total_ibs_mun: cents(ibsBase * reduced(line.ibs_mun_aliquota, line.ibs_mun_reduction)),
    total_cbs_base: cbsBase,
    total_cbs: cents(cbsBase * reduced(line.cbs_aliquota, line.cbs_reduction)),
    total_is_base: isBase,
    total_is: cents(isBase * rateOf(line.is_aliquota)),
  }
}
