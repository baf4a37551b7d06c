/** A company's pension contributions page. */
import type { ContributionPeriod, PaydayRange } from "@quorvex/contracts/api/pensionContributions";
import type { DataOf } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { pensionContributionsAPI } from "../../api/services/benefits.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { withoutId } from "../lists.ts";
import { payBatch, payOne, type PensionApi } from "./pensionRequests.ts";

/**
 * One flat argument for the page's reads. The actions take `companyId` out and send what remains
 * as the query.
 */
type CompanyPeriod = ContributionPeriod & { companyId: string };

/**
 * Only the company makes the subject, so another period of the same company is not a new one.
 */
export const fetchPensionDashboard = readAction(
  "pensionContributions/fetchDashboard",
  "slices.pension.dashboardFailed",
  ({ companyId, ...period }: CompanyPeriod) =>
    pensionContributionsAPI.getCompanyDashboard(companyId, period),
  ({ companyId }) => ({ subject: companyId }),
);
export const fetchPendingPayments = readAction(
  "pensionContributions/fetchPending",
  "slices.pension.pendingFailed",
  ({ companyId, ...period }: CompanyPeriod & PaydayRange) =>
    pensionContributionsAPI.getPendingPayments(companyId, period),
  ({ companyId }) => ({ subject: companyId }),
);
export const markPensionAsPaid = asyncAction(
  "pensionContributions/markAsPaid",
  "slices.pension.markPaidFailed",
  payOne,
);
/**
 * Has the same export name as the action in the pension slice but another type prefix. Which slice
 * keeps the result depends on the one imported.
 */
export const batchPayment = asyncAction(
  "pensionContributions/batchPayment",
  "slices.pension.batchFailed",
  payBatch,
);

/**
 * `pending` starts as an empty list, not null, so a payment can be taken out of it before the
 * first read. Both kinds of payment share the flag `action`.
 */
const initialState = {
  dashboard: null as DataOf<PensionApi["dashboard"]> | null,
  pending: [] as DataOf<PensionApi["pending"]>,
  pendingCount: 0,
  lastBatchResult: null as DataOf<PensionApi["batchPayment"]> | null,
  loading: idleFlags("dashboard", "pending", "action"),
  error: null as Failure | null,
};

export const pensionContributionsSlice = createSlice({
  name: "pensionContributions",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchPensionDashboard, "dashboard", {
      // The last batch result belongs to the former company, so it goes together with the
      // dashboard.
      newSubject: (state) => Object.assign(state, { dashboard: null, lastBatchResult: null }),
      done: (state, { data }) => Object.assign(state, { dashboard: data }),
    });
    track(fetchPendingPayments, "pending", {
      newSubject: (state) => Object.assign(state, { pending: [], pendingCount: 0 }),
      // The count is taken from the answer's own `count`, not from the length of the list.
      done: (state, { data, count }) =>
        Object.assign(state, { pending: data, pendingCount: count }),
    });
    track(markPensionAsPaid, "action", (state, { data }) => {
      state.pending = withoutId(state.pending, data._id);
      // The floor holds the count at 0 if it is there already, as it is before the first read;
      // otherwise 3 becomes 2.
      state.pendingCount = Math.max(0, state.pendingCount - 1);
    });
    // Keeps the answer for the page to show but leaves `pending` alone; the list follows at the
    // next `fetchPendingPayments`.
    track(batchPayment, "action", (state, { data }) =>
      Object.assign(state, { lastBatchResult: data }),
    );
  }),
});
