/** A payroll: one employee's pay for one payment, with the tax year to date after it. */
import type { BikSummary } from "./benefitInKind.ts";
import type {
  FlexiblePaymentType,
  PensionLumpSum,
  RecordId,
  SecondedStay,
  StarterDeclaration,
  StoredDate,
} from "./employee.ts";
import type { EarningsPeriod } from "./earningsPeriod.ts";
import type { PaymentHoliday } from "./holiday.ts";
import type { HourLine } from "./hourLine.ts";
import type { StoredNiAggregation } from "./niAggregation.ts";
import type { NiLetterBlock, NiTotals, StoredDirectorYtd } from "./niFigures.ts";
import type { Day, DayRange, PayFrequency, PeriodIdentity } from "./payPeriod.ts";
import type { InPeriodFigures } from "./payment.ts";
import type { PensionRelief, ReliefMethod } from "./pensionContribution.ts";
import type { TaxYearConfig } from "./taxYearConfig.ts";
import type {
  DayPay,
  SettledSickDay,
  SickPayment,
  OverpaidLeave,
  StatutoryPaid,
} from "./statutoryPay.ts";

/** The processing state of a run or a payroll in this system. HMRC's state is the run's `submissionStatus`. */
export type WorkingStatus = "processing" | "completed" | "failed";

/** The pay beside basic pay, in the order of the payslip. Each is part of the gross pay. */
export const PAYROLL_ADDITIONS = [
  "overtimePay",
  "bonus",
  "commission",
  "holidayPay",
  "sickPay",
  "maternity",
] as const;

/** Pounds. */
export type PayrollAdditions = Partial<Record<(typeof PAYROLL_ADDITIONS)[number], number>>;

export interface PayrollDeductions {
  incomeTax?: number;
  /** The employee's National Insurance. */
  nino?: number;
  pension?: number;
  studentLoan?: number;
  pgLoan?: number;
  priorYearTax?: number;
}

export interface FiguresToDate {
  taxablePay?: number;
  totalTax?: number;
  studentLoansTD?: number;
  postgradLoansTD?: number;
  benefitsTaxedViaPayrollYTD?: number;
  empeePenContribnsPaidYTD?: number;
  empeePenContribnsNotPaidYTD?: number;
  smpYTD?: number;
  sppYTD?: number;
  sapYTD?: number;
  shPPYTD?: number;
  spbpYTD?: number;
  sncpYTD?: number;
  sspYTD?: number;
  spbpNIREYTD?: number;
}

/** The employee's NI of the payment, in all letters together, under the letter of the payment. */
export interface NiLettersAndValues extends NiTotals {
  niLetter: string;
  grossNicsInPd?: number;
  grossNicsYTD?: number;
}

export interface AdjustmentLine {
  label: string;
  amount: number;
}

/** Payments and deductions outside tax. */
export interface PaymentAdjustments {
  nonTaxOrNIC: AdjustmentLine[];
  fromNetPay: AdjustmentLine[];
  payrollGiving: number;
}

/** One payrolled benefit record's share of the payment, in pounds. */
export interface BenefitLine {
  id: string;
  category: string;
  annual: number;
  done: number;
  period: number;
  cash: boolean;
}

/** One voucher's share that bears Class 1 NIC only. */
export interface Class1Line {
  id: string;
  category: string;
  period: number;
}

export interface PaidLumpSum {
  type: PensionLumpSum["type"];
  amount: number;
  taxFreeAmount: number;
}

export interface PaidFlexiblePayment {
  type: FlexiblePaymentType;
  taxablePayment: number;
  nontaxablePayment: number;
}

/** The values from the employee's record that the calculation used. */
export interface RecordInputs {
  taxCode?: string;
  basisNonCumulative?: boolean;
  nicCategory?: string;
  niLiable?: boolean;
  director?: string;
}

/** What the employee's record said of pay and deductions. Payrolls of earlier releases don't have it. */
export interface PayTerms {
  /** Pounds a year. Only of somebody with a salary. */
  salary?: number;
  /** Pounds, and hours a pay period. Only of somebody who is paid by the hour; 0 if the record has none. */
  hourlyRate?: number;
  usualHours?: number;
  /** Percentages, and how tax relief is given. Only of members of the workplace pension. */
  employeeRate?: number;
  employerRate?: number;
  pensionRelief?: ReliefMethod;
  /** For example "plan 02, postgraduate". Missing without a loan. */
  loans?: string;
  /** The payment is a pension, on which no NICs are due. */
  isPension?: true;
  /**
   * The days of statutory leave in the time that the basic pay is for, such as "smp 2026-11-23 2026-11-30". Payrolls of earlier
   * releases don't tell.
   */
  leaves?: string;
}

type PartOf<T> = { [Key in keyof T]?: T[Key] extends object ? PartOf<T[Key]> : T[Key] };

/** The part of the tax year's figures that a payment was worked out with. */
export type YearFigures = PartOf<
  Pick<TaxYearConfig, "nic" | "taxBands" | "studentLoan" | "statutory">
>;

/**
 * The basic pay that differs from the record's usual pay at the time of the payment: typed by the clerk, or taken from
 * imported hours. Pounds and hours for all periods of the payment; an empty box is 0. Empty if all of it is the record's.
 * Where the hours were reduced for absences, these are the hours before that.
 *
 * Beside it stands the record's own pay of that day. Payrolls of earlier releases don't have it.
 */
export interface TypedPay {
  salary?: number;
  workingHours?: number;
  hourlyPrice?: number;
  /** For one whole pay period, also beside a leave. Only of a record with a salary. */
  usualSalary?: number;
  /** Only of a record that is paid by the hour. 0 if it had no rate. */
  usualRate?: number;
}

/** Hours of sick days that were paid beside the sick pay, and that no payment has taken off yet. */
export interface SickHoursLeft {
  hours: number;
  /** The sick days since the first of which not all hours have come off. */
  days: Day[];
}

/** How many hours a payment has paid for some days: for those of its payday, or for earlier ones that still had hours owed. */
export interface PaidHours extends DayRange {
  /** Less than 0 was taken off, because an earlier payment had too many. */
  hours: number;
  /** What the employer had entered on the phone for these days, if somebody has answered that nothing else is due for them. */
  entered?: number;
  /** True for late hours that somebody typed in one sum with the payment's own, so that the program has told them apart. */
  isTyped?: true;
}

/** Hours that the employer entered on the phone at some time. */
export interface SettledHours {
  /** The first day of the period in which the hours were worked. */
  periodStart: Day;
  enteredAt: StoredDate;
  /** As the employer entered them. Payrolls of earlier releases don't say. */
  hours?: number;
}

/** What a button beside an advice has added to a payment. Less than 0 was taken off. */
export interface AdvisedPay {
  salary?: number;
  workingHours?: number;
}

/** An advice of the wizard that its clerk has settled. No pay was added if nothing had to be changed. */
export interface SettledAdvice extends AdvisedPay {
  /** The advice and its reason. If the reason changes, it is another advice. */
  about: string;
  /** Nobody has pressed a button. The typed hours are those of several periods. */
  isTyped?: true;
}

/**
 * What happened, written down with the payment so that nothing has to be worked out later. Payrolls of earlier releases
 * have none of these fields, and neither do runs that pay nothing.
 */
export interface PaymentFacts {
  /** Empty without sickness, and in extra payments and payments after leaving: they settle no sick day. */
  sickDays?: SettledSickDay[];
  /** The payment was for the time before its period, so it left the period's sick days to the next one. */
  sickDaysWait?: true;
  /** Missing where no salary was paid for the days, as with hourly pay. */
  dayPay?: DayPay;
  /** The weekdays on which the employee worked, 0 for Sunday. Missing if the record didn't tell them yet. */
  weekdays?: number[];
  typedPay?: TypedPay;
  /**
   * The hours before those of holidays and sick days were taken off. Missing if none were, and in payrolls of earlier
   * releases: their `typedPay` has the reduced hours.
   */
  hoursBeforeReduce?: number;
  /** What is open after this payment. Missing if it had no sick days and left none, and in payrolls of earlier releases. */
  sickHoursLeft?: SickHoursLeft;
  /** The payrolls that this one pays again: those of a discarded run that it is made from, and rejected ones. */
  replaces?: RecordId[];
  /** The net pay before the run was made again, on its payday or later: people can have that money. */
  netBefore?: number;
  /** The day on which it was made again. Only with `netBefore`, and missing in payrolls of earlier releases. */
  madeAgainOn?: Day;
  /**
   * Those of the payday come first. Empty for a salary without late hours, and as long as nobody has said for which days hours are
   * paid, as before the employer uses the phone. Missing in payrolls of earlier releases, and where an older desktop's payment doesn't
   * tell the days.
   */
  paidHours?: PaidHours[];
  /** In place of `paidHours`, what payrolls of earlier releases have settled. A later entry is still to be paid. */
  settledHours?: SettledHours[];
  /** Read if the run is made again, and where `paidHours` is missing. */
  advice?: SettledAdvice[];
  /** Hours from the phone that came after the run was made, and that the clerk didn't want in it. */
  withoutHours?: SettledHours[];
}

/** Everything about the payment itself; the FPS reports these copies, never the record's later values. */
export interface PayrollPayment extends PaymentFacts {
  paymentDate: Day;
  contractualPayDate?: Day;
  payFreq: PayFrequency;
  period?: PeriodIdentity;
  weekNo?: number;
  monthNo?: number;
  periodsCovered?: number;
  coveredRange?: DayRange;
  earningsPeriod?: EarningsPeriod;
  irrEmp?: boolean;
  /** An extra or correcting payment inside a period that was paid already. */
  supplementary?: boolean;
  samePeriodBasis?: { payrollIds: RecordId[] };
  /** Reports a leaving without a payment. */
  leaverOnly?: boolean;
  pmtAfterLeaving?: boolean;
  /** The kind of payment after leaving. It decides the NIC earnings period. */
  palType?: "regular" | "irregular";
  lateReason?: string;
  onStrike?: boolean;
  unpaidAbsence?: boolean;

  taxablePay?: number;
  taxDeducted?: number;
  taxCode?: string;
  basisNonCumulative?: boolean;
  niLiable?: boolean;
  recordInputs?: RecordInputs;
  payTerms?: PayTerms;
  yearFigures?: YearFigures;
  directorYtd?: StoredDirectorYtd;
  niAggregation?: StoredNiAggregation;
  aggregatedEarnings?: boolean | "yes";
  paymentToANonIndividual?: boolean;
  inPeriod?: InPeriodFigures;
  studentLoanRecovered?: { planType: string; amount: number };
  postgradLoanRecovered?: number;
  previousPayUsed?: { pay: number; tax: number };
  /** The payroll whose year-to-date figures this one continues. */
  priorPayrollId?: string | null;

  smpPeriod?: number;
  sapPeriod?: number;
  sppPeriod?: number;
  shPPPeriod?: number;
  spbpPeriod?: number;
  sncpPeriod?: number;
  sspPeriod?: number;
  smpYTD?: number;
  sapYTD?: number;
  sppYTD?: number;
  shPPYTD?: number;
  spbpYTD?: number;
  sncpYTD?: number;
  spbpNIREYTD?: number;
  spbpNIRE?: { miscarriage?: "yes" | "no"; workplacePostcode?: string };
  statutoryPaid?: StatutoryPaid;
  overpaidLeave?: OverpaidLeave[];
  sickPay?: SickPayment | null;

  hoursWorked?: string | number;
  hourLines?: HourLine[];
  hoursByDate?: { date: Day; centi: number }[];
  /** `isSpread` unless somebody typed them. Payrolls of earlier releases don't tell. */
  hoursByWeek?: { start: Day; end: Day; centi: number; isSpread?: true }[];
  /** The days in which imported hours were worked, if that wasn't the pay period. */
  hoursPeriod?: DayRange;
  /** The import that `hourLines` came from. Payrolls of earlier releases don't tell. */
  timesheetImportId?: string;
  /** The hours behind typed overtime pay, for the payslip only. */
  overtimeHours?: number;
  holiday?: PaymentHoliday | null;

  benefits?: { cars?: unknown[] };
  benefitLines?: BenefitLine[];
  class1Lines?: Class1Line[];
  /** Only in the years in which cars, vans and medical cover must go through the payroll. */
  bik?: BikSummary | null;
  benefitsTaxedViaPayroll?: number;
  empeePenContribnsPaid?: number;
  empeePenContribnsNotPaid?: number;
  pensionRelief?: PensionRelief;
  occPenInd?: boolean;
  /** A pension payee's lump sums and flexible payment; older payrolls may hold a single lump sum. */
  trivialCommutationPayments?: PaidLumpSum[] | PaidLumpSum;
  flexibleDrawdown?: PaidFlexiblePayment;
  adjustments?: PaymentAdjustments;
  itemsSubjectToClass1NIC?: number;
  nonTaxOrNICPmt?: number;
  dednsFromNetPay?: number;
  payAfterStatDedns?: number;

  payIdSent?: string;
  payIdOldSent?: string | null;
  payIdForYear?: string;
  passportReported?: boolean;
  passportReportedKey?: string;
  partnerReported?: boolean;
  partnerReportedKey?: string;
  starterReported?: unknown;
  closedYearArrears?: { amount: number; correctionBatchId?: string; [figure: string]: unknown };
  ytdCorrection?: { reason: string; sourcePayrollId?: string; amount?: number; tax?: number };
}

/** The starter details that the FPS of the first payment reports; without a start date it reports none. */
export interface PayrollStarter {
  startDate?: Day;
  startDec?: StarterDeclaration;
  studentLoan?: "yes";
  postgradLoan?: "yes";
  seconded?: { stay: SecondedStay; eea: boolean };
  occPension?: { amount: number; bereaved?: boolean };
}

export interface PayrollLeaving {
  dateOfLeaving?: Day;
  leavingDateDeferred?: boolean;
  reasonForLeaving?: string;
}

/** What must be restored if the payroll is removed. */
export interface PayrollUndo {
  /** The employee's fields as they were; null for one that didn't exist. */
  employee?: Record<string, unknown>;
  /** The one-off benefits that this payroll taxed. */
  oneTimeBenefitIds?: RecordId[];
  /** Lump sums and flexible payments that it took over from a payroll that HMRC had rejected. */
  pensionLinks?: { id: RecordId; payrollId: RecordId }[];
  at?: StoredDate;
}

export interface Payroll {
  employee: RecordId;
  company: RecordId;
  /** The record id of the run. */
  batchId?: RecordId;
  /** The key of the run. */
  multiPayrollId?: string;
  isMultiPayroll?: boolean;
  createdBy?: RecordId;
  status: WorkingStatus;
  notes?: string;

  year: number;
  month: number;
  week?: number;
  payment: PayrollPayment;

  salaryType?: "fixed" | "hourly";
  salary?: number;
  hourlyPrice?: number;
  workingHours?: number;
  grossSalary: number;
  additions?: PayrollAdditions;
  deductions?: PayrollDeductions;
  totalAdditions?: number;
  totalDeductions?: number;
  netSalary?: number;
  employerNIC?: number;
  employerPension?: number;
  totalEmployerCost?: number;
  offPayrollWorker?: boolean;
  workplacePostcode?: string;

  figuresToDate?: FiguresToDate;
  NIlettersAndValues?: NiLettersAndValues;
  niLetterBlocks?: NiLetterBlock[];

  starter?: PayrollStarter;
  leavingDetails?: PayrollLeaving;
  /** True marks a payroll as accepted by HMRC, whatever its run says. */
  hmrc?: { submitted?: boolean };
  payslipHtml?: string | null;
  publishHold?: { by: RecordId; at: StoredDate };
  publishedAt?: StoredDate;
  undo?: PayrollUndo;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}
