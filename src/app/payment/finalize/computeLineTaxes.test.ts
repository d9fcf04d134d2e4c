/*
 * Feeds single sale lines to the tax computation and compares the totals named in each case;
 * totals that a case leaves out are not checked.
 */
import { expect, test } from 'vitest'
import { computeLineTaxes } from './computeLineTaxes'

/**
 * In the first case 100 − 18 − 1.65 − 7.6 leaves 72.75 as the newer base, and 0.9% of it rounds to
 * 0.65. In the second, 50 less 40% gives a base of 30 and a tax of 3; the net of 47 at 10% reduced
 * by 60% gives 1.88.
 */
const CASES = [
  {
    name: 'the newer taxes are not charged on the older ones',
    line: {
      total_item: 100,
      icms_cst: '00',
      icms_aliquota: 18,
      pis_cst: '01',
      pis_aliquota: '1,65',
      cofins_cst: '01',
      cofins_aliquota: 7.6,
      cbs_cst: '000',
      cbs_aliquota: 0.9,
    },
    taxes: { total_icms: 18, total_pis: 1.65, total_cofins: 7.6, total_cbs_base: 72.75, total_cbs: 0.65 },
  },
  {
    name: 'a reduction lowers the base of one tax and the rate of the other',
    line: {
      total_item: 50,
      icms_cst: '20',
      icms_aliquota: 10,
      icms_reduction: 40,
      ibs_cst: '200',
      ibs_est_aliquota: 10,
      ibs_est_reduction: 60,
    },
    taxes: { total_icms_base: 30, total_icms: 3, total_ibs_est_base: 47, total_ibs_est: 1.88 },
  },
  {
    name: 'an exempt line carries no tax, whatever its rates say',
    line: { total_item: 10, csosn: '102', icms_aliquota: 18, pis_cst: '07', pis_aliquota: 1.65, ibs_cst: '410' },
    taxes: { total_icms_base: 0, total_icms: 0, total_pis: 0, total_ibs_est: 0 },
  },
]
for (const { name, line, taxes } of CASES) {
  test(name, () => expect(computeLineTaxes(line)).toMatchObject(taxes))
}
