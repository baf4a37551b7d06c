/** An employer enters an hourly employee's hours. They wait as an import for the payroll team; no payroll is written. */
import {
  type HoursOptions,
  type HoursPeriod,
  type HoursPeriodType,
  MAX_PERIOD_HOURS,
  type SavedHours,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { MaybeRepeated } from "@quorvex/contracts/api/route";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { normaliseFreq, periodRange, wholePeriodBefore } from "@quorvex/rules/calendar/payPeriods";
import type { Types } from "mongoose";
import { fullName } from "../../../core/audit/actor.ts";
import { clock } from "../../../platform/clock.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import {
  findSentHours,
  savePhoneEntry,
  WAITING_FROM_PHONE,
} from "../../../workforce/hoursImport/phoneEntries.ts";
import { employeeKey, limitHours } from "../frame/rateLimits.ts";
import { found, refusal } from "../frame/refusals.ts";
import { findEmployee } from "./staff.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const PERIOD_TYPES = {
  W1: "week",
  W2: "period",
  W4: "period",
  M1: "month",
} as const satisfies Record<string, HoursPeriodType>;
const PERIOD_SOURCES = {
  this: { arrears: 0, source: "tax" },
  last: { arrears: 1, source: "taxPrevious" },
} as const;

export type EntryFrequency = keyof typeof PERIOD_TYPES;

function entryFrequency(payrollType: unknown): EntryFrequency | null {
  const freq = normaliseFreq(payrollType);
  return freq && freq in PERIOD_TYPES ? (freq as EntryFrequency) : null;
}

export function hoursPeriods(freq: EntryFrequency, today: Day): HoursPeriod[] {
  const current = periodRange(today, freq);
  const previous = wholePeriodBefore(current, freq);
  return [
    { key: "this", start: current.start, end: current.end },
    { key: "last", start: previous.start, end: previous.end },
  ];
}

/** The period that the phone showed. The form can have been opened yesterday. */
function shownPeriod(
  freq: EntryFrequency,
  { periodKey, periodStart }: { periodKey?: unknown; periodStart?: unknown },
): HoursPeriod | undefined {
  const today = clock.today();
  const offered = hoursPeriods(freq, today);
  // Phones of earlier releases send only the key.
  if (!periodStart) return offered.find(({ key }) => key === periodKey);
  return [...offered, ...hoursPeriods(freq, addDays(today, -1))].find(
    ({ start }) => start === periodStart,
  );
}

/** Hundredths of an hour. */
export function hoursToCenti(hours: unknown): number {
  const text = typeof hours === "number" ? String(hours) : textIn(hours).trim();
  if (!/^\d{1,3}(?:\.\d{1,2})?$/u.test(text))
    throw refusal("invalidFields", { fields: { hours: "invalid" } });
  if (Number(text) > MAX_PERIOD_HOURS)
    throw refusal("invalidFields", { fields: { hours: "range" } });
  return Math.round(Number(text) * 100);
}

/** Includes hours that a pay run has taken: whoever adds the last days to them enters the period's total. */
async function withEnteredHours(
  { companyId }: MobileLink,
  employeeId: Types.ObjectId,
  freq: EntryFrequency,
  period: HoursPeriod,
): Promise<HoursPeriod> {
  const { source, status } = WAITING_FROM_PHONE;
  const imports = await TimesheetImports.find({
    companyId,
    source,
    status: { $in: [status, "applied"] },
    "period.freq": freq,
    "period.start": period.start,
  })
    .select("_id")
    .lean();
  const entered = await TimesheetImportEmployees.findOne({
    importId: { $in: imports.map(({ _id }) => _id) },
    employeeId,
  })
    .sort({ enteredAt: -1, _id: -1 })
    .select("entries")
    .lean();
  const centi = entered?.entries.find(({ kind }) => kind === "normal")?.centi;
  return { ...period, hours: typeof centi === "number" ? centi / 100 : null };
}

export async function hoursOptions(link: MobileLink, employeeId: string): Promise<HoursOptions> {
  const { _id, salaryType = "", payrollType = "" } = await findEmployee(link, employeeId);
  const employee: Omit<HoursOptions, "periodType" | "periods"> = {
    employeeId: String(_id),
    salaryType,
    payFrequency: payrollType,
  };
  const freq = entryFrequency(payrollType);
  if (!freq) return { ...employee, periodType: null, periods: [] };
  const offered = hoursPeriods(freq, clock.today());
  const periods =
    salaryType === "hourly"
      ? await Promise.all(offered.map((period) => withEnteredHours(link, _id, freq, period)))
      : offered;
  return { ...employee, periodType: PERIOD_TYPES[freq], periods };
}

function savedHours(
  employeeId: Types.ObjectId,
  { key, start, end }: HoursPeriod,
  centi: number,
): SavedHours {
  return {
    employeeId: String(employeeId),
    periodKey: key,
    period: { start, end },
    hours: centi / 100,
    applicable: centi > 0,
  };
}

async function findRepeated(
  { companyId }: MobileLink,
  { _id, payrollType }: { _id: Types.ObjectId; payrollType?: string },
  clientId: string | undefined,
): Promise<(SavedHours & MaybeRepeated) | null> {
  const sent = clientId && (await findSentHours(companyId, _id, clientId));
  if (!sent) return null;
  const { start, end, centi } = sent;
  const freq = entryFrequency(payrollType);
  const current = freq && periodRange(clock.today(), freq);
  return {
    ...savedHours(_id, { key: current?.start === start ? "this" : "last", start, end }, centi),
    isRepeat: true,
  };
}

interface SentHours {
  periodKey?: unknown;
  periodStart?: unknown;
  hours?: unknown;
  clientId?: unknown;
}

export async function saveHours(
  link: MobileLink,
  employeeId: string,
  entry: SentHours,
): Promise<SavedHours & MaybeRepeated> {
  const employee = await findEmployee(link, employeeId);
  const repeated = await findRepeated(link, employee, sendIdOf(entry.clientId));
  const { accountId } = link;
  return (
    repeated ??
    limitHours(employeeKey(accountId, employee._id), () => storeHours(link, employee, entry))
  );
}

async function storeHours(
  link: MobileLink,
  employee: Awaited<ReturnType<typeof findEmployee>>,
  entry: SentHours,
): Promise<SavedHours> {
  const clientId = sendIdOf(entry.clientId);
  if (employee.salaryType !== "hourly") throw refusal("notHourly");
  const freq = entryFrequency(employee.payrollType);
  if (!freq) throw refusal("frequencyUnsupported");
  const period = shownPeriod(freq, entry);
  if (!period) throw refusal("invalidFields", { fields: { periodKey: "invalid" } });
  const centi = hoursToCenti(entry.hours);
  const { agentId } = found(
    await companyReadModel().findById(link.companyId).select("agentId").lean(),
  );
  const { key, start, end } = period;
  await savePhoneEntry(
    {
      companyId: link.companyId,
      agentId,
      uploadedBy: link.accountId,
      period: { freq, start, end, ...PERIOD_SOURCES[key] },
    },
    {
      employeeId: employee._id,
      name: fullName(employee),
      centi,
      sends: clientId ? [{ clientId, centi }] : [],
    },
  );
  return savedHours(employee._id, period, centi);
}
