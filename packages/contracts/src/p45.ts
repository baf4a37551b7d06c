/** The figures of a leaver's P45 as they are stored, and printed by the document site. */
import type { StoredDate } from "./employee.ts";
import type { PeriodBasis } from "./payPeriod.ts";

/** Amounts are pounds; what isn't known is left out and its box stays blank. */
export interface P45Data {
  /** The name in the footer of a substitute form. */
  identifier: string;
  employerPayeRef: { office: string; reference: string };
  niNumber: string;
  /** In capitals. */
  title: string;
  surname: string;
  firstNames: string;
  leavingDate: StoredDate;
  studentLoanContinue: boolean;
  taxCode: string;
  weekMonth1: boolean;
  /** Box 7, the year with any employment before this one. Empty for a Week1/Month1 code. */
  lastEntries: {
    periodType?: PeriodBasis;
    periodNumber?: number;
    totalPayToDate?: number;
    totalTaxToDate?: number;
  };
  /** Box 8. */
  thisEmployment: { totalPay?: number; totalTax?: number };
  worksNumber: string;
  department: string;
  gender: "F" | "M";
  dateOfBirth: StoredDate;
  /** One empty line where there is none. */
  employeeAddressLines: string[];
  employeePostcode: string;
  employer: { name: string; addressLines: string[]; postcode: string };
  /** When the figures were compiled. */
  certificationDate: string;
}
