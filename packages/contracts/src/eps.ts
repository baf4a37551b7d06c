/** An Employer Payment Summary: what it reports and what the rules say of it. */
import type { StatutoryLeaveType } from "./employee.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";

/** Statutory pay that an employer recovers; Northern Ireland's bereavement pay is a type of its own from 2026-27. */
export type StatutoryType = StatutoryLeaveType | "spbpNI";

/** Pounds by type of statutory pay; a type without an amount is left out. */
export type StatutoryAmounts = Partial<Record<StatutoryType, number>>;

export interface RecoverableStatutoryPay {
  recovered: StatutoryAmounts;
  /** NIC compensation: only small employers get it. */
  compensation: StatutoryAmounts;
  /** The types that are reported, also at 0. */
  included: StatutoryType[];
}

export type DeMinimisSector = "Agri" | "FisheriesAqua" | "RoadTrans" | "Indust" | "NA";

/** Amounts are pounds, year to date up to the end of the tax month. */
export interface EpsContent {
  taxMonth: number;
  noPayment?: { fromMonth: number; toMonth: number };
  inactivity?: { months: number };
  empAllce?: "yes" | "no";
  deMinimis?: Partial<Record<DeMinimisSector, true>>;
  recoverable?: RecoverableStatutoryPay;
  /** The employer's own text where it is no amount: it is refused and never rounded. */
  cisSuffered?: number | string;
  levy?: { levyDueYTD: number; annualAllowance: number };
  account?: { holder: string; accountNo: string; sortCode: string; buildingSocRef?: string };
  final?: { forYear: boolean; schemeCeased: boolean; dateCeased?: Day };
}

export interface EpsDates {
  from: Day;
  to: Day;
}

/** An error or warning: a code, and the values that its text names. */
export interface EpsFinding {
  code: string;
  /** When the month can be reported; null is an open end. */
  window?: { from: Day | null; to: Day | null };
  month?: number;
  months?: number[];
  due?: Day;
}

export interface EpsCheck {
  ok: boolean;
  errors: EpsFinding[];
  warnings: EpsFinding[];
  /** The days that the chosen months stand for. */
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

/** What the message is built from, kept as it was sent. An item that isn't reported has no key. */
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
