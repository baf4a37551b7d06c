/** The Employer Payment Summary (EPS): its content and its validation results. */
import type { RecordId, StatutoryLeaveType, StoredDate } from "./employee.ts";
import type { HmrcExchange, SubmissionStatus } from "./payRun.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";
import type { MessageCheck } from "./rtiCheck.ts";

/** Statutory pay that an employer recovers; Northern Ireland's bereavement pay is a type of its own from 2026-27. */
export type StatutoryType = StatutoryLeaveType | "spbpNI";

/** Pounds by type of statutory pay; a type without an amount is left out. */
export type StatutoryAmounts = Partial<Record<StatutoryType, number>>;

export interface RecoverableStatutoryPay {
  recovered: StatutoryAmounts;
  /** NIC compensation: only small employers get it. */
  compensation: StatutoryAmounts;
  /** The types that the EPS reports, even when their amount is 0. */
  included: StatutoryType[];
}

export type DeMinimisSector = "Agri" | "FisheriesAqua" | "RoadTrans" | "Indust" | "NA";

/** The employer's choices. Everything else is worked out from the company's records. */
export interface EpsInput {
  taxYearStart: number;
  taxMonth: number;
  noPayment?: { fromMonth: number; toMonth: number };
  inactivity?: { months: number };
  empAllce?: "yes" | "no";
  deMinimis?: Partial<Record<DeMinimisSector, true>>;
  /** As typed. If absent, the last reported amount is carried forward. */
  cisSuffered?: number | string;
  /** HMRC should repay to the company's bank account. */
  includeAccount?: true;
  final?: { forYear: boolean; schemeCeased: boolean; dateCeased: string };
}

/** Amounts are pounds, year to date up to the end of the tax month. */
export interface EpsContent {
  taxMonth: number;
  noPayment?: { fromMonth: number; toMonth: number };
  inactivity?: { months: number };
  empAllce?: "yes" | "no";
  deMinimis?: Partial<Record<DeMinimisSector, true>>;
  recoverable?: RecoverableStatutoryPay;
  /** Stays a string if the input isn't a valid amount, so that it is refused rather than rounded. */
  cisSuffered?: number | string;
  levy?: { levyDueYTD: number; annualAllowance: number };
  account?: { holder: string; accountNo: string; sortCode: string; buildingSocRef?: string };
  final?: { forYear: boolean; schemeCeased: boolean; dateCeased?: Day };
}

export interface EpsDates {
  from: Day;
  to: Day;
}

/** An error or warning: a code, and the values for the placeholders in its text. */
export interface EpsFinding {
  code: string;
  /** Problems with the company's references bring their texts. */
  tr?: string;
  en?: string;
  /** When the month can be reported; null is an open end. */
  window?: { from: Day | null; to: Day | null };
  /** The month to report instead. */
  openMonth?: number;
  month?: number;
  months?: number[];
  due?: Day;
}

export interface EpsCheck {
  ok: boolean;
  errors: EpsFinding[];
  warnings: EpsFinding[];
  /** The date ranges of the chosen months. */
  resolved: { noPayment?: EpsDates; inactivity?: EpsDates };
}

/** The agent who submits for a client. */
export interface EpsAgent {
  agentId?: string;
  company?: string;
  address: { lines: string[]; postCode?: string; country: "GB" };
  contact: {
    name: { title?: string; forename: string; surname: string } | null;
    email: { address: string };
    telephone: { number: string };
  };
}

/** The data that the XML is built from, stored as it was sent. An item that isn't reported has no key. */
export interface EpsJson {
  taxYear: TaxYearLabel;
  sender: "Employer" | "Agent";
  agent?: EpsAgent;
  employerData: {
    taxOfficeNumber: string;
    taxOfficeReference: string;
    accountsOfficeReference: string;
    COTAXRef?: string;
  };
  noPayment?: EpsDates;
  inactivity?: EpsDates;
  empAllceInd?: "yes" | "no";
  deMinimis?: EpsContent["deMinimis"];
  recoverable?: {
    taxMonth: number;
    recovered: StatutoryAmounts;
    compensation: StatutoryAmounts;
    cisSuffered?: number;
  };
  levy?: { levyDueYTD: number; taxMonth: number; annualAllce: number };
  account?: EpsContent["account"];
  finalSubmission?: { becauseSchemeCeased?: true; dateSchemeCeased?: Day; forYear?: true };
}

/** Pounds of a tax year that count towards recovery and levy. */
export interface StatutoryTotals {
  paid: StatutoryAmounts;
  payBill: number;
}

/** What this tax year's accepted and in-flight EPSs have reported to HMRC. */
export interface EpsHistory {
  /** Taken from the latest EPS that mentions the Employment Allowance. */
  eaClaimed: boolean;
  /** Null when no amount was reported up to the month. */
  cisLast: number | null;
  finalEpsSent: boolean;
  ceasedEpsSent: boolean;
  statutoryTypes: StatutoryType[];
  levyReported: boolean;
}

/**
 * The figures of a whole PAYE scheme, up to the end of a tax month. They come from payrolls that HMRC has accepted;
 * months are tax months.
 */
export interface EpsFigures {
  /** The start year of the tax year. */
  y: number;
  paidYTD: StatutoryAmounts;
  /** For the Apprenticeship Levy. */
  payBillYTD: number;
  /** The employer declared small employers' relief. */
  ser: boolean;
  rates: { standard: number; ser: number; compensation: number };
  fromPayrolls: StatutoryTotals;
  /** Paid through earlier payroll software to staff who were not moved over. */
  broughtForward: StatutoryTotals;
  recoverable: RecoverableStatutoryPay;
  levy: EpsContent["levy"] | null;
  history: EpsHistory;
  payrollMonths: number[];
  payrollMonthsNextYear: number[];
  statutoryMonths: number[];
  /** The months with payrolls that HMRC has not accepted: those up to the EPS's month, and those of the whole year. */
  unsentPayrollMonths: number[];
  unsentPayrollMonthsYear: number[];
  /** The only employee paid above the secondary threshold is a director. */
  eaSingleDirector: boolean;
  finalFpsSent: boolean;
  ceasedFpsSent: boolean;
  /** Bereavement pay was paid in Northern Ireland. */
  spbpNorthernIreland: boolean;
  /** A small employer recovers pay of a leave that began in an earlier tax year. */
  serEarlierCase: boolean;
  /** Class 1 contributions of the tax year before; they decide whether an employer is a small one. */
  prevYearNics: number;
  /** True if the previous tax year is over and all of it was paid and accepted through this system. */
  prevYearComplete: boolean;
}

/** The result of an EPS's offline validation. If no XML could be built, it holds only the reason. */
export type EpsValidation =
  | MessageCheck
  | { validated: false; error: true; reason: "EPS_BUILD_FAILED"; detail: string };

/** `lastError` holds a code. */
export type EpsExchange = Omit<HmrcExchange, "abandonedUncertain" | "lastErrorCode">;

/** One Employer Payment Summary of a company. Several can report the same tax month. */
export interface EpsSubmission<Id = RecordId, Instant = StoredDate> {
  company: Id;
  /** The account that owned the company when the EPS was created. */
  agentId?: Id;
  createdBy?: Id;
  taxYearStart: number;
  taxYear: TaxYearLabel;
  taxMonth: number;
  input: EpsInput;
  content: EpsContent;
  figures: EpsFigures;
  resolved: EpsCheck["resolved"];
  warnings: EpsFinding[];
  epsJSON?: EpsJson | null;
  epsValidation?: EpsValidation;
  /** The first part of HMRC's response. The request is never stored, because it contains the Gateway password. */
  responseXML?: string | null;
  submissionStatus: SubmissionStatus;
  hmrc: EpsExchange;
  /** The London day on which it was last sent. Older ones only have `hmrc.submittedAt`. */
  sentOn?: Day;
  createdAt: Instant;
  updatedAt: Instant;
}
