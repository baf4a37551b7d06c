/** The employee record: one employment of one person at one company. */
import type { Day, PayFrequency } from "./payPeriod.ts";

/** A record's id: an object id in the database, its 24 hexadecimal characters on the wire. */
export type RecordId = string | { toHexString(): string };

/** A calendar date that is stored as an instant at UTC midnight and travels as text. */
export type StoredDate = Date | string;

export type EmployeeStatus = "active" | "inactive";

export interface DeletionRequest {
  status: "pending" | "approved" | "rejected";
  requestedBy?: string;
  requestedByEmail?: string;
  requestedAt?: StoredDate;
  reason?: string;
  confirmHmrcKnown?: boolean;
  decidedBy?: string | null;
  decidedAt?: StoredDate | null;
}

/** RES resignation, DISM dismissal, RED redundancy, RET retirement, DTH death, END end of contract, OTH other. */
export const REASON_CODES = ["RES", "DISM", "RED", "RET", "DTH", "END", "OTH"] as const;
export type LeavingReason = "" | (typeof REASON_CODES)[number];

export interface LeavingDetails {
  status?: boolean;
  dateOfLeaving?: StoredDate | null;
  reasonForLeaving?: LeavingReason;
  /** Unused: a payment after leaving is marked on the payment itself. */
  paymentAfterLeaving?: boolean;
}

export interface PayFrequencyChange {
  /** Null if the employee had no pay frequency before. */
  from: PayFrequency | null;
  to: PayFrequency;
  /** The first day at the new frequency; null when the employee had never been paid. */
  effectiveFrom: Day | null;
  firstPeriod?: { taxYearStart: number; number: number; start: Day; end: Day };
  gapDays: number;
  changedAt: StoredDate;
  changedBy?: string;
  reason?: string;
  acknowledged?: string[];
}

/** How a director's NICs are calculated: AN annual, AL alternative. Empty for anyone who isn't a director. */
export type DirectorMethod = "" | "AN" | "AL";

export interface DirectorRecord {
  /** On older records: whether the person is a director. */
  status?: boolean | null;
  code?: DirectorMethod;
  appointedOn?: StoredDate | null;
  ceasedOn?: StoredDate | null;
  taxWkOfApptOfDirector?: number | null;
}

export type StarterSource = "" | "existing" | "checklist" | "p45" | "none" | "pension" | "seconded";
export type PensionBasis = "p45" | "none" | "employedHere" | "oneOffLumpSum";
/** How long a worker seconded to the UK is expected to stay. */
export type SecondedStay = "183plus" | "lt183" | "inout";
/** The statement of HMRC's starter checklist, and what the first FPS declares of a starter. */
export type StarterDeclaration = "A" | "B" | "C";

export interface StarterRecord {
  source?: StarterSource;
  /** The statement that the employee chose. */
  declaration?: StarterDeclaration | "";
  /** The statement that the FPS declares; empty if it declares none. Older records have only this field. */
  letter?: StarterDeclaration | "";
  /** HMRC accepted an FPS that reported the start. */
  isSended?: boolean;
  pensionBasis?: PensionBasis;
  seconded?: { stay?: SecondedStay; eea?: boolean };
  /**
   * The clerk's answer for an existing employee: in this tax year (2026 for 26-27), the job paid nothing before the first
   * payday here.
   */
  noEarlierPayIn?: number;
}

/** The P45 from the previous employment. */
export interface PreviousEmployment {
  leavingDate?: StoredDate | null;
  taxCode?: string;
  week1Month1?: boolean;
  payToDate?: number | null;
  taxToDate?: number | null;
  studentLoanContinue?: boolean;
  usePreviousPay?: boolean;
  taxYearStart?: number | null;
}

export interface OpeningNicBlock {
  letter: string;
  grossEarnings: number;
  atLEL: number;
  lelToPT: number;
  ptToUEL: number;
  employeeNIC: number;
  employerNIC: number;
}

/** What the previous payroll software paid in this tax year. */
export interface OpeningYtd {
  taxYearStart: number;
  lastPayDate: StoredDate;
  taxablePay: number;
  tax: number;
  studentLoan: number;
  postgradLoan: number;
  pensionPaid: number;
  pensionNotPaid: number;
  benefits: number;
  smp: number;
  spp: number;
  sap: number;
  shpp: number;
  spbp: number;
  spbpNIRE: number;
  sncp: number;
  ssp: number;
  nic: OpeningNicBlock;
  nicEarlier?: OpeningNicBlock[];
}

/** How average weekly earnings were found; clients have a text for each. */
export type EarningsMethod =
  | "weekly"
  | "monthly"
  /** Paid weekly in one part of the relevant period and monthly in the other. */
  | "changed-pattern"
  | "new-starter-days"
  | "new-starter-weeks"
  | "new-starter-months"
  /** An estimate, because the pay history in this system doesn't go back far enough. */
  | "history-short"
  | "contractual"
  /** The user's own figure. */
  | "manual";

/** Average weekly earnings in pence, as the exact fraction `num` / `den`. */
export interface AverageWeeklyEarnings {
  num: number | null;
  den: number | null;
  /** Rounded to the nearest penny, for display only. */
  pounds: number | null;
  method: EarningsMethod | null;
  relevantStart: Day | null;
  relevantEnd: Day | null;
  earningsPence: number | null;
  divisor?: string;
  divisorKind?: "months" | "weeks" | "days" | null;
  divisorN?: number | null;
  computedAt?: StoredDate | null;
}

export interface LeaveEarnings extends AverageWeeklyEarnings {
  /** The relevant period ends on the last normal payday before this date. The date also identifies the child. */
  appropriateDate?: Day | null;
  lelWeeklyPence?: number | null;
  /** Whether the earnings reach the lower earnings limit; null if unknown. */
  eligible?: boolean | null;
  warnings?: string[];
}

export interface AbsenceEarnings extends AverageWeeklyEarnings {
  /** The first day of the series of linked absences. */
  criticalDate?: Day;
}

export type StatutoryLeaveType = "smp" | "sap" | "spp" | "shpp" | "spbp" | "sncp";

/** One statutory leave: maternity, adoption, paternity, shared parental, bereavement or neonatal care. */
export interface StatutoryLeaveRecord {
  status?: boolean;
  formStatus?: boolean;
  fpsStatus?: boolean;
  indicator?: "yes" | "no";
  startDate?: StoredDate | null;
  endDate?: StoredDate | null;
  finishDate?: StoredDate | null;
  totalWeeks?: number;
  weeklyAmount?: number;
  usedWeeks?: number;
  remainingWeeks?: number;
  /** The date that HMRC's rules count from; which one depends on the type. */
  relevantDate?: Day | null;
  birthDate?: Day | null;
  basis?: "birth" | "adoption" | "";
  sameAs?: "" | "smp" | "sap" | "spp";
  manualAwe?: number | null;
  /** The last leave day that earlier payroll software paid. */
  paidBefore?: Day | null;
  awePending?: boolean;
  awe?: LeaveEarnings | null;
  northernIreland?: boolean;
  miscarriage?: boolean;
  workplacePostcodeNI?: string;
}

/** "company": the salary continues and includes the sick pay. "deduct": sick days are deducted from the salary. */
export type SickPayMode = "company" | "deduct";

export interface SicknessAbsence {
  start: Day;
  end: Day | null;
  /** Weekdays, 0 for Sunday, in place of the employee's own. */
  pattern?: number[];
  payMode?: SickPayMode;
  ineligibleReason?: string | null;
  note?: string;
  awe?: AbsenceEarnings | null;
}

export interface SickPayRecord {
  qualifyingDays?: number[];
  absences?: SicknessAbsence[];
  status?: boolean;
  formStatus?: boolean;
  fpsStatus?: boolean;
  indicator?: "yes" | "no";
  startDate?: StoredDate | null;
  endDate?: StoredDate | null;
}

export interface PartnerDetails {
  nino?: string;
  title?: string;
  forename?: string;
  initials?: string;
  surname?: string;
}

export interface PensionLumpSum {
  _id?: RecordId;
  status?: boolean;
  isSended?: boolean;
  payrollId?: RecordId | null;
  reportDate?: StoredDate | null;
  createdAt?: StoredDate;
  schemeName?: string | null;
  type: "A" | "B" | "C";
  amount: number;
  pensionStatus?: "uncrystallised" | "crystallised" | "mixed";
  uncrystallisedAmount?: number | null;
  taxFreeAmount?: number;
}

export type FlexiblePaymentType =
  | "flexiblyAccessingPensionRights"
  | "pensionDeathBenefit"
  | "seriousIllHealthLumpSum"
  | "pensionCommencementExcessLumpSum"
  | "standAloneLumpSum"
  | "definedBenefitSurplus";

export interface FlexiblePensionPayment {
  _id?: RecordId;
  status?: boolean;
  isSended?: boolean;
  payrollId?: RecordId | null;
  reportDate?: StoredDate | null;
  createdAt?: StoredDate;
  type: FlexiblePaymentType;
  taxablePayment?: number;
  nontaxablePayment?: number;
}

export interface CompanyCar {
  _id?: RecordId;
  status?: boolean;
  carID?: string;
  carMake?: string;
  carFirstRegd?: StoredDate | null;
  carCO2?: number;
  carZeroEmissionsMileage?: number;
  carFuelType?: string;
  carPrice?: number;
  carPriceOfAccs?: number;
  carCapitalContribution?: number;
  carPrivateUseContribution?: number;
  carEngineSize?: number | null;
  carAvailFrom?: StoredDate | null;
  carAvailTo?: StoredDate | null;
  freeFuelProvided?: StoredDate | null;
  freeFuelWithdrawn?: StoredDate | null;
  /** Legacy fields: flags and hand-entered amounts of the earlier way of reporting cars. */
  willSended?: boolean;
  amendmentStatus?: boolean;
  carCashEquiv?: number;
  freeFuelCashEquiv?: number;
}

export interface CompanyVan {
  status?: boolean;
  vanID?: string;
  zeroEmission?: boolean;
  availFrom?: StoredDate | null;
  availTo?: StoredDate | null;
  privateUseContribution?: number;
  fuelProvided?: StoredDate | null;
  fuelWithdrawn?: StoredDate | null;
}

/** The payroll ID that HMRC holds for this employment, and the evidence for that. */
export interface PayrollIdAtHmrc {
  id: string;
  source: "fps" | "previous-software";
  payeRef: string;
  unknownOld?: boolean;
  firstMonthAck?: boolean;
  taxYearStart?: number | null;
  submittedAt?: StoredDate;
  batch?: RecordId;
  at: StoredDate;
}

/** A payroll ID inside a submission whose outcome isn't known. */
export interface PayrollIdSending {
  batch: RecordId;
  id: string;
  at: StoredDate;
}

export interface Employee {
  companyId: RecordId;
  status: EmployeeStatus;
  deletedAt?: StoredDate | null;
  deletedBy?: string | null;
  deletionRequest?: DeletionRequest;
  leavingDetails?: LeavingDetails;
  /** Held while a pay run is being created for the employee. */
  runLock?: { token: string; at: StoredDate } | null;
  role: "standard" | "accountingManager";
  /** A bcrypt hash. */
  password?: string;

  title?: string;
  firstName: string;
  middleName?: string;
  lastName: string;
  gender?: "male" | "female";
  dateOfBirth?: StoredDate | null;
  paymentToANonIndividual?: boolean;
  nicNumber?: string;
  ninoHmac?: string;
  passportNo?: string;
  passportSent?: boolean;
  email?: string;
  /** Any number, such as a landline. */
  phone?: string;
  /** WhatsApp messages go here, or else to `phone`. */
  mobilePhone?: string;
  jobTitle?: string;
  department?: string;

  fullAddress?: string;
  city?: string;
  postcode?: string;
  country?: string;
  addressAbroad?: boolean;
  foreignCountry?: string;
  workplacePostcode?: string;

  payrollType?: PayFrequency;
  payrollTypeHistory?: PayFrequencyChange[];
  /** Incremented by every change that affects the employee's pay, so that a stale plan can be detected. */
  payrollRev?: number;
  salaryType?: "fixed" | "hourly";
  /** Pounds a year. */
  fixedSalary?: number;
  hourlyPrice?: number;
  /** Normal hours of a pay period. */
  hoursTotal?: number;
  hoursBand?: string;
  dateStarted?: StoredDate | null;
  irregularPayment?: boolean;
  nmwContract?: boolean;
  apprenticeStart?: StoredDate | null;
  holidayBasis?: "standard" | "rolledUp";
  includeExtrasInHoliday?: boolean;
  holidayDays?: number;

  taxCode?: string;
  basisNonCumulative?: boolean;
  basisNonCumulativeSetAt?: StoredDate;
  taxRegime?: { country?: string; regime?: string };
  nicCategory?: string;
  niLiable?: boolean;
  niAggregationOff?: { reason?: string; setAt?: StoredDate; setBy?: string } | null;
  aggregatedEarnings?: boolean;
  studentLoan?: string;
  studentLoanPlan?: string;
  pgLoan?: boolean;
  offPayrollWorker?: boolean;
  director?: DirectorRecord;

  starterType?: StarterRecord;
  previousEmployment?: PreviousEmployment | null;
  openingYtd?: OpeningYtd | null;

  workplacePension?: "opt-in" | "opt-out" | "";
  /** Gross contribution rates in percent. */
  employeeRate?: number;
  employerRate?: number;
  pensionReliefMethod?: "" | "net_pay" | "relief_at_source";
  occupationalPension?: { status?: boolean; employerRate?: number };
  pensionPayee?: boolean;
  occPension?: { amount?: number; bereaved?: boolean } | null;
  trivialCommutationPayments?: PensionLumpSum[];
  flexiblePensionPayments?: FlexiblePensionPayment[];
  salarySacrifice?: { pension?: boolean };
  autoPensionPaid?: boolean;

  benefits?: { cars?: CompanyCar[] };
  companyVans?: CompanyVan[];

  statutoryMaternityPay?: StatutoryLeaveRecord;
  statutoryAdoptionPay?: StatutoryLeaveRecord;
  statutoryPaternityPay?: StatutoryLeaveRecord;
  sharedParentalPay?: StatutoryLeaveRecord;
  statutoryParentalBereavementPay?: StatutoryLeaveRecord;
  statutoryNeonatalCarePay?: StatutoryLeaveRecord;
  partnerDetails?: PartnerDetails;
  partnerDetailsSent?: boolean;
  statutorySickPay?: SickPayRecord;

  payrollId?: string;
  previousPayrollId?: { oldId?: string };
  payrollIdHmrc?: PayrollIdAtHmrc | null;
  payrollIdInFlight?: PayrollIdSending[];
  payrollIdMaybeSent?: PayrollIdSending[];

  /** Read only by the desktop's forms. */
  paidOvertime?: boolean;
  mayJoinPension?: boolean;
  overtimeRate?: string;
  weeksNotice?: number;
  sicknessDays?: number;
  retirementAge?: number;
  maxCarryOver?: number;
  employmentType?: string;
  pensionOption?: string;
  utrNumber?: string;

  createdAt: StoredDate;
  updatedAt: StoredDate;
}
