/** Parses the HMRC fields of a leave record, as sent by a client, into their stored form. */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { toYmd } from "../calendar/days.ts";
import { toPenny } from "../money/pounds.ts";
import { parseMoneyInput } from "../money/moneyInput.ts";
import { isoDateInput } from "../rti/dateInput.ts";

/** In pounds a week. */
const MAX_MANUAL_EARNINGS = 100_000;

export type LeaveInput = Pick<
  StatutoryLeaveRecord,
  "relevantDate" | "birthDate" | "paidBefore" | "basis" | "sameAs" | "manualAwe"
>;

/** What clients send; any other key is ignored. */
export type SentLeaveInput = { readonly [Field in keyof LeaveInput]?: unknown };

/** Returns the value to store, or undefined if the input is invalid. */
type Reader = (value: unknown, type: StatutoryLeaveType) => string | number | null | undefined;

function isEmpty(value: unknown): boolean {
  return value === null || value === "";
}

/** Parses manually entered average earnings, to the penny. Null if empty, undefined if invalid. */
export function readManualEarnings(value: unknown): number | null | undefined {
  if (value === undefined || isEmpty(value)) return null;
  const amount = parseMoneyInput(value);
  return amount.ok && amount.value <= MAX_MANUAL_EARNINGS ? toPenny(amount.value) : undefined;
}

/** `isoDateInput` refuses the years before 1000, such as a mistyped 0026. */
function readDate(value: unknown) {
  return isEmpty(value) ? null : (isoDateInput(toYmd(value)) ?? undefined);
}

function readBasis(value: unknown, type: StatutoryLeaveType) {
  if (type !== "spp" && type !== "shpp") return undefined;
  return isEmpty(value) ? "birth" : (["birth", "adoption"] as const).find((one) => one === value);
}

function readSameAs(value: unknown, type: StatutoryLeaveType) {
  if (type !== "sncp") return undefined;
  return isEmpty(value) ? "" : (["smp", "sap", "spp"] as const).find((one) => one === value);
}

const READERS: Readonly<Record<keyof LeaveInput, Reader>> = {
  relevantDate: readDate,
  birthDate: readDate,
  paidBefore: readDate,
  basis: readBasis,
  sameAs: readSameAs,
  manualAwe: readManualEarnings,
};

/** The fields that were sent, in their stored form. Null if any of them is invalid. */
export function readLeaveInput(type: StatutoryLeaveType, sent: SentLeaveInput): LeaveInput | null {
  const stored: [string, unknown][] = [];
  for (const [field, read] of Object.entries(READERS)) {
    const value = sent[field as keyof LeaveInput];
    if (value === undefined) continue;
    const readable = read(value, type);
    if (readable === undefined) return null;
    stored.push([field, readable]);
  }
  return Object.fromEntries(stored);
}
