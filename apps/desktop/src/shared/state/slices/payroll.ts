/*
 * Loads payrolls by company, employee or id, loads pay runs and their details, and sends new runs
 * and payroll edits. Each fetch writes its own part of the state, but companyInfo is shared by the
 * payroll list, the run list and the single payroll, so it holds the company of whichever answered
 * last. When a run is created, a row with a missing or empty paymentDate gets the run's date, and
 * finalSubmission falls back to "none". The new run is kept apart from batches, which change only
 * through fetchPayrollBatches.
 */
import type {
  NewPayRun,
  payrollApi,
  PayrollListQuery,
  PayRunListQuery,
} from "@quorvex/contracts/api/payroll";
import type { PayrollReference } from "@quorvex/contracts/payrollReference";
import type { DataOf } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Answer } from "../../api/client.ts";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { payrollAPI } from "../../api/services/payroll.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf } from "../lists.ts";

type Api = typeof payrollApi;
/**
 * A bare string is the company's id, for a list without further parameters.
 */
type CompanyPayrollsQuery = string | { companyId: string; params?: PayrollListQuery };
type CreatedRun = DataOf<Api["createRun"]>;

interface PayrollAddress {
  companyId: string;
  employeeId: string;
  payrollId: string;
}

const FETCH_FAILED = "slices.payroll.fetchFailed";

export const fetchPayrollFields = readAction(
  "payroll/fetchPayrollFields",
  FETCH_FAILED,
  async () => {
    // The answer is a list of which just the first entry is used. An empty list gives null and not
    // an error.
    const [reference] = await payrollAPI.getFields();
    return { payrollFields: reference?.payrollFields ?? null };
  },
);
/**
 * Resolves to the whole answer and not just its data, because the reducer needs the pagination
 * too. Both query forms give the same subject: "c1" and { companyId: "c1" } each yield "c1".
 */
export const fetchCompanyPayrolls = readAction(
  "payroll/fetchCompanyPayrolls",
  FETCH_FAILED,
  (query: CompanyPayrollsQuery) =>
    typeof query === "string"
      ? payrollAPI.getByCompany(query)
      : payrollAPI.getByCompany(query.companyId, query.params),
  (query) => ({ subject: typeof query === "string" ? query : query.companyId }),
);
/**
 * The subject is the employee alone; the companyId serves only to address the request.
 */
export const fetchEmployeePayrolls = readAction(
  "payroll/fetchEmployeePayrolls",
  FETCH_FAILED,
  async ({ companyId, employeeId }: Omit<PayrollAddress, "payrollId">) =>
    (await dataOf(payrollAPI.getByEmployee(companyId, employeeId))).payrolls,
  ({ employeeId }) => ({ subject: employeeId }),
);
export const fetchPayrollById = readAction(
  "payroll/fetchPayrollById",
  FETCH_FAILED,
  ({ companyId, employeeId, payrollId }: PayrollAddress) =>
    dataOf(payrollAPI.getById(companyId, employeeId, payrollId)),
);
export const updatePayroll = asyncAction(
  "payroll/updatePayroll",
  "slices.payroll.updateFailed",
  ({
    companyId,
    employeeId,
    payrollId,
    data,
  }: PayrollAddress & { data: InputOf<Api["updatePayroll"]> }) =>
    payrollAPI.update(companyId, employeeId, payrollId, data),
);
export const fetchPayrollBatches = readAction(
  "payroll/fetchPayrollBatches",
  FETCH_FAILED,
  ({ companyId, params }: { companyId: string; params?: PayRunListQuery }) =>
    payrollAPI.getBatches(companyId, params),
  ({ companyId }) => ({ subject: companyId }),
);
/**
 * The batchId is returned with the data so that the reducer knows where to file it. The target
 * also holds the id, so requests for two batches have different targets.
 */
export const fetchPayrollBatchDetail = readAction(
  "payroll/fetchPayrollBatchDetail",
  FETCH_FAILED,
  async ({ companyId, batchId }: { companyId: string; batchId: string }) => ({
    batchId,
    data: await dataOf(payrollAPI.getBatchDetail(companyId, batchId)),
  }),
  ({ batchId }) => ({ target: `payroll/batch/${batchId}` }),
);

/** Hands a computed run to the server, which refuses it if one figure differs from its own. */
export const createMultiPayroll = asyncAction(
  "payroll/createMultiPayroll",
  "slices.payroll.createFailed",
  ({ companyId, employees, paymentDate, ...run }: NewPayRun & { companyId: string }) =>
    payrollAPI.createMultiPayroll(companyId, {
      ...run,
      employees: employees.map((row) => ({ ...row, paymentDate: row.paymentDate || paymentDate })),
      paymentDate,
      finalSubmission: run.finalSubmission ?? "none",
    }),
);

/**
 * Serves both as the starting values and as the reset when the list turns to another company, so a
 * field added here is cleared as well.
 */
const NO_PAYROLLS = {
  /** Grouped by employee. */
  companyPayrolls: [] as DataOf<Api["companyPayrolls"]>["payrolls"],
  companyPayrollsPagination: null as Answer<Api["companyPayrolls"]>["pagination"] | null,
};

/**
 * Kept apart from NO_PAYROLLS so that resetting the run list leaves the payroll list alone, and
 * the other way round.
 */
const NO_BATCHES = {
  /** Newest first. */
  batches: [] as DataOf<Api["listRuns"]>["batches"],
  batchesPagination: null as Answer<Api["listRuns"]>["pagination"] | null,
};

const initialState = {
  ...NO_PAYROLLS,
  ...NO_BATCHES,
  payrollFields: null as PayrollReference["payrollFields"] | null,
  employeePayrolls: [] as DataOf<Api["employeePayrolls"]>["payrolls"],
  batchDetails: {} as Record<string, DataOf<Api["getRun"]>>,
  companyInfo: null as DataOf<Api["listRuns"]>["company"] | null,
  employeeInfo: null as DataOf<Api["getPayroll"]>["employee"] | null,
  currentPayroll: null as DataOf<Api["getPayroll"]>["payroll"] | null,
  /** These three describe the last run that was created. */
  currentBatch: null as CreatedRun["batch"] | null,
  currentPayrolls: null as CreatedRun["payrolls"] | null,
  validationSummary: null as CreatedRun["validationSummary"] | null,
  loading: false,
  loadingBatches: false,
  loadingBatchDetail: false,
  success: false,
  error: null as Failure | null,
};

export const payrollSlice = createSlice({
  name: "payroll",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // The result has the single key payrollFields, which must match the state's field name for
    // this to land.
    track(fetchPayrollFields, "loading", (state, fields) => Object.assign(state, fields));
    track(fetchCompanyPayrolls, "loading", {
      // Clears the old rows, pagination and company together, so that one company's payrolls don't
      // stand under another while the new ones load.
      newSubject: (state) => Object.assign(state, NO_PAYROLLS, { companyInfo: null }),
      done(state, { data, pagination }) {
        state.companyPayrolls = data.payrolls;
        state.companyPayrollsPagination = pagination;
        state.companyInfo = data.company;
      },
    });
    // Has its own flag, so a loading run list doesn't make the payroll list look busy.
    track(fetchPayrollBatches, "loadingBatches", {
      newSubject: (state) => Object.assign(state, NO_BATCHES, { companyInfo: null }),
      done(state, { data, pagination }) {
        state.batches = data.batches;
        state.batchesPagination = pagination;
        state.companyInfo = data.company;
      },
    });
    track(fetchPayrollBatchDetail, "loadingBatchDetail", (state, { batchId, data }) => {
      // Filed by id, so details opened earlier stay available when another batch is loaded.
      state.batchDetails[batchId] = data;
    });
    track(fetchEmployeePayrolls, "loading", {
      // Empties the list for a new employee, so the previous one's payrolls aren't taken for
      // theirs.
      newSubject: (state) => Object.assign(state, { employeePayrolls: [] }),
      done: (state, employeePayrolls) => Object.assign(state, { employeePayrolls }),
    });
    // One answer fills three fields, which keeps the payroll, its employee and its company in
    // agreement.
    track(fetchPayrollById, "loading", (state, { payroll, company, employee }) => {
      state.currentPayroll = payroll;
      state.companyInfo = company;
      state.employeeInfo = employee;
    });
    // Tracks the request without storing the answer: currentPayroll and the lists keep their old
    // values until they are fetched again.
    track(updatePayroll, "loading");
    // Sets all three fields from one answer, so the batch, its payrolls and the validation summary
    // belong to the same run. A failed attempt doesn't reach this handler, so it doesn't replace
    // them.
    track(createMultiPayroll, "loading", (state, { data }) => {
      state.currentBatch = data.batch;
      state.currentPayrolls = data.payrolls;
      state.validationSummary = data.validationSummary;
    });
  }),
  selectors: { selectPayrollFields: (state) => state.payrollFields },
});

export const { selectPayrollFields } = payrollSlice.selectors;
