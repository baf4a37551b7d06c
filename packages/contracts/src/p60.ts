/** A P60, the certificate of one tax year: the stored figures, and the form that the document site prints. */
import type { StatutoryLeaveType } from "./employee.ts";
import type { Day } from "./payPeriod.ts";

export interface PayAndTax {
  pay: number;
  tax: number;
}

/** Amounts are pounds, 0 where nothing applies. */
export interface P60Figures {
  /** "2026-27". */
  taxYear: string;
  taxYearEnd: Day;
  employer: { name: string; addressLines: string[]; postcode: string; payeRef: string };
  employee: {
    surname: string;
    forenames: string;
    niNumber: string;
    payrollId: string;
    addressLines: string[];
    postcode: string;
  };
  /** The previous employment, if its figures were included in this year's tax. */
  previous: PayAndTax | null;
  thisEmployment: PayAndTax;
  total: PayAndTax;
  taxCode: string;
  weekMonth1: boolean;
  ni: { letter: string; atLEL: number; lelToPT: number; ptToUEL: number; employeeNic: number }[];
  studentLoan: number;
  postgradLoan: number;
  statutory: Record<StatutoryLeaveType, number>;
  /** A day, or empty. */
  lastPayDate: string;
}

/** The boxes of HMRC's single-sheet substitute P60. */
export interface P60Data {
  /** "5 April 2027". */
  taxYearTo: string;
  employerPayeRef: string;
  /** True for an electronic P60: one issued by link, e-mail or PDF. */
  isEP60: boolean;
  identifier: string;
  employee: { surname: string; forenames: string; niNumber: string; payrollNumber: string };
  toEmployee: { name: string; addressLines: string[]; postcode: string };
  pay: {
    previousPay: number;
    previousTax: number;
    thisPay: number;
    /** An absolute value. `taxRefundMarker` marks a refund. */
    thisTax: number;
    totalPay: number;
    totalTax: number;
    taxRefundMarker: boolean;
    finalTaxCode: string;
    weekMonth1: boolean;
  };
  nic: {
    letter: string;
    lel: number;
    lelToPt: number;
    ptToUel: number;
    employeeContributions: number;
  }[];
  statutory: {
    maternity: number;
    paternity: number;
    sharedParental: number;
    adoption: number;
    parentalBereavement: number;
    neonatalCare: number;
  };
  /** Whole pounds. */
  loans: { studentLoan: number; postgraduateLoan: number };
  employer: { name: string; addressLines: string[]; postcode: string };
}
