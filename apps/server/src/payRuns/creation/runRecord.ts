/**
 * The record of a new run. Marked `unfinished`, so that it can't be validated or sent before its last write.
 */
import { randomInt } from "node:crypto";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch, UnfinishedRun } from "@quorvex/contracts/payRun";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { batchTotals } from "@quorvex/rules/pay/employerCost";
import { runOverview } from "@quorvex/rules/pay/runOverview";
import { Types } from "mongoose";
import type { CheckedRow } from "./checkRows.ts";
import type { PayRunRequest } from "./payRunRequest.ts";

/** Omits characters that are easily confused (0, O, 1, I). */
const KEY_LETTERS = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
const KEY_LENGTH = 8;

/** "PR-20261030-7K3QV9XA". */
function newKey(payDay: Day): string {
  const random = Array.from({ length: KEY_LENGTH }, () => KEY_LETTERS[randomInt(32)]);
  return `PR-${payDay.replaceAll("-", "")}-${random.join("")}`;
}

export type NewRun = Omit<PayrollBatch, "createdAt" | "updatedAt" | "unfinished"> & {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  createdBy: Types.ObjectId;
  unfinished: UnfinishedRun;
};

export interface RunMaker {
  company: Types.ObjectId;
  createdBy: Types.ObjectId;
  /** The run lock's token. */
  token: string;
}

export function newRun(
  { payDay, notes, multi, finalSubmissionChoice, madeAgainFrom }: PayRunRequest,
  rows: readonly CheckedRow[],
  { company, createdBy, token }: RunMaker,
): NewRun {
  const { label, startYear } = taxYearOf(payDay);
  return {
    _id: new Types.ObjectId(),
    batchId: newKey(payDay),
    company,
    month: Number(payDay.slice(5, 7)),
    year: Number(payDay.slice(0, 4)),
    payDate: payDay,
    taxYear: label,
    taxYearStart: startYear,
    totalEmployees: rows.length,
    ...batchTotals(rows.map(({ payment }) => payment.payroll)),
    overview: runOverview(
      rows.map(({ payment, employee }) => ({ ...payment.payroll, employee: employee._id })),
    ),
    status: "processing",
    submissionStatus: "draft",
    unfinished: {
      token,
      employeeIds: rows.map(({ employee }) => employee._id),
      ...(madeAgainFrom && { madeAgainFrom }),
    },
    createdBy,
    ...(notes && { notes }),
    finalSubmissionChoice,
    multi,
  };
}
