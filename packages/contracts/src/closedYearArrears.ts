/** Arrears of pay for the tax year that has closed, as a payroll keeps them and its correction reports them. */
import type { Day, TaxYearLabel } from "./payPeriod.ts";

export interface ClosedYearArrears {
  amount: number;
  /** The closed year's tax on them. */
  tax: number;
  taxYearStart: number;
  label: TaxYearLabel;
  /** The last payroll of the closed year, whose code and year-to-date figures the tax goes on from. */
  basisPayrollId: string;
  basisPaymentDate: Day;
  code: string;
  basisNonCumulative: boolean;
  /** The closed year's taxable pay and tax to date with the arrears. */
  newPayToDate: number;
  newTaxToDate: number;
}
