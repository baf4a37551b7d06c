/** What a notification rule returns. The rules decide; the scanner writes. */
import type { NotificationChannel, NotificationSeverity } from "@quorvex/contracts/notification";
import type { NotificationCode, ParamsOfCode } from "@quorvex/contracts/notificationCodes";
import type { Day } from "@quorvex/contracts/payPeriod";

export const FAMILIES = [
  "eps.month",
  "eps.inactivity",
  "paye.pay",
  "fps.late",
  "payroll.due",
  "final.prompt",
  "final.missing",
  "newyear.codes",
  "ea.claim",
  "settings.newyear",
  "p60",
  "p11d",
  "class1a",
  "year.week53",
] as const;

export const EMP_FAMILIES = [
  "emp.age",
  "emp.spa",
  "emp.stat",
  "emp.p45",
  "emp.unpaid",
  "emp.code",
  "emp.data",
  "emp.ae22",
] as const;

export type CompanyFamily = (typeof FAMILIES)[number];
export type EmployeeFamily = (typeof EMP_FAMILIES)[number];

/** A higher stage alerts again. A condition that can't get worse stays at stage 1. */
export interface Urgency {
  severity: NotificationSeverity;
  stage: number;
}

export const INFO: Urgency = { severity: "info", stage: 1 };
export const WARNING: Urgency = { severity: "warning", stage: 2 };
export const CRITICAL: Urgency = { severity: "critical", stage: 3 };
/** For a condition that starts as a warning and never escalates. */
export const STANDING_WARNING: Urgency = { severity: "warning", stage: 1 };

/** A code with its parameters, except those that every item of its kind gets. */
export type Worded<Code extends NotificationCode, Common extends string> = {
  [One in Code]: { code: One; params: Omit<ParamsOfCode<One>, Common> };
}[Code];

export interface NotificationRuleItem extends Urgency {
  family: CompanyFamily | EmployeeFamily;
  /** "<family>:<companyId>:…". A condition keeps its key from day to day. */
  key: string;
  channel: NotificationChannel;
  code: NotificationCode;
  params: Record<string, string | number | string[]>;
  link: string;
  dueDate: Day | null;
}
