/** The cards of the desktop's opening page. Each part of the summary has the shape of its own route's data. */
import type { PersonType } from "../account.ts";
import type { ActorType, AuditCategory } from "../auditLog.ts";
import type { CompanyStatus } from "../company.ts";
import type { Day } from "../payPeriod.ts";
import type { SubmissionStatus } from "../payRun.ts";
import type { TimeIdCursor } from "./notifications.ts";
import { route, type Success } from "./route.ts";

export interface CompanyCounts {
  active: number;
  inactive: number;
}

export interface RecentCompany {
  _id: string;
  companyName?: string;
  createdAt: string;
  status: CompanyStatus;
}

export type HmrcDateKey = "fps" | "payePayment" | "eps" | "newTaxYear" | "p60" | "p11d" | "class1a";

export interface HmrcDate {
  key: HmrcDateKey;
  /** HMRC's term, for a client that doesn't know the key. */
  title: string;
  date: Day;
  /** 0 is today. */
  daysLeft: number;
}

export interface PendingPayroll {
  companyId: string;
  companyName: string;
  /** The company's initials. */
  companyCode: string;
  companyType: string;
  employeeCount: number;
  responsible: { name: string; title: PersonType };
  teamMembers: { name: string }[];
  dueDate: Day;
  /** Further paydays that are near: of other staff, or after a missed one. Left out if there are none. */
  alsoDue?: Day[];
  /** Nobody has been paid lately, so `dueDate` is only the last day of the tax period. */
  isPaydayUnknown?: true;
  /** From this day on, the run is late. Servers of earlier releases don't send it. */
  lateFrom?: Day;
}

/** A pay run that is made, but that HMRC doesn't have. */
export interface UnsentPayRun {
  id: string;
  companyId: string;
  companyName: string;
  payDate: Day;
  status: SubmissionStatus;
}

export interface PendingPayrolls {
  /** Most urgent first. */
  items: PendingPayroll[];
  /** Further companies whose payday is near: how many, and the last of these paydays. Left out if there are none. */
  moreSoon?: { count: number; until: Day };
  /** Earliest payday first, and how many don't fit. Left out if there are none. */
  unsent?: { items: UnsentPayRun[]; more: number };
}

export type ChangeValue = string | number | boolean;

/** Values are present only for a few harmless fields. */
export interface ActivityChange {
  field: string;
  kind: "changed" | "added" | "removed";
  from?: ChangeValue;
  to?: ChangeValue;
}

export const SHARE_TARGET_KINDS = ["company", "employee", "team", "user"] as const;

export interface ShareTarget {
  kind: (typeof SHARE_TARGET_KINDS)[number] | null;
  name?: string;
}

/** A pay run's totals, in pounds. */
export interface ActivityPayroll {
  employees?: number;
  gross?: number;
  net?: number;
  employerNic?: number;
  employerPension?: number;
  employerCost?: number;
  payDate?: string;
  period?: string;
}

export interface ActivityFile {
  name?: string;
  /** In bytes. */
  size?: number;
  mime?: string;
  targets?: { list: ShareTarget[]; more?: number };
  folder?: { from?: string; to?: string };
}

export interface ActivityMeta {
  changes?: ActivityChange[];
  payroll?: ActivityPayroll;
  employee?: { payrollId?: string; jobTitle?: string };
  file?: ActivityFile;
  hmrc?: { taxYear?: string; taxMonth?: number };
  email?: { subject?: string; recipients?: number; template?: string };
}

export interface ActivityItem {
  id: string;
  category: AuditCategory;
  action: string;
  title: string | null;
  actor: { name: string | null; type: ActorType | null };
  company: { id: string | null; name: string | null };
  entity: { type: string | null; id: string | null; name: string | null } | null;
  meta: ActivityMeta;
  createdAt: string;
}

export interface ActivityPage {
  items: ActivityItem[];
  nextCursor: TimeIdCursor | null;
}

export const NEWS_CATEGORIES = [
  "HMRC",
  "Update",
  "Finance",
  "Duyuru",
  "System",
  "Genel",
  "Accountant",
] as const;
export type NewsCategory = (typeof NEWS_CATEGORIES)[number];

export interface NewsListItem {
  id: string;
  title: string;
  /** Plain text, shown when the item has no HTML. */
  body: string;
  summary: string;
  category: NewsCategory | null;
  publishedAt: string | null;
  /** A desktop path or an https address. */
  link: string | null;
  coverImageUrl: string | null;
  /** There is something to read when the item is opened. */
  hasBody: boolean;
}

export interface NewsItemDetail extends NewsListItem {
  /** Already sanitised. */
  bodyHtml: string;
}

export interface PollView {
  id: string;
  question: string;
  options: { key: string; label: string; count: number; percent: number }[];
  /** The number of people who voted, not the sum of the counts. */
  totalVotes: number;
  multi: boolean;
  expiresAt: string | null;
  myVote: string[];
}

export interface DashboardParts {
  companyStatus: CompanyCounts;
  activity: ActivityPage;
  pendingPayrolls: PendingPayrolls;
  news: { items: NewsListItem[] };
  poll: { poll: PollView | null };
  hmrcDates: { items: HmrcDate[] };
}

export interface DashboardSummary extends DashboardParts {
  /** These parts could not be read and hold their empty value. */
  failedParts: (keyof DashboardParts)[];
  /** Sent only while an employer's first employee is still to be added. Servers of earlier releases never send it. */
  lacksStaff?: true;
}

export const dashboardApi = {
  overview: route("GET", "/dashboard").typed<{
    response: Success<{ companyStatus: CompanyCounts; recentCompanies: RecentCompany[] }>;
  }>(),
  stats: route("PUT", "/dashboard/stats").reading<{
    response: Success<{ companyStatus: CompanyCounts & { pending: number } }>;
  }>(),
  summary: route("GET", "/dashboard/summary").typed<{ response: Success<DashboardSummary> }>(),
  activity: route("GET", "/dashboard/activity").typed<{
    query: { limit?: number; before?: TimeIdCursor };
    response: Success<ActivityPage>;
  }>(),
  pendingPayrolls: route("GET", "/dashboard/pending-payrolls").typed<{
    query: { limit?: number };
    response: Success<DashboardParts["pendingPayrolls"]>;
  }>(),
  /** A company's next paydays without a pay run, earliest first: one for each pay frequency, if it is known. */
  paydays: route("GET", "/dashboard/paydays/:companyId").typed<{
    response: Success<{ paydays: Day[] }>;
  }>(),
  news: route("GET", "/dashboard/news").typed<{
    query: { limit?: number; category?: NewsCategory };
    response: Success<DashboardParts["news"]>;
  }>(),
  newsItem: route("GET", "/dashboard/news/:id").typed<{
    response: Success<{ item: NewsItemDetail }>;
  }>(),
  poll: route("GET", "/dashboard/poll").typed<{ response: Success<DashboardParts["poll"]> }>(),
  vote: route("POST", "/dashboard/poll/:id/vote").typed<{
    body: { optionKeys: string[] };
    response: Success<{ ok: true; results: PollView }>;
  }>(),
  hmrcDates: route("GET", "/dashboard/hmrc-dates").typed<{
    response: Success<DashboardParts["hmrcDates"]>;
  }>(),
};
