/**
 * Off-payroll workers (IR35, RTI data item 208): taxed like employees, but their intermediary is responsible
 * for statutory pay, loans and pension.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { StatusRefusal } from "@quorvex/contracts/refusal";

/**
 * The order here is the order in which openStatutoryRecords lists its results. The satisfies
 * clause stops compilation if a name is not a key of Employee, while as const keeps the literal
 * names from which the type below is derived.
 */
export const STATUTORY_RECORD_FIELDS = [
  "statutorySickPay",
  "statutoryMaternityPay",
  "statutoryPaternityPay",
  "statutoryAdoptionPay",
  "sharedParentalPay",
  "statutoryParentalBereavementPay",
  "statutoryNeonatalCarePay",
] as const satisfies readonly (keyof Employee)[];
export type StatutoryRecordField = (typeof STATUTORY_RECORD_FIELDS)[number];

const REFUSALS = {
  OFF_PAYROLL_INVALID: {
    status: 400,
    tr: "IR35 (off-payroll) alanı yalnızca evet/hayır olabilir.",
    en: "The off-payroll field must be true or false.",
  },
  OFF_PAYROLL_STATUTORY_NOT_ALLOWED: {
    status: 400,
    tr: "IR35 (off-payroll) çalışanına yasal ödeme (SSP, SMP, SPP, SAP, ShPP, SPBP, SNCP) girilemez; hak aracı şirkettedir.",
    en: "Statutory payments (SSP, SMP, SPP, SAP, ShPP, SPBP, SNCP) cannot be entered for an off-payroll worker; entitlement sits with the intermediary.",
  },
  OFF_PAYROLL_STATUTORY_OPEN: {
    status: 409,
    tr: "Önce çalışanın açık yasal ödeme kayıtlarını kapatın veya silin, sonra IR35 işaretini açın.",
    en: "Close or delete the open statutory payment records before marking the worker as off-payroll.",
  },
} as const;

/**
 * Joins the fixed status and both texts to the caller's detail, so a refusal with the same code
 * carries the same wording wherever it is raised.
 */
export function offPayrollError(code: keyof typeof REFUSALS, detail: string): StatusRefusal {
  return { code, ...REFUSALS[code], detail };
}

export type OffPayrollFlag =
  /** Without a value the stored flag stays. */
  { ok: true; value?: boolean } | { ok: false; code: "OFF_PAYROLL_INVALID" };

/**
 * Matching is exact: null, an empty string, 1 and "True" are all refused. Only undefined means
 * that the field was not sent, which callers must keep apart from false.
 */
export function parseOffPayrollFlag(sent: unknown): OffPayrollFlag {
  if (sent === undefined) return { ok: true };
  if (sent === true || sent === "true") return { ok: true, value: true };
  if (sent === false || sent === "false") return { ok: true, value: false };
  return { ok: false, code: "OFF_PAYROLL_INVALID" };
}

/**
 * Strict on purpose of the type guard: a record that holds the string "true" does not count, so
 * input has to go through parseOffPayrollFlag before it is stored.
 */
export function isOffPayroll(
  employee: { offPayrollWorker?: unknown } | null | undefined,
): employee is { offPayrollWorker: true } {
  return employee?.offPayrollWorker === true;
}

type StatutoryRecords = Partial<Record<StatutoryRecordField, { status?: boolean | null } | null>>;

/**
 * A record is open only while its status is exactly true. A missing record, a null one and a null
 * status count as closed, and without an employee the list is empty.
 */
export function openStatutoryRecords(
  employee: StatutoryRecords | null | undefined,
): StatutoryRecordField[] {
  return STATUTORY_RECORD_FIELDS.filter((field) => employee?.[field]?.status === true);
}
