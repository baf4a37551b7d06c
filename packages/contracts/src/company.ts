/**
 * A client company: one PAYE scheme that an account runs payroll for. The type parameters exist because the
 * server holds object ids and dates where clients get strings.
 */
import type { RecordId, StoredDate } from "./employee.ts";
import type { CeaseReason } from "./finalSubmission.ts";
import type { Day, PayFrequency } from "./payPeriod.ts";
import type { StoredNumbering } from "./payrollIds.ts";

export type CompanyType =
  | "private_limited"
  | "social_enterprise"
  | "solo_trader"
  | "partnership"
  | "freelancer";

/** Who signs the company's submissions: an agent for a client, or the employer itself. */
export type RegistryType = "agent" | "employer";

/** Deactivated: inactive with `disabledAt`. Removed: inactive with `deletedAt` alone. */
export type CompanyStatus = "active" | "inactive";

export type HmrcFrequency = "monthly" | "quarterly";

/** What the company forms may change. */
export interface CompanyDetails<Instant = StoredDate> {
  companyType?: CompanyType | "";
  companyName?: string;
  /** "2026-27"; shown only, no calculation reads it. */
  taxYear?: string;
  establishmentDate?: Instant | null;
  utrNumber?: string;
  companyNo?: string;
  taxNumber?: string;
  /** HMRC office number, and the employer's reference at it. */
  payeReference1?: string;
  payeReference2?: string;
  accountOfficeReference?: string;
  companyTelephone?: string;
  companyEmail?: string;
  companyCity?: string;
  companyPostcode?: string;
  companyFullAddress?: string;
  /** One web address. */
  companyWebsites?: string;
}

/** Amounts by the tax year's start year, "2026". */
export type ByStartYear<T> = Record<string, T>;

/** Small employers' relief, as the employer declared it. */
export interface SmallEmployerYear {
  eligible: boolean;
  source?: string;
  /** Class 1 contributions of the tax year before, in pounds. */
  previousYearNics?: number | null;
}

/** What earlier payroll software paid and reported this year for staff who were not moved over. */
export interface EpsBroughtForward {
  /** Pounds by type of statutory pay. */
  paid?: Record<string, number | null>;
  payBill?: number | null;
  /** The Employment Allowance. */
  eaClaimed?: boolean;
  /** The Apprenticeship Levy. */
  levyReported?: boolean;
  /**
   * The CIS deductions that earlier payments to HMRC were lowered by. They are the company's, not the staff's, and
   * aren't added to the EPS, which reports the whole year's.
   */
  cisSetOff?: number | null;
}

export interface RtiSettings {
  /** How HMRC is paid. `frequencyOn` in the rules reads it with `frequencyChanges`. */
  hmrcPaymentFrequency?: HmrcFrequency;
  /** The same, under the name that the EPS settings have for it. A change of one changes the other. */
  payePaymentFrequency?: HmrcFrequency;
  /** The first days of the quarters from which a change of the frequency holds. Up to then HMRC is paid in the old way. */
  frequencyChanges?: Day[];
  accountsOfficeReference?: string;
  bankAccount?: {
    holder: string;
    accountNo: string;
    sortCode: string;
    buildingSocRef?: string;
  } | null;
  serByYear?: ByStartYear<SmallEmployerYear>;
  /** Without `annualAllowance`, the full allowance applies. */
  levy?: { liable: boolean; annualAllowance?: number | null };
  annualScheme?: { payMonth: number } | null;
  epsBroughtForward?: ByStartYear<EpsBroughtForward>;
}

/** By pay frequency, how many days after the first day of a pay period its hours are paid. Missing until a pay run has told it. */
export type HoursWait = Partial<Record<PayFrequency, number>>;

export interface MobileSettings {
  employeeApp?: boolean;
  employerApp?: boolean;
  chat?: boolean;
  payslipPublish?: "auto" | "manual";
}

export interface Company<Id = RecordId, Instant = StoredDate> extends CompanyDetails<Instant> {
  _id: Id;
  /** The owning account, agent or employer. */
  agentId: Id;
  /** The one team member that the company is assigned to. */
  teamID?: Id;
  registryType?: RegistryType;
  /** The account's own company, made with the account. */
  owner?: boolean;
  status: CompanyStatus;
  disabledAt?: Instant | null;
  disabledBy?: Id | null;
  deletedAt?: Instant | null;
  deletedBy?: Id | null;

  schemeCeased?: { status: boolean; date: Instant | null; reason: CeaseReason | null };
  pensionScheme?: {
    reliefMethod?: "net_pay" | "relief_at_source" | null;
    setAt?: Instant;
    setBy?: Id;
  };
  /** Companies with the same group carry on business in association. */
  niAssociation?: { groupId?: Id | null; setAt?: Instant; setBy?: Id };
  rtiSettings?: RtiSettings;
  payrollIdSettings?: StoredNumbering;
  payrollIdCounters?: Record<string, number>;
  payrollSeq?: number;
  hoursWait?: HoursWait;
  holidayYearStart?: { month: number; day: number; updatedAt?: Instant; updatedBy?: Id };
  mobileSettings?: MobileSettings;
  /** The open transfer to another agent. */
  transferState?: { id: Id; status: string } | null;

  createdAt: Instant;
  updatedAt: Instant;
}
