/** Pension contributions as an employee's profile shows them. */
import type { ContributionSummaryQuery } from "@quorvex/contracts/api/pensionContributions";
import type { DataOf } from "@quorvex/contracts/api/route";
import { addPounds, subtractPounds } from "@quorvex/rules/money/pounds";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { pensionContributionsAPI } from "../../api/services/benefits.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { payBatch, payOne, type PensionApi } from "./pensionRequests.ts";

/**
 * The data of one employee's summary answer: a row for each contribution and the totals over them,
 * which `applyPayment` keeps in step.
 */
type EmployeeSummary = DataOf<PensionApi["employeeSummary"]>;

/**
 * The subject is the employee alone. `year` goes to the request but takes no part in telling one
 * subject from the next.
 */
export const getYTDValues = readAction(
  "pension/getYTDValues",
  "slices.pension.ytdFailed",
  ({ employeeId, year }: { employeeId: string; year?: number }) =>
    pensionContributionsAPI.getYTDValues(employeeId, year),
  ({ employeeId }) => ({ subject: employeeId }),
);
export const getEmployeeSummary = readAction(
  "pension/getEmployeeSummary",
  "slices.pension.summaryFailed",
  ({ employeeId, options }: { employeeId: string; options?: ContributionSummaryQuery }) =>
    pensionContributionsAPI.getEmployeeSummary(employeeId, options),
  ({ employeeId }) => ({ subject: employeeId }),
);
export const getCompanyDashboard = readAction(
  "pension/getCompanyDashboard",
  "slices.pension.dashboardFailed",
  ({ companyId, options }: { companyId: string; options?: InputOf<PensionApi["dashboard"]> }) =>
    pensionContributionsAPI.getCompanyDashboard(companyId, options),
  ({ companyId }) => ({ subject: companyId }),
);
export const getPendingPayments = readAction(
  "pension/getPendingPayments",
  "slices.pension.pendingFailed",
  ({ companyId, options }: { companyId: string; options?: InputOf<PensionApi["pending"]> }) =>
    pensionContributionsAPI.getPendingPayments(companyId, options),
  ({ companyId }) => ({ subject: companyId }),
);
/**
 * Shares `payOne` with the company page's slice but has its own type prefix, so a payment made
 * there doesn't reach the handlers here.
 */
export const markAsPaid = asyncAction(
  "pension/markAsPaid",
  "slices.pension.markPaidFailed",
  payOne,
);
export const batchPayment = asyncAction(
  "pension/batchPayment",
  "slices.pension.batchFailed",
  payBatch,
);

/**
 * The names serve twice: as loading flags and, through `Object.keys`, as the keys of `error`. The
 * second argument of each `track` call below is one of them.
 */
const loading = idleFlags("ytd", "summary", "markAsPaid", "batchPayment", "dashboard", "pending");

const initialState = {
  employeeSummary: null as EmployeeSummary | null,
  companyDashboard: null as DataOf<PensionApi["dashboard"]> | null,
  pendingPayments: null as DataOf<PensionApi["pending"]> | null,
  ytdValues: null as DataOf<PensionApi["yearToDate"]> | null,
  loading,
  error: Object.fromEntries(Object.keys(loading).map((name) => [name, null])) as Record<
    keyof typeof loading,
    Failure | null
  >,
};

/** The totals move by what this payment added, not by all that was ever paid on the contribution. */
function applyPayment(
  { contributions, summary }: EmployeeSummary,
  paid: DataOf<PensionApi["markPaid"]>,
): void {
  // Rows carry `id` while the payment's answer carries `_id`; both name the contribution.
  const row = contributions.find(({ id }) => id === paid._id);
  // A payment on a contribution outside the loaded summary leaves the rows and the totals as they
  // were.
  if (!row) return;
  const { paidAmount } = paid.paymentDetails;
  // Has to come before the row is overwritten. If the row holds 10 and the answer says 30, 20 is
  // added to `paid` and taken from `unpaid`.
  const added = subtractPounds(paidAmount, row.paidAmount);
  summary.paid = addPounds(summary.paid, added);
  summary.unpaid = subtractPounds(summary.unpaid, added);
  // Counts the change of status, so it too needs the row's old value. Unpaid to partial gives 1 -
  // 0 = 1, partial to paid gives 0 - 1 = -1, and partial to partial gives 0.
  summary.partial +=
    Number(paid.paymentStatus === "partial") - Number(row.paymentStatus === "partial");
  row.paymentStatus = paid.paymentStatus;
  row.paidAmount = paidAmount;
  row.unpaidAmount = subtractPounds(row.totalContribution, paidAmount);
  // A contribution of nothing counts as 0 percent, which avoids a division by zero. 30 paid of 120
  // gives 25.
  row.paymentPercentage =
    row.totalContribution > 0 ? (paidAmount / row.totalContribution) * 100 : 0;
}

/** The phases of a read that fills one field. */
function filling(field: "employeeSummary" | "companyDashboard" | "pendingPayments" | "ytdValues") {
  // `newSubject` empties the field so that one subject's figures don't stand under another, and
  // `done` puts the whole answer in.
  return {
    newSubject: (state: object) => Object.assign(state, { [field]: null }),
    done: (state: object, { data }: { data: unknown }) => Object.assign(state, { [field]: data }),
  };
}

export const pensionSlice = createSlice({
  name: "pension",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(getYTDValues, "ytd", filling("ytdValues"));
    track(getEmployeeSummary, "summary", filling("employeeSummary"));
    track(getCompanyDashboard, "dashboard", filling("companyDashboard"));
    track(getPendingPayments, "pending", filling("pendingPayments"));
    // Patches the open summary in place. The dashboard, the pending list and the year's values
    // stay as last read.
    track(markAsPaid, "markAsPaid", ({ employeeSummary }, { data }) => {
      if (employeeSummary) applyPayment(employeeSummary, data);
    });
    // Without a handler the answer changes none of the loaded figures, so they have to be read
    // again after a batch.
    track(batchPayment, "batchPayment");
  }),
});
