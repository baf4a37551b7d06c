/**
 * Every code that an inbox item can carry, with its parameters. An item stores no text: the desktop fills
 * its own text for the code with these values, formatting each one by its kind.
 */
import type { Day, PayFrequency } from "./payPeriod.ts";

/** Why an EPS is due for a tax month. */
export const NOTIFICATION_REASONS = [
  "noPayment",
  "noPaymentInfrequent",
  "recovery",
  "levy",
  "final",
] as const;
export type NotificationReason = (typeof NOTIFICATION_REASONS)[number];

/** The employee fields that hold a statutory pay record. */
export type StatField =
  | "statutoryMaternityPay"
  | "statutoryPaternityPay"
  | "statutoryAdoptionPay"
  | "sharedParentalPay"
  | "statutoryNeonatalCarePay"
  | "statutoryParentalBereavementPay"
  | "statutorySickPay";

interface ParamValues {
  text: string;
  number: number;
  /** "YYYY-MM-DD" */
  day: Day;
  /** ISO 8601, in UTC. */
  instant: string;
  /** Codes or numbers, shown joined with commas. */
  list: (string | number)[];
  reasons: NotificationReason[];
  freq: PayFrequency;
  statType: StatField;
}
export type ParamKind = keyof ParamValues;
type ParamTable = Record<string, Record<string, ParamKind>>;

const hmrcErrors = { errors: "list", errorText: "text" } as const;
const run = { company: "text", payDate: "day" } as const;
const year = { company: "text", taxYear: "text" } as const;
const month = { ...year, taxMonth: "number" } as const;
const epsMonth = { ...month, reasons: "reasons", due: "day" } as const;
const yearDeadline = { ...year, due: "day" } as const;
const employee = { employee: "text", company: "text" } as const;
const employeeOnDay = { ...employee, date: "day" } as const;
const letterChange = { ...employeeOnDay, from: "text", to: "text", age: "number" } as const;
const transfer = { ref: "text" } as const;
const transferParties = { ...transfer, companyName: "text", officeName: "text" } as const;

/** A problem has `errors` and `errorText` only when HMRC or the offline check reported errors. */
const HMRC_OUTCOMES = {
  fpsAccepted: run,
  fpsRejected: { ...run, ...hmrcErrors },
  fpsUncertain: { ...run, ...hmrcErrors },
  fpsChanged: { ...run, ...hmrcErrors },
  fpsSendError: { ...run, ...hmrcErrors },
  epsAccepted: month,
  epsRejected: { ...month, ...hmrcErrors },
  epsUncertain: { ...month, ...hmrcErrors },
  epsChanged: { ...month, ...hmrcErrors },
  epsSendError: { ...month, ...hmrcErrors },
} as const satisfies ParamTable;

const COMPANY_DEADLINES = {
  epsMonthDue: epsMonth,
  epsMonthOverdue: epsMonth,
  epsMonthRecoveryLate: epsMonth,
  /** `taxMonth` is the first of the months without pay. */
  epsInactivityHint: month,
  payePaymentDue: { ...month, due: "day" },
  /** `taxMonth` is the quarter's last month. */
  payePaymentDueQuarter: { ...month, due: "day" },
  fpsDueSoon: run,
  fpsLate: run,
  fpsLateEasement: run,
  /** `taxYear` is the closed year that the run corrects. */
  correctionNotSent: year,
  payrollRunDue: { ...run, freq: "freq" },
  finalPrompt: { ...year, payDate: "day" },
  finalMissing: yearDeadline,
  finalMissingLate: yearDeadline,
  /** `date` is the day on which the PAYE scheme ceased. */
  finalMissingCeased: { ...year, date: "day" },
  newYearCodes: year,
  rtiSettingsNewYear: year,
  eaClaimReminder: year,
  p60Due: yearDeadline,
  p11dDue: yearDeadline,
  class1aDue: yearDeadline,
  /** `payDate` is the payday that falls in week 53, 54 or 56. */
  extraWeekPayday: { ...year, freq: "freq", payDate: "day" },
} as const satisfies ParamTable;

const EMPLOYEE_CHECKS = {
  /** `from` and `to` are NI category letters, `date` is the birthday. */
  ageCategoryUpcoming: letterChange,
  ageCategoryChange: letterChange,
  statePensionCheck: { ...employee, category: "text" },
  /** `date` is the last day that is paid. The leave can go on. */
  statutoryEnding: { ...employeeOnDay, type: "statType" },
  /** `date` is the leaving date. */
  leaverNoP45: employeeOnDay,
  /** `date` is the last payday. */
  notPaidRecently: employeeOnDay,
  emergencyCode: { ...employee, taxCode: "text" },
  missingDob: employee,
  missingNino: employee,
  /** `date` is the 22nd birthday. */
  aeAssess: employeeOnDay,
} as const satisfies ParamTable;

const PERSONAL_REMINDERS = {
  /** `at` is the time that the note is about, not the time of this alert. */
  noteReminder: { title: "text", at: "instant" },
  /** `at` is the start of the occurrence. */
  eventReminder: { title: "text", at: "instant" },
  taskDueTomorrow: { title: "text", due: "day" },
  taskOverdue: { title: "text", due: "day" },
} as const satisfies ParamTable;

const COMPANY_TRANSFERS = {
  transferIncoming: { ...transfer, officeName: "text" },
  transferNeedsApproval: { ...transferParties, dueDate: "day" },
  transferDraft: { ...transfer, companyName: "text" },
  transferAccepted: { ...transfer, officeName: "text" },
  transferBlocked: { ...transfer, blockerCodes: "list" },
  transferRejected: transfer,
  transferCancelled: transfer,
  transferExpired: transfer,
  transferReminder: { ...transfer, dueDate: "day" },
  transferCompletedOut: transferParties,
  transferCompletedIn: transferParties,
  transferRevertRequested: { ...transfer, officeName: "text" },
  transferReverted: transfer,
  transferDirectorApproved: transfer,
  transferDirectorStarted: { ...transferParties, dueDate: "day" },
  transferAdminReview: transfer,
} as const satisfies ParamTable;

const companyStatus = { companyName: "text", memberEmail: "text" } as const;
const removalResult = { employeeName: "text", companyName: "text" } as const;

const OTHER_PRODUCERS = {
  supportReply: { ticketNo: "text", subject: "text" },
  taskAssigned: { title: "text", author: "text" },
  taskMention: { title: "text", author: "text", text: "text" },
  company_disabled_by_team: companyStatus,
  company_enabled_by_team: companyStatus,
  employee_delete_request: { ...removalResult, memberEmail: "text", employeeId: "text" },
  employee_delete_approved: removalResult,
  employee_delete_rejected: removalResult,
  "request.new": { ref: "text", kind: "text" },
  "request.reply": { ref: "text" },
  "request.withdrawn": { ref: "text" },
  "request.reopened": { ref: "text" },
  "request.reminder": { ref: "text", kind: "text" },
  "mobile.viewer_invited": {},
} as const satisfies ParamTable;

const CORE_PARAMS = {
  ...HMRC_OUTCOMES,
  ...COMPANY_DEADLINES,
  ...EMPLOYEE_CHECKS,
  ...PERSONAL_REMINDERS,
  ...COMPANY_TRANSFERS,
};

export const NOTIFICATION_PARAMS = { ...CORE_PARAMS, ...OTHER_PRODUCERS };

export type NotificationCode = keyof typeof NOTIFICATION_PARAMS;
export type DeadlineCode = keyof typeof COMPANY_DEADLINES;
export type EmployeeCheckCode = keyof typeof EMPLOYEE_CHECKS;

type ValuesOf<Kinds> = { -readonly [Name in keyof Kinds]: ParamValues[Kinds[Name] & ParamKind] };

/** The parameters of one code, with their value types. */
export type ParamsOfCode<Code extends NotificationCode> = ValuesOf<
  (typeof NOTIFICATION_PARAMS)[Code]
>;
