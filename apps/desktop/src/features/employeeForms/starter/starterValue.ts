/** How a person came onto the payroll, as the forms hold it. Money is text; empty text is none. */
import type {
  Employee,
  OpeningNicBlock,
  PensionBasis,
  SecondedStay,
  StarterDeclaration,
  StarterSource,
} from "@quorvex/contracts/employee";
import type { EmployeeFields } from "@quorvex/contracts/employeeInput";
import { hasEarlierJob } from "@quorvex/rules/employment/newStarter";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import {
  type NicField,
  OPENING_FIELDS,
  OPENING_NIC_FIELDS,
} from "@quorvex/rules/employment/openingFields";

export type OpeningMoneyField = (typeof OPENING_FIELDS)[number]["key"];
export type NicFigures = Record<NicField | "letter", string>;

export interface OpeningFigures extends Record<OpeningMoneyField, string> {
  lastPayDate: string;
  /** Under the employee's current NI letter. */
  nic: NicFigures;
  nicEarlier: NicFigures[];
}

export interface StarterValue {
  source: StarterSource;
  declaration: StarterDeclaration | "";
  p45: {
    leavingDate: string;
    taxCode: string;
    week1Month1: boolean;
    payToDate: string;
    taxToDate: string;
    studentLoanContinue: boolean;
  };
  /** The pay and tax of another job of this tax year, of somebody who isn't new here. */
  earlierJob: { payToDate: string; taxToDate: string };
  opening: OpeningFigures | null;
  /** The tax year in which the job paid nothing before the first payday here. */
  noEarlierPayIn: number | null;
  pensionBasis: PensionBasis | "";
  occPension: { amount: string; bereaved: boolean };
  seconded: { stay: SecondedStay | ""; eea: boolean };
}

type StarterRecord = Pick<
  Employee,
  "starterType" | "previousEmployment" | "openingYtd" | "occPension"
>;

/** A stored date as YYYY-MM-DD, or "". */
export function dayText(stored: unknown): string {
  return isoDateInput(stored) ?? "";
}

/** Zero shows as an empty box. */
function figureTexts<Key extends string>(
  fields: readonly { key: Key }[],
  figures: Partial<Record<Key, number>> | undefined,
): Record<Key, string> {
  const entries = fields.map(({ key }) => [key, String(figures?.[key] || "")]);
  return Object.fromEntries(entries) as Record<Key, string>;
}

export function nicFiguresOf(block?: OpeningNicBlock): NicFigures {
  return { letter: block?.letter ?? "", ...figureTexts(OPENING_NIC_FIELDS, block) };
}

export const EMPTY_OPENING: OpeningFigures = {
  lastPayDate: "",
  ...figureTexts(OPENING_FIELDS, undefined),
  nic: nicFiguresOf(),
  nicEarlier: [],
};

export function openingFromEmployee(employee: StarterRecord): OpeningFigures | null {
  const { openingYtd, starterType } = employee;
  if (!openingYtd?.lastPayDate || (starterType?.source || "existing") !== "existing") return null;
  return {
    lastPayDate: dayText(openingYtd.lastPayDate),
    ...figureTexts(OPENING_FIELDS, openingYtd),
    nic: nicFiguresOf(openingYtd.nic),
    nicEarlier: (openingYtd.nicEarlier ?? []).map((block) => nicFiguresOf(block)),
  };
}

export function starterFromEmployee(employee: StarterRecord): StarterValue {
  const { source = "", declaration, letter, pensionBasis, seconded } = employee.starterType ?? {};
  const p45 = employee.previousEmployment ?? {};
  const secondment = source === "seconded" ? seconded : undefined;
  const earlierJob = hasEarlierJob(employee) ? p45 : {};
  return {
    source,
    // A letter that came without its source is offered as soon as the checklist is chosen.
    declaration: ((source === "checklist" || source === "") && (declaration || letter)) || "",
    p45: {
      leavingDate: dayText(p45.leavingDate),
      taxCode: p45.taxCode ?? "",
      week1Month1: p45.week1Month1 === true,
      payToDate: String(p45.payToDate ?? ""),
      taxToDate: String(p45.taxToDate ?? ""),
      studentLoanContinue: p45.studentLoanContinue === true,
    },
    earlierJob: {
      payToDate: String(earlierJob.payToDate ?? ""),
      taxToDate: String(earlierJob.taxToDate ?? ""),
    },
    opening: openingFromEmployee(employee),
    noEarlierPayIn: employee.starterType?.noEarlierPayIn ?? null,
    pensionBasis: (source === "pension" && pensionBasis) || "",
    occPension: {
      amount: String(employee.occPension?.amount ?? ""),
      bereaved: employee.occPension?.bereaved === true,
    },
    seconded: { stay: secondment?.stay ?? "", eea: secondment?.eea === true },
  };
}

export const EMPTY_STARTER = starterFromEmployee({});

/** The request's fields. Figures that were switched off go as null: left out, the stored ones would stay. */
export function splitStarter(value: StarterValue): Pick<EmployeeFields, "starter" | "occPension"> {
  const { pensionBasis, occPension, seconded, opening, earlierJob, ...rest } = value;
  const starter =
    value.source === "existing"
      ? { ...rest, p45: earlierJob, opening }
      : { ...rest, opening: null };
  if (value.source === "seconded") {
    const answers = { stay: seconded.stay || undefined, eea: seconded.eea };
    return { starter: { ...starter, declaration: "", seconded: answers } };
  }
  if (value.source !== "pension") return { starter };
  return {
    starter: { ...starter, declaration: "", pensionBasis: pensionBasis || undefined },
    occPension: { amount: Number(occPension.amount), bereaved: occPension.bereaved },
  };
}
