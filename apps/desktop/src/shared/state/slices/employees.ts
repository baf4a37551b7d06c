/*
 * Holds one company's employee list and one open employee profile, and records how the employee
 * actions turn out. Reads replace the list or the profile. Some writes patch their answer into the
 * open employee through `patchOpen`, which compares ids first, because another profile may have
 * been opened while the request ran. The remaining writes change only the request's outcome here.
 */
import type { PensionSettings } from "@quorvex/contracts/api/employeePensions";
import type {
  CompanyEmployeeRow,
  EmployeeProfile,
  ProfileEmployee,
} from "@quorvex/contracts/api/employees";
import type { Json } from "@quorvex/contracts/api/route";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { tracking } from "../dataSlice.ts";
import * as actions from "./employeeActions.ts";

type OpenEmployee = Json<ProfileEmployee>;

/**
 * Both halves come from one answer, so they are also cleared together. Otherwise one employee
 * could stand beside the payrolls and log of another.
 */
const NO_PROFILE = {
  /** The employee whose profile is open. */
  employee: null as OpenEmployee | null,
  /** The rest of that profile. */
  profile: null as Json<Omit<EmployeeProfile, "employee">> | null,
};

const initialState = {
  ...NO_PROFILE,
  /** One company's list. */
  employees: [] as Json<CompanyEmployeeRow>[],
  /** The company whose employee list or employee profile was open last. */
  visitedCompanyId: undefined as string | undefined,
  loading: false,
  success: false,
  error: null as Failure | null,
};

/** Does nothing if another employee's profile is open by now. */
function patchOpen(
  { employee }: typeof initialState,
  id: string,
  patch: Partial<OpenEmployee>,
): void {
  // Also ends here if no profile is open, as `undefined` never equals an id.
  if (employee?._id !== id) return;
  // Fields that are undefined are left out, so they don't wipe a known value: `{ employerRate:
  // undefined, employeeRate: 5 }` changes only `employeeRate`. Null does get written. The merge is
  // shallow, so a nested object replaces the old one whole.
  Object.assign(
    employee,
    Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined)),
  );
}

/**
 * Translates the nested settings into the fields of an employee, where the workplace pension lies
 * flat and the occupational one is an object with a boolean status.
 */
function pensionFields(
  { workplacePension, occupationalPension }: PensionSettings,
  previous: OpenEmployee | null,
): Partial<OpenEmployee> {
  // Since `occupationalPension` replaces the old object whole, an employer rate missing from the
  // settings is carried over from `previous`. A status of "active" becomes true, and any other
  // becomes false.
  return {
    workplacePension: workplacePension.status,
    employerRate: workplacePension.employerRate,
    employeeRate: workplacePension.employeeRate,
    pensionReliefMethod: workplacePension.reliefMethod,
    occupationalPension: {
      status: occupationalPension.status === "active",
      employerRate: occupationalPension.employerRate ?? previous?.occupationalPension?.employerRate,
    },
  };
}

export const employeesSlice = createSlice({
  name: "employees",
  initialState,
  reducers: {
    /** Clears the outcome of the last action, for the next dialog. */
    resetState: (state) => ({ ...state, loading: false, success: false, error: null }),
    // Has to be dispatched by the page: the reads below don't set the company themselves.
    companyVisited(state, { payload }: PayloadAction<string>) {
      state.visitedCompanyId = payload;
    },
  },
  extraReducers: tracking(initialState, (track) => {
    track(actions.getEmployeesByCompany, "loading", {
      // Empties the list, so that the rows of one company aren't shown under another.
      newSubject: (state) => Object.assign(state, { employees: [] }),
      done: (state, employees) => Object.assign(state, { employees }),
    });
    // Only the wizard reads the result, up to 100 MB. The store would freeze every object in it, and keep it.
    track(actions.getPayrollCreateEmployees, "loading");
    track(actions.getEmployeeById, "loading", {
      newSubject: (state) => Object.assign(state, NO_PROFILE),
      // Splits the answer: `employee` goes to its own field, where `patchOpen` can reach it, and
      // the rest becomes `profile`.
      done: (state, { employee, ...profile }) => Object.assign(state, { employee, profile }),
    });

    track(actions.markAsLeaver, "loading", (state, { id, ...leaving }) =>
      patchOpen(state, id, leaving),
    );
    track(actions.cancelLeaver, "loading", (state, { id, ...leaving }) =>
      patchOpen(state, id, leaving),
    );
    track(actions.updateAutoPensionPaid, "loading", (state, { id, ...setting }) =>
      patchOpen(state, id, setting),
    );
    // The answer has no id at hand, so it is taken from the action's argument. `state.employee`
    // may be someone else by now, but then `patchOpen` drops the fields worked out from it.
    track(actions.updatePensionSettings, "loading", (state, { data }, { id }) =>
      patchOpen(state, id, pensionFields(data, state.employee)),
    );
    track(
      actions.updateTrivialCommutationPayments,
      "loading",
      (state, { trivialCommutationPayments }, { id }) =>
        patchOpen(state, id, { trivialCommutationPayments }),
    );
    track(
      actions.updateFlexiblePensionPayments,
      "loading",
      (state, { flexiblePensionPayments }, { id }) =>
        patchOpen(state, id, { flexiblePensionPayments }),
    );
    // Without a stored employee the patch is empty and changes nothing.
    track(actions.killProgress, "loading", (state, { stored = {} }, { id }) =>
      patchOpen(state, id, stored),
    );

    // From here on no handler is given, so these answers leave the list and the open profile as
    // they were.
    track(actions.createEmployee, "loading");
    track(actions.updateEmployee, "loading");
    track(actions.deleteEmployee, "loading");
    track(actions.approveEmployeeDeleteRequest, "loading");
    track(actions.rejectEmployeeDeleteRequest, "loading");
    track(actions.updateCarBenefits, "loading");
    track(actions.updatePartnerDetails, "loading");
    track(actions.updateStatutoryMaternityPay, "loading");
    track(actions.updateStatutoryAdoptionPay, "loading");
    track(actions.updateStatutoryNeonatalCarePay, "loading");
    track(actions.updateStatutorySickPay, "loading");
    track(actions.updateStatutoryParentalBereavementPay, "loading");
    track(actions.updateStatutoryPaternityPay, "loading");
  }),
});

export const { resetState, companyVisited } = employeesSlice.actions;
