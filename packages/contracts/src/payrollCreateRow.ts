/**
 * An employee as the pay-run wizard is given it, and the facts that the calculation of a payment takes. The server
 * builds the same row afresh when it checks a run, so that both sides start from the same.
 */
import type { CompanyCar, CompanyVan, Employee, RecordId } from "./employee.ts";
import type { EmployeeBenefit } from "./employeeBenefit.ts";
import type { LeaverInfo } from "./leaverInfo.ts";
import type { NinoElsewhere, NiPeers } from "./niAggregation.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";
import type { ReliefMethod } from "./pensionContribution.ts";
import type { RecentPayroll } from "./recentPayroll.ts";
import type { StatutoryRates } from "./statutoryPay.ts";
import type { TaxBands } from "./taxYearConfig.ts";

/** What never leaves the server, and the benefits in the record's own form. */
type LeftOut = "password" | "ninoHmac" | "runLock" | "benefits" | "companyVans";

/** Leavers also have what a payment after leaving depends on. */
export interface PayrollCreateRow extends Omit<Employee, LeftOut>, Partial<LeaverInfo> {
  _id: RecordId;
  /** The tax week or the month of the latest payroll, whichever the employee is paid by; 0 for neither. */
  lastPeriod: number;
  /** Oldest first, from the start of last tax year. */
  recentPayrolls: RecentPayroll[];
  /** The first day of that history. Leave before it can't be seen as paid, so that it is never paid again. */
  historyFrom?: Day;
  lastPayroll?: Pick<RecentPayroll, "paymentDate" | "period" | "figuresToDate">;

  /** Null where neither the employee nor the company has one: the payment is then refused. */
  pensionReliefEffective: ReliefMethod | null;
  /** Null where none can be decided: the payment is then refused. */
  hoursBandEffective: "A" | "B" | "C" | "D" | "E" | null;
  /** A letter of this tax year is that of a Freeport or Investment Zone. */
  workplacePostcodeNeeded: boolean;

  companyCars: CompanyCar[];
  companyVans: CompanyVan[];
  /** Those that the payroll takes something of, the newest first. */
  benefits: EmployeeBenefit[];
  /** What this tax year's payrolls have taken of each benefit, in pounds by its id. */
  benefitPayroll: { byId: Readonly<Record<string, number>>; lastPayDay: Day | null };

  /** The person's jobs and pay at associated companies, without a name and without an id. */
  niLinked?: NiPeers;
  niElsewhere?: NinoElsewhere;

  statutoryRates: StatutoryRates;
  /** For arrears that belong to another tax year. */
  arrearsTaxBands: Readonly<Record<TaxYearLabel, TaxBands>>;
}
