/** Hours that employers have entered on the phone and that aren't paid yet, or not rightly. */
import type { MobileHours, MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { daysPaidAfter } from "@quorvex/rules/hours/hoursWait";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import type { ImportContext } from "../importContext.ts";
import { importEmployees } from "../mapping/companyFacts.ts";
import { previewOf } from "../mapping/runMapping.ts";
import { readHoursWait } from "../../payrollHistory/hoursWaitInput.ts";
import { historyStart } from "../../payrollHistory/recentPayrolls.ts";
import { type RejectedPayment, rejectedPayments } from "../../payrollHistory/replacedPayrolls.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { countEntries, enteredCenti, entryTime, WAITING_FROM_PHONE } from "../phoneEntries.ts";
import { TimesheetError } from "../refusals.ts";
import { type Compared, type Unpaid, unpaidEntries } from "./unpaidEntries.ts";

type Entry = Pick<
  TimesheetImportEmployee,
  "importId" | "employeeId" | "name" | "entries" | "enteredAt"
> & { _id: Types.ObjectId };
type KnownEntry = Entry & Compared & { period: DayRange; isHourly: boolean };
type OpenEntry = Unpaid<KnownEntry>;
type PhoneImport = {
  _id: Types.ObjectId;
  period: ImportPeriod & { start: Day; end: Day };
  /** A pay run has taken the hours of an applied one. */
  status: "awaiting_review" | "applied";
};

/**
 * Hours that a run has taken can turn out to be paid twice, once somebody has put right which hours a payday pays. Nobody finds that out
 * after half a year.
 */
const COMPARED_DAYS = 183;

/** "now" if the payday is in the period, "earlier" if the period is over by then. */
function timeOf({ start, freq }: ImportPeriod, payDate: Day): "now" | "earlier" | null {
  if (!isOneOf(IMPORT_FREQS, freq) || !isDay(start)) return null;
  const current = periodRange(payDate, freq).start;
  if (current === start) return "now";
  return start < current ? "earlier" : null;
}

/** The same for all that the employer enters about one person and one period. */
const entryKey = ({ period }: PhoneImport, { employeeId }: Entry) =>
  `${String(employeeId)} ${period.start} ${period.end}`;

const isTaken = ({ status }: PhoneImport) => status === "applied";

/** Each search has an index of its own. */
async function importsToCompare(companyId: Types.ObjectId, payDate: Day): Promise<PhoneImport[]> {
  const { source } = WAITING_FROM_PHONE;
  const since = { $gte: addDays(payDate, -COMPARED_DAYS) };
  const searches = [
    WAITING_FROM_PHONE,
    { source, status: "applied", "period.start": since },
  ] as const;
  const found = await Promise.all(
    searches.map((search) =>
      TimesheetImports.find({ companyId, ...search })
        .select("period status")
        .sort({ createdAt: -1 })
        .lean<PhoneImport[]>(),
    ),
  );
  return found.flat();
}

/** Only typed hours can move to other days. Without this, half a year of everybody's hours would be read. */
async function peopleWithTypedHours(
  company: Types.ObjectId,
  taken: readonly PhoneImport[],
): Promise<Types.ObjectId[]> {
  const [first] = taken.map(({ period }) => period.start).toSorted();
  if (!first) return [];
  return (await Payrolls.distinct("employee", {
    company,
    "payment.paymentDate": { $gte: first },
    "payment.timesheetImportId": { $exists: false },
  })) as Types.ObjectId[];
}

/** What the employer said last of each person and period. Taken hours of earlier periods count only beside typed ones. */
async function newestEntries(
  company: Types.ObjectId,
  importOf: ReadonlyMap<string, PhoneImport>,
  isDue: (period: ImportPeriod) => boolean,
): Promise<Entry[]> {
  const earlier = [...importOf.values()].filter((imp) => isTaken(imp) && !isDue(imp.period));
  const others = [...importOf.values()].filter((imp) => !earlier.includes(imp));
  const idsOf = (imports: readonly PhoneImport[]) => ({ $in: imports.map(({ _id }) => _id) });
  const typed = await peopleWithTypedHours(company, earlier);
  const entries = await TimesheetImportEmployees.find({
    $or: [{ importId: idsOf(others) }, { importId: idsOf(earlier), employeeId: { $in: typed } }],
  })
    .select("importId employeeId name entries enteredAt")
    .sort({ name: 1, _id: 1 })
    .lean<Entry[]>();
  const newest = new Map<string, Entry>();
  for (const entry of entries) {
    const imp = importOf.get(String(entry.importId));
    const key = imp && entryKey(imp, entry);
    const other = key && newest.get(key);
    if (key && (!other || entryTime(other) <= entryTime(entry))) newest.set(key, entry);
  }
  const counting = new Set(newest.values());
  return entries.filter((entry) => counting.has(entry));
}

/** By import id: the entries that no later payment has settled. */
async function openEntries(
  { _id, hoursWait }: Pick<CompanyRecord, "_id" | "hoursWait">,
  imports: readonly PhoneImport[],
  payDate: Day,
): Promise<Map<string, OpenEntry[]>> {
  const importOf = new Map(imports.map((imp) => [String(imp._id), imp]));
  /** True for the hours that this payday pays. */
  const isDue = ({ start, freq }: ImportPeriod) =>
    isOneOf(IMPORT_FREQS, freq) && daysPaidAfter(hoursWait?.[freq], payDate, freq)?.start === start;
  const entries = await newestEntries(_id, importOf, isDue);
  const employees = await importEmployees(
    _id,
    entries.map(({ employeeId }) => employeeId),
  );
  const employeeOf = new Map(employees.map((employee) => [String(employee._id), employee]));
  const known = entries.flatMap((entry): KnownEntry[] => {
    const employee = employeeOf.get(String(entry.employeeId));
    const imp = importOf.get(String(entry.importId));
    if (!employee || !imp) return [];
    const { period } = imp;
    const isPaidSo = normaliseFreq(employee.payrollType) === period.freq;
    return [
      {
        ...entry,
        period,
        isHourly: employee.salaryType === "hourly",
        // Nobody can use 0 hours, and yet the run may have paid the usual ones.
        isTaken: isTaken(imp) && enteredCenti(entry) > 0,
        isDue: isPaidSo && isDue(period),
      },
    ];
  });
  const open = await unpaidEntries({ _id, hoursWait }, known, {
    periodOf: ({ period }) => period,
    payDate,
  });
  return groupBy(open, ({ importId }) => String(importId));
}

function periodAndPeople({ _id, period }: PhoneImport, entries: readonly Entry[]) {
  const { start, end, freq } = period;
  const people = entries.map((entry) => ({
    employeeId: entry.employeeId,
    name: entry.name,
    hours: enteredCenti(entry) / 100,
    enteredAt: entryTime(entry),
  }));
  return { importId: _id, period: { start, end, freq }, people };
}

/** False for somebody who has a salary by now, or who was paid other hours for the same days. */
const canImport = (entry: OpenEntry) =>
  entry.isHourly && !entry.isCorrection && enteredCenti(entry) > 0;

async function itemOf(imp: PhoneImport, open: readonly OpenEntry[]): Promise<MobileHours[]> {
  // Counted afresh, since an entry can come in at any moment.
  const { employees, applicable } = await countEntries(imp._id);
  if (applicable === 0) return [];
  const none = { unmatched: 0, errors: 0, warnings: 0 };
  const summary = { rows: employees, matched: employees, ...none, employees, applicable };
  return [{ ...periodAndPeople(imp, open.filter(canImport)), summary: previewOf(summary) }];
}

/** The run that replaces a rejected one can have another payday of the same period. */
function isReplacedOn(payDate: Day, { payroll }: RejectedPayment): boolean {
  const range = rangeOfPayroll(payroll);
  const isInPeriod = range !== null && range.start <= payDate && payDate <= range.end;
  return isInPeriod || payroll.payment.paymentDate === payDate;
}

/**
 * What the rejected runs took that a run on this payday replaces. Their hours can't be imported again while they exist, but
 * the new run should pay them.
 */
async function hoursOfRejectedRuns(
  companyId: Types.ObjectId,
  payDate: Day,
  newerEntries: readonly string[],
) {
  const runs = { payDate: { $gte: historyStart(payDate) } };
  const rejected = (await rejectedPayments(companyId, runs)).filter((one) =>
    isReplacedOn(payDate, one),
  );
  const unpaid = rejected.filter(({ isReplaced }) => !isReplaced);
  if (unpaid.length === 0) return [];
  const imports = await TimesheetImports.find({
    companyId,
    source: "mobile",
    status: "applied",
    // Of several rejected runs, the first has taken the hours.
    appliedBatchId: { $in: rejected.map(({ batch }) => batch._id) },
  })
    .select("period")
    .sort({ createdAt: -1 })
    .lean<PhoneImport[]>();
  const entries = await TimesheetImportEmployees.find({
    importId: { $in: imports.map(({ _id }) => _id) },
    employeeId: { $in: unpaid.map(({ payroll }) => payroll.employee) },
  })
    .select("importId employeeId name entries enteredAt")
    .sort({ name: 1, _id: 1 })
    .lean<Entry[]>();
  const entriesOf = groupBy(entries, ({ importId }) => String(importId));
  const known = new Set(newerEntries);
  return imports.flatMap((imp) => {
    const own = (entriesOf.get(String(imp._id)) ?? []).filter(
      (entry) => !known.has(entryKey(imp, entry)),
    );
    for (const entry of own) known.add(entryKey(imp, entry));
    return own.length > 0 ? [periodAndPeople(imp, own)] : [];
  });
}

export async function discoverMobile(
  { company }: ImportContext,
  { payDate, hoursWait }: { payDate?: unknown; hoursWait?: unknown },
): Promise<MobileHoursAnswer> {
  if (!isDay(payDate)) throw new TimesheetError("TIMESHEET_PAYDATE_INVALID");
  const said = { ...company.hoursWait, ...readHoursWait(hoursWait) };
  const imports = await importsToCompare(company._id, payDate);
  const due = imports.filter(({ period }) => timeOf({ ...period }, payDate));
  const open = await openEntries({ _id: company._id, hoursWait: said }, due, payDate);
  const timed = due.map((imp) => {
    const entries = open.get(String(imp._id)) ?? [];
    const isWaiting = !isTaken(imp);
    return {
      imp,
      isWaiting,
      time: timeOf(imp.period, payDate),
      // What a rejected run has taken isn't paid at all.
      entries: isWaiting ? entries : entries.filter(({ isCorrection }) => isCorrection),
    };
  });
  const itemsOf = async (wanted: "now" | "earlier") => {
    const items = timed.filter(({ isWaiting, time }) => isWaiting && time === wanted);
    return (await Promise.all(items.map(({ imp, entries }) => itemOf(imp, entries)))).flat();
  };
  const [items, earlier] = await Promise.all([itemsOf("now"), itemsOf("earlier")]);
  const notWorked = timed.flatMap(({ imp, entries }) => {
    const without = entries.filter((entry) => !canImport(entry));
    return without.length > 0 ? [periodAndPeople(imp, without)] : [];
  });
  const entered = timed.flatMap(({ imp, entries }) => entries.map((one) => entryKey(imp, one)));
  const rejected = await hoursOfRejectedRuns(company._id, payDate, entered);
  return { payDate, items, earlier, notWorked: [...notWorked, ...rejected] };
}
