/**
 * An employee as the pay-run wizard receives it: the facts that `calculatePayment` needs. The server rebuilds
 * the same row when it checks a run, so both sides calculate from the same input.
 */
import type { CompanyCar, CompanyVan, Employee, RecordId } from "./employee.ts";
import type { EmployeeBenefit } from "./employeeBenefit.ts";
import type { LeaverInfo } from "./leaverInfo.ts";
import type { NinoElsewhere, NiPeers } from "./niAggregation.ts";
import type { Day, DayRange, TaxYearLabel } from "./payPeriod.ts";
import type { ReliefMethod } from "./pensionContribution.ts";
import type { RecentPayroll } from "./recentPayroll.ts";
import type { StatutoryRates } from "./statutoryPay.ts";
import type { TaxBands } from "./taxYearConfig.ts";

/** Omitted fields: secrets that never leave the server, and the benefits in their stored form. */
type LeftOut = "password" | "ninoHmac" | "runLock" | "benefits" | "companyVans";

/** A payment that HMRC rejected and that no other run has replaced. It isn't part of `recentPayrolls`. */
export interface RejectedPayment {
  paymentDate: Day;
  /** The days that it paid; null if unknown. */
  range: DayRange | null;
  /** An extra or an irregular payment, or a bonus by itself, is only replaced by a payment on the same payday. */
  needsSameDay?: true;
  /** HMRC has a later payment of somebody in the rejected run, which doesn't count that run. So it can't be sent any more. */
  isOvertaken?: true;
  /** Others in the rejected run have been paid again. So it can't be sent, but it can be made again for the rest. */
  isPartlyReplaced?: true;
  netSalary?: number;
}

/** For leavers, the row also has the facts needed for a payment after leaving. */
export interface PayrollCreateRow extends Omit<Employee, LeftOut>, Partial<LeaverInfo> {
  _id: RecordId;
  /** The tax week or the month of the latest payroll, whichever the employee is paid by; 0 for neither. */
  lastPeriod: number;
  /** Oldest first, from the start of last tax year. Those of rejected runs aren't among them. */
  recentPayrolls: RecentPayroll[];
  /**
   * The first day that `recentPayrolls` covers. Leave before this day is never paid, because it may have been
   * paid already.
   */
  historyFrom?: Day;
  /** For the wizard only, which doesn't pay past them; missing without any. */
  rejectedPayments?: RejectedPayment[];
  /** For the wizard only: the paydays of discarded runs with this person that wait to be made again; missing without any. */
  keptPaydays?: Day[];
  lastPayroll?: Pick<RecentPayroll, "paymentDate" | "period" | "figuresToDate">;
  /**
   * The tax years (2026 for 26-27) in which the job is known to have paid nothing before the first payday here. Missing
   * without any.
   */
  noEarlierPayIn?: readonly number[];

  /** Null where neither the employee nor the company has one: the payment is then refused. */
  pensionReliefEffective: ReliefMethod | null;
  /** Null where none can be decided: the payment is then refused. */
  hoursBandEffective: "A" | "B" | "C" | "D" | "E" | null;
  /** True if the employee has had a Freeport or Investment Zone NI letter in this tax year. */
  workplacePostcodeNeeded: boolean;

  companyCars: CompanyCar[];
  companyVans: CompanyVan[];
  /** Those that are taxed through the payroll, and vouchers that only bear Class 1 NICs. Newest first. */
  benefits: EmployeeBenefit[];
  /** Cover that has to be taxed through the payroll from April 2027. Missing without any. */
  unpayrolledMedical?: EmployeeBenefit[];
  /** The amount of each benefit that this tax year's payrolls have taxed, in pounds by benefit id. */
  benefitPayroll: { byId: Readonly<Record<string, number>>; lastPayDay: Day | null };

  /**
   * Never sent. Set to check a payment that a desktop of this revision has worked out: where the rules differ, its own apply.
   */
  rulesOf?: 66 | 67 | 69;

  /** The person's employments and pay at associated companies, with names and ids removed. */
  niLinked?: NiPeers;
  niElsewhere?: NinoElsewhere;

  statutoryRates: StatutoryRates;
  /** For arrears that belong to another tax year. */
  arrearsTaxBands: Readonly<Record<TaxYearLabel, TaxBands>>;
}
