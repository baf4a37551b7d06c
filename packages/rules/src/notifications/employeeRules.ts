/** What an accountant should look at in one employee's record. The day counts are our policy, not HMRC's. */
import type { EmployeeCheckCode, StatField } from "@quorvex/contracts/notificationCodes";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "../calendar/days.ts";
import { effectiveLetter, LETTER_FROM_AGE, niLetterOf, statePensionAge } from "../ni/niLetters.ts";
import {
  type EmployeeFamily,
  INFO,
  type NotificationRuleItem,
  STANDING_WARNING,
  type Urgency,
  WARNING,
  type Worded,
} from "./ruleItem.ts";

const NOTICE_DAYS = 14;
const P45_GRACE_DAYS = 7;
const UNPAID_DAYS = 61;
const EMERGENCY_CODE_PAYROLLS = 3;
const ENROLMENT_AGE = 22;
const ENROLMENT_SHOWN_DAYS = 30;
const PENSIONER_LETTERS = new Set(["C", "S", "K", "X"]);
const FREQUENT_PAY = new Set<PayFrequency>(["W1", "W2", "W4", "M1"]);

/** The scan may leave out no field, or its rule would stay silent. */
export interface CheckedEmployee {
  _id: string;
  name: string;
  dob: Day | null;
  nicCategory: string | undefined;
  nino: string | undefined;
  taxCode: string | undefined;
  basisNonCumulative: boolean | undefined;
  /** Started without a P45 or checklist, and still has the Week1/Month1 mark that came with the first code. */
  lacksPapers: boolean;
  payrollType: PayFrequency | null;
  irregularPayment: boolean | undefined;
  paymentToANonIndividual: boolean | undefined;
  pensionPayee: boolean | undefined;
  workplacePension: string | undefined;
  leaver: { date: Day | null; reason: string | undefined } | null;
  statutory: readonly { type: StatField; active: boolean; end: Day | null }[];
}

export interface PaymentFacts {
  /** An accepted FPS of this company paid the employee. */
  paidHere: boolean;
  lastPaid: Day | undefined;
  /** In the current tax year, in runs that are not rejected. */
  payrollCount: number;
  hasP45: boolean;
}

export interface EmployeeFacts {
  today: Day;
  emp: CheckedEmployee;
  facts: PaymentFacts;
}

/** Whatever another caller leaves out counts as false, null or 0. */
export interface GivenEmployee {
  today: Day;
  companyId: string;
  companyName?: string;
  emp: Pick<CheckedEmployee, "_id" | "name"> & Partial<CheckedEmployee>;
  facts?: Partial<PaymentFacts>;
}

const UNKNOWN_EMPLOYEE = {
  dob: null,
  nicCategory: undefined,
  nino: undefined,
  taxCode: undefined,
  basisNonCumulative: undefined,
  lacksPapers: false,
  payrollType: null,
  irregularPayment: undefined,
  paymentToANonIndividual: undefined,
  pensionPayee: undefined,
  workplacePension: undefined,
  leaver: null,
  statutory: [],
} satisfies Partial<CheckedEmployee>;
const NEVER_PAID: PaymentFacts = {
  paidHere: false,
  lastPaid: undefined,
  payrollCount: 0,
  hasP45: false,
};

type Finding = Worded<EmployeeCheckCode, "employee" | "company"> & {
  family: EmployeeFamily;
  /** The part of the item's key that follows the employee's id. */
  part?: string;
  urgency?: Urgency;
};
type Rule = (input: EmployeeFacts) => Finding[];

const CHANNELS = {
  "emp.age": "employee.nic",
  "emp.spa": "employee.nic",
  "emp.stat": "employee.statutory",
  "emp.p45": "employee.leaver",
  "emp.unpaid": "employee.payroll",
  "emp.code": "employee.taxcode",
  "emp.data": "employee.data",
  "emp.ae22": "employee.pension",
} as const satisfies Record<EmployeeFamily, `employee.${string}`>;

/** The birthday `years` later. One on 29 February falls on 1 March in a common year. */
export function anniversary(dob: string | null | undefined, years: number): Day | null {
  if (!dob || !/^\d{4}-\d{2}-\d{2}/u.test(dob) || toYmd(dob) === null) return null;
  const year = Number(dob.slice(0, 4)) + years;
  return toYmd(`${year}${dob.slice(4, 10)}`) ?? `${year}-03-01`;
}

const missingP45: Rule = ({ today, emp: { leaver }, facts }) => {
  // No P45 is issued on a death.
  if (!leaver?.date || leaver.reason === "DTH" || !facts.paidHere || facts.hasP45) return [];
  if (daysBetween(leaver.date, today) < P45_GRACE_DAYS) return [];
  const params = { date: leaver.date };
  return [{ family: "emp.p45", urgency: STANDING_WARNING, code: "leaverNoP45", params }];
};

/** Stays until the letter is changed on the record. */
const letterByAge: Rule = ({ today, emp }) => {
  const letter = niLetterOf(emp.nicCategory);
  const change = LETTER_FROM_AGE.get(letter);
  const date = change && anniversary(emp.dob, change.age);
  if (!change || !date || daysBetween(today, date) > NOTICE_DAYS) return [];
  const params = { from: letter, to: change.next, date, age: change.age };
  const item = { family: "emp.age", part: letter, params } as const;
  return effectiveLetter({ letter, dateOfBirth: emp.dob, payDate: today }) === letter
    ? [{ ...item, code: "ageCategoryUpcoming" }]
    : [{ ...item, code: "ageCategoryChange", urgency: WARNING }];
};

/** A pension bears no NICs, whatever the letter. */
const overPensionAge: Rule = ({ today, emp }) => {
  if (emp.pensionPayee) return [];
  const reachedOn = statePensionAge(emp.dob);
  const category = niLetterOf(emp.nicCategory);
  if (reachedOn === null || today < reachedOn || PENSIONER_LETTERS.has(category)) return [];
  return [{ family: "emp.spa", code: "statePensionCheck", params: { category } }];
};

/** Sick pay is left out: its end date is the end of an absence, not of the entitlement. */
const leaveEnding: Rule = ({ today, emp: { statutory } }) =>
  statutory.flatMap(({ type, active, end }): Finding[] => {
    if (!active || !end || type === "statutorySickPay") return [];
    if (end < today || daysBetween(today, end) > NOTICE_DAYS) return [];
    const params = { type, date: end };
    return [{ family: "emp.stat", part: `${type}:${end}`, code: "statutoryEnding", params }];
  });

const notPaid: Rule = ({ today, emp, facts: { lastPaid } }) => {
  const isRegular = emp.payrollType && FREQUENT_PAY.has(emp.payrollType) && !emp.irregularPayment;
  const isOnLeave = emp.statutory.some(({ active, end }) => active && (!end || end >= today));
  if (!lastPaid || !isRegular || isOnLeave || daysBetween(lastPaid, today) < UNPAID_DAYS) return [];
  return [{ family: "emp.unpaid", code: "notPaidRecently", params: { date: lastPaid } }];
};

/** Of a starter without papers, each payday takes far too much tax: that is said after the first payday of each month. */
const emergencyCode: Rule = ({ emp, facts: { payrollCount, lastPaid } }) => {
  const code = (emp.taxCode ?? "").trim().toUpperCase();
  const is0T = /^[SC]?0T$/u.test(code);
  const isEmergency = is0T || (emp.basisNonCumulative && /^[SC]?1257L$/u.test(code));
  const paidIn = is0T && emp.lacksPapers && lastPaid?.slice(0, 7);
  if (!isEmergency || (!paidIn && payrollCount < EMERGENCY_CODE_PAYROLLS)) return [];
  const taxCode = emp.basisNonCumulative ? `${code} W1/M1` : code;
  const part = paidIn ? `${code}:${paidIn}` : code;
  return [{ family: "emp.code", part, code: "emergencyCode", params: { taxCode } }];
};

/** Every FPS needs the date of birth. Without an NI number it only needs the address. */
const missingData: Rule = ({ emp }) => {
  const found: Finding[] = [];
  const item = { family: "emp.data", params: {} } as const;
  if (!emp.dob && !emp.paymentToANonIndividual) {
    found.push({ ...item, part: "dob", code: "missingDob", urgency: STANDING_WARNING });
  }
  if (!emp.nino) found.push({ ...item, part: "nino", code: "missingNino" });
  return found;
};

const autoEnrolment: Rule = ({ today, emp }) => {
  const date = anniversary(emp.dob, ENROLMENT_AGE);
  if (date === null || emp.workplacePension === "opt-in") return [];
  const daysSince = daysBetween(date, today);
  if (daysSince < -NOTICE_DAYS || daysSince > ENROLMENT_SHOWN_DAYS) return [];
  return [{ family: "emp.ae22", code: "aeAssess", params: { date } }];
};

const CURRENT_EMPLOYEE_RULES = [
  letterByAge,
  overPensionAge,
  leaveEnding,
  notPaid,
  emergencyCode,
  missingData,
  autoEnrolment,
];

export function employeeRules(given: GivenEmployee): NotificationRuleItem[] {
  const { today, companyId, companyName } = given;
  const emp = { ...UNKNOWN_EMPLOYEE, ...given.emp };
  const facts = { ...NEVER_PAID, ...given.facts };
  return (emp.leaver ? [missingP45] : CURRENT_EMPLOYEE_RULES)
    .flatMap((rule) => rule({ today, emp, facts }))
    .map(({ family, part, urgency = INFO, code, params }) => ({
      family,
      key: [family, companyId, emp._id, ...(part ? [part] : [])].join(":"),
      channel: CHANNELS[family],
      ...urgency,
      code,
      params: { employee: emp.name, ...(companyName && { company: companyName }), ...params },
      link: `/employee/${emp._id}`,
      dueDate: null,
    }));
}
