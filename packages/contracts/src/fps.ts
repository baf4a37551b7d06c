/**
 * A pay run's Full Payment Submission as stored on the run: the intermediate form between payrolls and XML. An
 * item that isn't reported has no key, and a flag is "yes" or absent.
 */
import type { FlexiblePaymentType, SecondedStay, StarterDeclaration } from "./employee.ts";
import type { FpsBenefits } from "./fpsBenefits.ts";
import type { DirectorNicMethod, NiTotals } from "./niFigures.ts";
import type { Day, PayFrequency } from "./payPeriod.ts";

/** Pounds. Stored as a string with two decimals ("3000.00"); readers also accept a number. */
export type FpsAmount = string | number;

type WithStoredAmounts<T> = T extends number
  ? FpsAmount
  : T extends object
    ? { [Key in keyof T]: WithStoredAmounts<T[Key]> }
    : T;

export interface FpsContact {
  name?: { title?: string; forename: string; surname: string };
  email?: { address: string; type: "work"; preferred: true };
  telephone?: { number: string; type: "work"; preferred: true };
}

export interface FpsAgent {
  /** HMRC's code of the agent. */
  agentId?: string;
  company?: string;
  address: { lines: string[]; postCode?: string };
  contact?: FpsContact;
}

/** At most one of the two tax references. */
export interface FpsEmployer {
  taxOfficeNumber: string;
  taxOfficeReference: string;
  accountsOfficeReference: string;
  COTAXRef?: string;
  SAUTR?: string;
}

/** A missing line is empty text. */
export interface FpsAddress {
  line1: string;
  line2: string;
  line3: string;
  line4: string;
  postCode?: string;
  foreignCountry?: string;
}

export interface FpsPartner {
  nino?: string;
  forename?: string;
  initials?: string;
  surname?: string;
}

export interface FpsStarter {
  startDate: Day;
  startDec?: StarterDeclaration;
  studentLoan?: "yes";
  postgradLoan?: "yes";
  seconded?: { stay: SecondedStay; eea: boolean };
  occPension?: { amount: FpsAmount; bereaved?: "yes" };
}

/** One NI category letter of the tax year. */
export type FpsNiBlock = { niLetter?: string } & { [Figure in keyof NiTotals]?: FpsAmount };

export interface FpsFiguresToDate {
  taxablePay?: FpsAmount;
  totalTax?: FpsAmount;
  studentLoansTD?: FpsAmount;
  postgradLoansTD?: FpsAmount;
  benefitsTaxedViaPayrollYTD?: FpsAmount;
  empeePenContribnsPaidYTD?: FpsAmount;
  empeePenContribnsNotPaidYTD?: FpsAmount;
}

export interface FpsPayment {
  payFreq: PayFrequency;
  paymentDate: Day;
  lateReason?: string;
  /** Either `weekNo` or `monthNo`; older runs may have both. */
  weekNo?: number;
  monthNo?: number;
  periodsCovered?: number;
  aggregatedEarnings?: "yes";
  pmtAfterLeaving?: "yes";
  /** The band of the normal weekly hours, A to E; on older runs the hours. */
  hoursWorked?: string | number;
  /** With the letter of its regime: "S1257L". */
  taxCode?: string;
  basisNonCumulative?: boolean;
  taxablePay?: FpsAmount;
  nonTaxOrNICPmt?: FpsAmount;
  dednsFromNetPay?: FpsAmount;
  payAfterStatDedns?: FpsAmount;
  benefitsTaxedViaPayroll?: FpsAmount;
  benefits?: WithStoredAmounts<FpsBenefits>;
  empeePenContribnsPaid?: FpsAmount;
  itemsSubjectToClass1NIC?: FpsAmount;
  empeePenContribnsNotPaid?: FpsAmount;
  /** An empty plan: no loan was operated. */
  studentLoanRecovered?: { planType: string; amount: FpsAmount };
  postgradLoanRecovered?: FpsAmount;
  /** Negative for a refund. */
  taxDeducted?: FpsAmount;
  onStrike?: "yes";
  smpYTD?: FpsAmount;
  sppYTD?: FpsAmount;
  sapYTD?: FpsAmount;
  shPPYTD?: FpsAmount;
  spbpYTD?: FpsAmount;
  /** Northern Ireland's bereavement pay, on its own from 2026-27. */
  spbpNIREYTD?: FpsAmount;
  spbpNIRE?: { miscarriage?: "yes" | "no"; workplacePostcode?: string };
  sncpYTD?: FpsAmount;
  trivialCommutationPayments?: { type: string; amount: FpsAmount; taxFreeAmount?: FpsAmount }[];
  flexibleDrawdown?: {
    type: FlexiblePaymentType;
    taxablePayment?: FpsAmount;
    nontaxablePayment?: FpsAmount;
  };
  paymentToANonIndividual?: "yes";
}

/** One payroll of the run. Somebody with two employments has two entries. */
export interface FpsEntry {
  /** Nine characters: a space stands for a suffix that isn't known. */
  nino?: string;
  title?: string;
  forename?: string;
  forename2?: string;
  initials?: string;
  surname: string;
  birthDate?: Day;
  gender?: "M" | "F";
  passportNumber?: string;
  partnerDetails?: FpsPartner;
  address: FpsAddress;

  paymentToANonIndividual?: "yes";
  offPayrollWorker?: "yes";
  /** The payment is an occupational pension. */
  occPenInd?: "yes";
  directorsNIC?: DirectorNicMethod;
  taxWkOfApptOfDirector?: number;
  starter?: FpsStarter;
  /** Only for the NI letters of Freeports and Investment Zones. */
  workplacePostcode?: string;
  payId?: string;
  /** Present if the payroll ID has changed. `oldPayrollId` is absent if the old ID is unknown. */
  payIdChgd?: { oldPayrollId?: string };
  irrEmp?: "yes";
  leavingDate?: Day;
  figuresToDate: FpsFiguresToDate;
  payment: FpsPayment;
  NIlettersAndValues: FpsNiBlock[];
}

export interface FpsFinalSubmission {
  becauseSchemeCeased?: "yes";
  dateSchemeCeased?: Day;
  forYear?: "yes";
}

export interface FpsJson {
  sender: "Employer" | "Agent";
  employerData: FpsEmployer;
  /** The company's director. */
  principal?: { contact: FpsContact };
  agent?: FpsAgent;
  /** The 5 April that ends the tax year of the payments. */
  paymentData: { periodEnd: Day };
  employeeData: FpsEntry[];
  finalSubmission?: FpsFinalSubmission;
}
