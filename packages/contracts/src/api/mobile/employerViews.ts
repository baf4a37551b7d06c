/**
 * What an Owner or a Viewer sees of a company. Amounts are pounds and days are "YYYY-MM-DD". A field that a
 * Viewer may not see is absent, never null.
 */
import type { HmrcFrequency } from "../../company.ts";
import type { LiabilityBreakdown } from "../../hmrcLiability.ts";
import type { PayFrequency } from "../../payPeriod.ts";
import type {
  InvitedContact,
  LinkRole,
  LinkStatus,
  PermissionEntry,
  PermissionKey,
} from "../../phoneAccess.ts";
import type { EmploymentState } from "./me.ts";
import type { PayslipPeriod } from "./payslips.ts";

export const HOURS_PERIOD_KEYS = ["this", "last"] as const;
/** 31 days of 24 hours. */
export const MAX_PERIOD_HOURS = 744;

export interface LinkPermissions {
  role: LinkRole;
  /** The keys in force: all of them for an Owner. */
  permissions: PermissionKey[];
}

export interface EmployerLink extends LinkPermissions {
  linkId: string;
  kind: "employer";
  permissionsVersion: number;
  company: { id: string; name: string };
}

/** A tax month, or a quarter for a company that pays HMRC quarterly. */
export interface PaymentMonth {
  /** Such as "26-27". */
  taxYear: string;
  quarter?: number;
  /** For a quarter: its last listed month. */
  month: number;
  label: string;
  state: "final" | "estimate";
  hmrc: { amount: number; dueDate: string; reference: string };
  netPay: { amount: number; payDates: string[] };
  /** By when the contributions of the last payday must be paid, and those of the first payday that has any. Months only. */
  pension: { amount: number; dueBy?: string | null; firstDueBy?: string | null };
  /** A credit that is carried forward: negative. Months only. */
  carried?: number;
  /** The previous payroll software reported a part of this month or quarter: that comes on top of `hmrc.amount`. */
  alsoReportedBefore?: true;
}

/** The Employment Allowance of the year, up to the end of a month. */
export interface AllowanceNote {
  used: number;
  cap: number;
  /** The tax month in which the allowance ran out. */
  usedUpInMonth: number | null;
}

export interface PaymentMonthDetail extends PaymentMonth {
  /** For a quarter: the sum of its months. */
  breakdown: LiabilityBreakdown;
  /** `hmrc.amount` less the lines of the breakdown: what is kept as a credit, or negative for a credit that is used. */
  credit: number;
  /** Null when no allowance has been used. */
  ea: AllowanceNote | null;
}

export interface PaymentYear {
  frequency: HmrcFrequency;
  taxYear: string;
  items: PaymentMonth[];
  /** As on the home. Only with the current year; in its first month it can be the year before's last payment. */
  dueNext?: PaymentMonth;
}

export interface EmployerHome {
  nextPayDate: string | null;
  /** The HMRC state of the pay run on `nextPayDate`; absent without one. */
  nextPayStatus?: HmrcState;
  openRequests: number;
  pendingStaffChanges: number;
  unreadChat: number;
  /** The current tax month or quarter, once it has an accepted pay run. Needs view.payments. */
  thisMonth?: PaymentMonth;
  /** The earliest month or quarter that owes something and isn't past its due date. Needs view.payments. */
  dueNext?: PaymentMonth;
}

export type HmrcState = "draft" | "sent" | "accepted" | "rejected";

interface PayRunHead {
  batchId: string;
  payDate: string | null;
  period: { taxYear: string; month: number | null };
  hmrc: HmrcState;
}

export interface PayRunFigures {
  employees: number;
  gross: number;
  net: number;
  employerNI: number;
  employerPension: number;
  employerCost: number;
}

export interface PayRunRow extends PayRunHead, PayRunFigures {}

export interface PayRunTotals extends PayRunFigures {
  tax: number;
  employeeNI: number;
  employeePension: number;
  studentLoans: number;
}

export interface PayRunPerson {
  employeeId: string;
  name: string;
  gross: number;
  tax: number;
  eeNI: number;
  pension: number;
  net: number;
}

export interface PayRunDetail extends PayRunHead {
  totals: PayRunTotals;
  /** Needs view.personPay. */
  rows?: PayRunPerson[];
}

export interface StaffMember {
  employeeId: string;
  name: string;
  jobTitle: string;
  start: string | null;
  state: EmploymentState;
  payFrequency: PayFrequency | "";
}

export interface StaffRow extends StaffMember {
  end?: string;
  /** Needs view.personPay. */
  lastNet?: number | null;
  appState: "linked" | "invited" | "none";
}

export interface RecentPayslip {
  pubId: string;
  period: PayslipPeriod;
  net: number;
  version: number;
}

export interface StaffCard extends StaffMember {
  /** Hours can be entered only for "hourly". */
  salaryType: string;
  /** Both need view.personalDetails. */
  address?: string | null;
  ninoMasked?: string | null;
  /** Needs view.personPay. */
  recentPayslips?: RecentPayslip[];
}

export type HoursPeriodKey = (typeof HOURS_PERIOD_KEYS)[number];
export type HoursPeriodType = "week" | "period" | "month";

export interface HoursPeriod {
  key: HoursPeriodKey;
  start: string;
  end: string;
  /** Already entered, also if a pay run has taken them. Absent for an employee who isn't paid by the hour. */
  hours?: number | null;
}

export interface HoursOptions {
  employeeId: string;
  salaryType: string;
  payFrequency: PayFrequency | "";
  /** Null when hours can't be entered for the pay frequency. */
  periodType: HoursPeriodType | null;
  periods: HoursPeriod[];
}

export interface SavedHours {
  employeeId: string;
  periodKey: HoursPeriodKey;
  period: { start: string; end: string };
  hours: number;
  applicable: boolean;
}

export interface CompanyFile {
  id: string;
  name: string;
  mime: string;
  extension: string;
  size: number;
  employeeName: string | null;
  sharedAt: string;
  source: "you" | "system" | "accountant";
  /** The office that shared the file: after a transfer it can be the former one. */
  officeName?: string;
}

export interface FileBrowser {
  /** From the root down to the open folder; empty at the root. */
  path: { id: string; name: string }[];
  folders: { id: string; name: string; color: string; count: number }[];
  items: CompanyFile[];
}

export interface Contact {
  linkId: string;
  role: LinkRole;
  status: LinkStatus;
  /** Masked. */
  email: string;
  /** Both only on a Viewer's row, and only for an Owner. */
  permissions?: PermissionKey[];
  permissionsVersion?: number;
}

export interface InvitedPerson extends Pick<InvitedContact, "inviteId" | "email" | "role"> {
  /** Missing from servers of earlier releases, which can't take an invitation back either. */
  sentAt?: string;
}

export interface ContactList {
  items: Contact[];
  /** For Owners: invitations that are still open. Not among `items`, which earlier apps take for links. */
  invited?: InvitedPerson[];
  /** The company is moving to another agent: contacts can't be changed. */
  frozen: boolean;
  permissionCatalog: PermissionEntry[];
}
