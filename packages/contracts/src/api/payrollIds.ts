/** Payroll IDs: an account's and a company's numbering settings, ID checks, and one employee's ID. */
import type {
  BulkCheck,
  FpsPayId,
  NumberingFormat,
  NumberingPreview,
  NumberingSettings,
  PayIdReason,
  PayrollIdSeries,
  PayrollIdState,
  ShownOwner,
  StoredNumbering,
} from "../payrollIds.ts";
import { route, type Success } from "./route.ts";

/** Where the settings in force come from. */
export type NumberingSource = "company" | "agent" | "builtin";

export interface NumberingDefaults {
  defaults: StoredNumbering | null;
  builtin: NumberingSettings;
}

export interface NumberingView {
  /** Null if the company has no settings of its own. */
  own: StoredNumbering | null;
  effective: NumberingSettings;
  from: NumberingSource;
  preview: NumberingPreview;
  canEdit: boolean;
}

export type TypedIdCheck =
  | { ok: true; id: string }
  | { ok: false; reason: PayIdReason; bad: string }
  | { ok: false; reason: "taken"; owner: ShownOwner | null };

/** Only a suggestion: the number is reserved when the employee is saved. */
export interface SuggestedPayrollId {
  prefix: string;
  nextNumber: number;
  payrollId: string;
  ambiguous: boolean;
  auto: boolean;
  format: NumberingFormat;
  settingsFrom: NumberingSource;
  candidates: Omit<PayrollIdSeries, "key">[];
}

export interface PayrollIdChange {
  newId?: string;
  /**
   * "change" (the default): a real change. "correctPrevious": the ID copied from earlier software was
   * wrong, and `newId` is the one that HMRC holds. "unknownPrevious": HMRC holds an ID that is lost.
   */
  mode?: "change" | "correctPrevious" | "unknownPrevious";
  reason: string;
  confirmFirstMonth?: boolean;
  /** The ID that the user saw. */
  expectedId?: string;
}

export interface PayrollIdChanged {
  payrollId: string;
  state: PayrollIdState;
  nextFps: FpsPayId;
  /** How many pay runs must be checked again before they are sent. */
  draftedRuns: number;
}

export const payrollIdsApi = {
  defaults: route("GET", "/companies/payroll-id-defaults").typed<{
    response: Success<NumberingDefaults>;
  }>(),
  /** Null removes the defaults. */
  setDefaults: route("PUT", "/companies/payroll-id-defaults").typed<{
    body: { defaults: Partial<NumberingSettings> | null };
    response: Success<NumberingDefaults>;
  }>(),
  settings: route("GET", "/companies/:companyId/payroll-id-settings").typed<{
    response: Success<NumberingView>;
  }>(),
  setSettings: route("PUT", "/companies/:companyId/payroll-id-settings").typed<{
    body: { settings: Partial<NumberingSettings>; nextNumber?: number | string | null };
    response: Success<NumberingView>;
  }>(),
  resetSettings: route("DELETE", "/companies/:companyId/payroll-id-settings").typed<{
    response: Success<NumberingView>;
  }>(),
  /** `extraIds` count as used. */
  preview: route("POST", "/companies/:companyId/payroll-id-settings/preview", {
    maxValues: 50_000,
    longLists: ["extraIds"],
  }).reading<{
    body: { settings: Partial<NumberingSettings>; count?: number; extraIds?: string[] };
    response: Success<{ settings: NumberingSettings; preview: NumberingPreview }>;
  }>(),
  /** The IDs of `employeeId` don't count as taken. `isMoving` is for somebody from other payroll software. */
  check: route("GET", "/companies/:companyId/payroll-id-check").typed<{
    query: { id: string; employeeId?: string; isMoving?: boolean };
    response: Success<TypedIdCheck>;
  }>(),
  checkBulk: route("POST", "/companies/:companyId/payroll-id-check-bulk", {
    maxValues: 12_000,
    longLists: ["ids", "nicNumbers"],
  }).reading<{
    body: { ids?: string[]; nicNumbers?: string[]; isMoving?: boolean };
    response: Success<BulkCheck>;
  }>(),
  next: route("GET", "/employees/company/:companyId/next-payroll-id").typed<{
    response: Success<SuggestedPayrollId>;
  }>(),
  /** Null if the employee was deleted during the request. */
  state: route("GET", "/employees/:id/payroll-id").typed<{
    response: Success<PayrollIdState | null>;
  }>(),
  change: route("PUT", "/employees/:id/payroll-id").typed<{
    body: PayrollIdChange;
    response: Success<PayrollIdChanged>;
  }>(),
  /** The user has checked that an abandoned submission never reached HMRC. */
  confirmNotReceived: route("POST", "/employees/:id/payroll-id/not-received").typed<{
    body: { confirmNotReceived: true; reason: string };
    response: Success<PayrollIdState | null>;
  }>(),
};
