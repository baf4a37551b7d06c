import type { Employee } from "@quorvex/contracts/employee";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import type { PAYSLIP_PERSON_FIELDS, PayslipCompany } from "@quorvex/contracts/payRunViews";
import type { PayslipLabel } from "./payslipLabels.ts";

export type PayslipPerson = {
  [Field in (typeof PAYSLIP_PERSON_FIELDS)[number]]?: Employee[Field] | null;
};

type Figures = Pick<
  Payroll,
  | "year"
  | "salaryType"
  | "salary"
  | "hourlyPrice"
  | "workingHours"
  | "grossSalary"
  | "additions"
  | "deductions"
  | "totalDeductions"
  | "netSalary"
  | "employerNIC"
  | "employerPension"
  | "niLetterBlocks"
  | "figuresToDate"
>;

/** A stored payroll. Older payrolls may lack any figure. */
export interface PayslipPayroll extends Partial<Figures> {
  payment?: Partial<PayrollPayment>;
  NIlettersAndValues?: Partial<Payroll["NIlettersAndValues"]>;
  /** Used if no employee is passed beside the payroll. */
  _employee?: PayslipPerson | null;
  employeeName?: string;
  /** Set if others in the list have the same name: "Ada Lee (P34)". */
  listedName?: string;
}

export interface PayslipSource {
  payroll: PayslipPayroll;
  employee?: PayslipPerson | null;
  company?: PayslipCompany | null;
}

export interface PayslipLine {
  label: PayslipLabel;
  /** Replaces the label: a name that the clerk typed. */
  ownLabel?: string;
  /** The type of a flexible pension payment. */
  flexType?: string;
  /** A second line, such as "37.5 h × £12.00". */
  detail?: string;
  /** The hours that the amount pays, if they are known. */
  hours?: number;
  /** Pounds. Undefined if the figure is missing, null if it doesn't apply. */
  amount: number | null | undefined;
}
