/*
 * Loads and edits benefit records through async actions and keeps the results in one slice: a list
 * for one employee, two summaries and one selected record. Each action resolves to the server's
 * whole envelope, so the reducers unpack `data` themselves. Reads replace their part of the state,
 * while writes patch the list and the selected record in place, without a reload. The busy flags
 * are separate, but all the actions share one `error`, which the start of any of them clears.
 */
import type { BenefitInput, BenefitListQuery, benefitsApi } from "@quorvex/contracts/api/benefits";
import type { DataOf } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { benefitsAPI } from "../../api/services/benefits.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { findById, upsert, withoutId } from "../lists.ts";

type Api = typeof benefitsApi;
type BenefitList = DataOf<Api["list"]>;
type TaxYearQuery = { taxYear?: number };

export const createBenefit = asyncAction(
  "benefits/createBenefit",
  "slices.benefits.createFailed",
  ({ employeeId, benefitData }: { employeeId: string; benefitData: BenefitInput }) =>
    benefitsAPI.create(employeeId, benefitData),
);
/**
 * The subject lets the store tell a reload from a switch. After a read for employee e1, another
 * for e1 keeps the old rows until the answer comes, while one for e2 empties the list as soon as
 * it starts.
 */
export const getBenefitsByEmployee = readAction(
  "benefits/getBenefitsByEmployee",
  "slices.benefits.listFailed",
  ({ employeeId, params }: { employeeId: string; params?: BenefitListQuery }) =>
    benefitsAPI.getByEmployee(employeeId, params),
  ({ employeeId }) => ({ subject: employeeId }),
);
export const getBenefitById = readAction(
  "benefits/getBenefitById",
  "slices.benefits.fetchFailed",
  (benefitId: string) => benefitsAPI.getById(benefitId),
);
export const updateBenefit = asyncAction(
  "benefits/updateBenefit",
  "slices.benefits.updateFailed",
  ({ benefitId, updateData }: { benefitId: string; updateData: Partial<BenefitInput> }) =>
    benefitsAPI.update(benefitId, updateData),
);
export const deleteBenefit = asyncAction(
  "benefits/deleteBenefit",
  "slices.benefits.deleteFailed",
  (benefitId: string) => benefitsAPI.delete(benefitId),
);
export const getEmployeeSummary = readAction(
  "benefits/getEmployeeSummary",
  "slices.benefits.summaryFailed",
  ({ employeeId, params }: { employeeId: string; params?: TaxYearQuery }) =>
    benefitsAPI.getEmployeeSummary(employeeId, params),
  ({ employeeId }) => ({ subject: employeeId }),
);
export const getCompanySummary = readAction(
  "benefits/getCompanySummary",
  "slices.benefits.companySummaryFailed",
  ({ companyId, params }: { companyId: string; params?: TaxYearQuery }) =>
    benefitsAPI.getCompanySummary(companyId, params),
  ({ companyId }) => ({ subject: companyId }),
);

/**
 * `totalRecords` is required although the rest of the pagination is partial, because a create or a
 * delete counts from it even when no list has been loaded.
 */
const NO_BENEFITS = {
  benefits: [] as BenefitList["benefits"],
  pagination: { totalRecords: 0 } as Partial<BenefitList["pagination"]> & { totalRecords: number },
};

const initialState = {
  employeeBenefits: NO_BENEFITS,
  employeeSummary: null as DataOf<Api["employeeSummary"]> | null,
  companySummary: null as DataOf<Api["companySummary"]> | null,
  selectedBenefit: null as DataOf<Api["get"]> | null,
  loading: idleFlags("create", "list", "update", "delete", "summary"),
  error: null as Failure | null,
};

/** A write answers with ids where the reads have names, so those four fields aren't taken from it. */
function ownFields(saved: DataOf<Api["update"]>) {
  // The keys have to be absent, not undefined: `Object.assign` copies undefined values too, and
  // would wipe the names already on the shown record.
  const {
    createdBy: _author,
    updatedBy: _editor,
    employee: _employee,
    company: _company,
    ...fields
  } = saved;
  return fields;
}

export const benefitsSlice = createSlice({
  name: "benefits",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(getBenefitsByEmployee, "list", {
      newSubject: (state) => Object.assign(state, { employeeBenefits: NO_BENEFITS }),
      done: (state, { data }) => Object.assign(state, { employeeBenefits: data }),
    });
    // This read names no subject, so nothing is cleared when it starts: the previously selected
    // record stays until the new one arrives. It shares the "list" flag with the employee's list.
    track(getBenefitById, "list", (state, { data }) =>
      Object.assign(state, { selectedBenefit: data }),
    );
    track(getEmployeeSummary, "summary", {
      newSubject: (state) => Object.assign(state, { employeeSummary: null }),
      done: (state, { data }) => Object.assign(state, { employeeSummary: data }),
    });
    track(getCompanySummary, "summary", {
      newSubject: (state) => Object.assign(state, { companySummary: null }),
      done: (state, { data }) => Object.assign(state, { companySummary: data }),
    });
    track(createBenefit, "create", ({ employeeBenefits }, { data }) => {
      // The people fields are set to null because the answer has only ids for them. The new record
      // goes to the top of the list.
      upsert(employeeBenefits.benefits, { ...data, createdBy: null, updatedBy: null });
      employeeBenefits.pagination.totalRecords += 1;
    });
    track(updateBenefit, "update", ({ employeeBenefits, selectedBenefit }, { data }) => {
      // The list and the selection can hold separate copies of one benefit, so both are patched.
      // The lookup gives undefined if the list lacks it, and the selection may be null or another
      // benefit, hence the id check: with b1 in the list and b2 selected, saving b1 changes only
      // the list.
      for (const shown of [findById(employeeBenefits.benefits, data._id), selectedBenefit]) {
        if (shown?._id === data._id) Object.assign(shown, ownFields(data));
      }
    });
    track(deleteBenefit, "delete", (state, { data: { _id } }) => {
      const list = state.employeeBenefits;
      list.benefits = withoutId(list.benefits, _id);
      // Deleting a selected benefit while no list is loaded leaves the total at 0 instead of -1.
      list.pagination.totalRecords = Math.max(0, list.pagination.totalRecords - 1);
      if (state.selectedBenefit?._id === _id) state.selectedBenefit = null;
    });
  }),
});
