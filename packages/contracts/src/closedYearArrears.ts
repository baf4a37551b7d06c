/** Arrears of pay for a closed tax year, as stored on a payroll and reported by its correction FPS. */
import type { Day, TaxYearLabel } from "./payPeriod.ts";

export interface ClosedYearArrears {
  amount: number;
  /** The tax on the arrears, at the closed year's rates. */
  tax: number;
  taxYearStart: number;
  label: TaxYearLabel;
  /** The last payroll of the closed year. The tax uses its tax code and year-to-date figures. */
  basisPayrollId: string;
  basisPaymentDate: Day;
  code: string;
  basisNonCumulative: boolean;
  /** The closed year's taxable pay and tax to date with the arrears. */
  newPayToDate: number;
  newTaxToDate: number;
}
