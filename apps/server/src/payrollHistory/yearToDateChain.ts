/**
 * Each payroll names the one that its year to date goes on from. A rejected or discarded run breaks such a chain, and
 * a run that is sent again can be missing from the figures of those made meanwhile: HMRC would be told a wrong year.
 */
import type { RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { pickPriorPayroll } from "@quorvex/rules/calendar/priorPayroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter } from "mongoose";
import type { AnyId } from "../platform/recordId.ts";
import { LOCKED, OCCUPYING, RESURRECTABLE } from "../records/payrollBatches.ts";
import { byEmployee, findPayrollsWithBatch, type PayrollWithBatch } from "./payrollOccupancy.ts";
import { paidInYears, taxYearStartOf } from "./priorPayrolls.ts";

export interface ChainedPayroll {
  _id: RecordId;
  employee: RecordId;
  createdAt: StoredDate;
  payment: Pick<PayrollPayment, "paymentDate" | "period" | "priorPayrollId">;
}

/** Records that were made in the same moment go by their ids, which count up. */
function isMadeAfter(a: ChainedPayroll, b: ChainedPayroll): boolean {
  const [madeA, madeB] = [new Date(a.createdAt).getTime(), new Date(b.createdAt).getTime()];
  return madeA === madeB ? idText(a._id) > idText(b._id) : madeA > madeB;
}

/**
 * Where the chain of a later payroll passes the moment at which this one was made: at this one itself, if it goes on
 * from it. Null when the chain begins after it; undefined when an older or a deleted payroll leaves that open.
 */
function passedAt(
  later: ChainedPayroll,
  payroll: ChainedPayroll,
  byId: ReadonlyMap<string, ChainedPayroll>,
): string | null | undefined {
  let link = later;
  while (isMadeAfter(link, payroll)) {
    const { priorPayrollId } = link.payment;
    if (!priorPayrollId) return priorPayrollId;
    const prior = byId.get(priorPayrollId);
    if (!prior || !isMadeAfter(link, prior)) return undefined;
    link = prior;
  }
  return idText(link._id);
}

function priorOf(payroll: ChainedPayroll, earlier: readonly PayrollWithBatch[]): string | null {
  const dated = earlier.map(({ payroll: { _id, createdAt, payment } }) => {
    const { paymentDate, period } = payment;
    return { _id, createdAt, paymentDate, period };
  });
  const prior = pickPriorPayroll(dated, payroll.payment.paymentDate);
  return prior && idText(prior._id);
}

interface YearBefore {
  /** It no longer goes on from the payroll that comes before it now, or one of those in `restsOn` doesn't. */
  hasMoved: boolean;
  /** Those that HMRC hasn't got for certain, although their amounts are in its year to date. */
  restsOn: PayrollWithBatch[];
}

function yearBefore(payroll: ChainedPayroll, counting: readonly PayrollWithBatch[]): YearBefore {
  const restsOn: PayrollWithBatch[] = [];
  let link = payroll;
  for (;;) {
    const { priorPayrollId } = link.payment;
    if (priorPayrollId === undefined) return { hasMoved: false, restsOn };
    const earlier = counting.filter((pair) => isMadeAfter(link, pair.payroll));
    const prior = priorOf(link, earlier);
    if (prior !== priorPayrollId) return { hasMoved: true, restsOn };
    const before = earlier.find((pair) => idText(pair.payroll._id) === prior);
    const status = before?.batch.submissionStatus;
    if (!before || status === "accepted" || status === "pending") {
      return { hasMoved: false, restsOn };
    }
    restsOn.push(before);
    link = before.payroll;
  }
}

/** A run that is being taken back is gone for those that would be sent with it in their year to date. */
function counts({ batch }: PayrollWithBatch): boolean {
  return OCCUPYING.includes(batch.submissionStatus ?? null) && !batch.unfinished;
}

interface Place<T> extends YearBefore {
  payroll: T;
  /** Payrolls of the year that were made later, with this one in their year to date. */
  continuedBy: PayrollWithBatch[];
  /** Those that count, and are without it. */
  skippedBy: PayrollWithBatch[];
  /** Those that HMRC has rejected, and that its own year to date is without. */
  withoutRejected: PayrollWithBatch[];
}

function placeOf<T extends ChainedPayroll>(
  payroll: T,
  others: readonly PayrollWithBatch[],
): Place<T> {
  const counting = others.filter(counts);
  const isLater = (pair: PayrollWithBatch) => isMadeAfter(pair.payroll, payroll);
  const ofTheYear = others.filter(
    (pair) => taxYearStartOf(pair.payroll) === taxYearStartOf(payroll),
  );
  const later = ofTheYear.filter((pair) => isLater(pair) && !pair.batch.unfinished);
  const rejected = ofTheYear.filter(
    (pair) => !isLater(pair) && pair.batch.submissionStatus === "rejected",
  );
  const known = [payroll, ...others.map((pair) => pair.payroll)];
  const byId = new Map(known.map((one) => [idText(one._id), one]));
  const passed = later.map((pair) => ({ pair, at: passedAt(pair.payroll, payroll, byId) }));
  const id = idText(payroll._id);
  return {
    payroll,
    ...yearBefore(payroll, counting),
    continuedBy: passed.flatMap(({ pair, at }) => (at === id ? [pair] : [])),
    skippedBy: passed.flatMap(({ pair, at }) =>
      at === undefined || at === id || !counts(pair) ? [] : [pair],
    ),
    withoutRejected: rejected.filter(
      (pair) => passedAt(payroll, pair.payroll, byId) !== idText(pair.payroll._id),
    ),
  };
}

/** The places of one run's payrolls among all others of their employees and tax years. */
async function placesOf<T extends ChainedPayroll>(
  companyId: AnyId,
  payrolls: readonly T[],
  which: QueryFilter<Payroll> = {},
): Promise<Place<T>[]> {
  const years = payrolls.flatMap((payroll) => taxYearStartOf(payroll) ?? []);
  if (years.length === 0) return [];
  const own = new Set(payrolls.map(({ _id }) => idText(_id)));
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds: payrolls.map(({ employee }) => idText(employee)),
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: "payment.priorPayrollId",
    filter: { ...paidInYears(Math.min(...years), Math.max(...years)), ...which },
  });
  const others = byEmployee(
    pairs.filter(({ payroll }) => !own.has(idText(payroll._id))),
    ({ payroll }) => payroll.employee,
  );
  return payrolls.map((payroll) => placeOf(payroll, others.get(idText(payroll.employee)) ?? []));
}

async function payrollsOfKey(companyId: AnyId, key: string): Promise<ChainedPayroll[]> {
  const run = await findPayrollsWithBatch({
    companyId,
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: "payment.priorPayrollId",
    filter: { multiPayrollId: key },
  });
  return run.map(({ payroll }) => payroll);
}

/** Later payrolls whose year to date holds one of these. */
async function continuationsOf(
  companyId: AnyId,
  payrolls: readonly ChainedPayroll[],
): Promise<PayrollWithBatch[]> {
  const madeAt = payrolls.map(({ createdAt }) => new Date(createdAt).getTime());
  // Nothing that is older goes on from them.
  const places = await placesOf(companyId, payrolls, {
    createdAt: { $gte: new Date(Math.min(...madeAt)) },
  });
  return places.flatMap(({ continuedBy }) => continuedBy);
}

/**
 * Whether HMRC has to get these payrolls, so that they can't be discarded: one that it has holds them in its year to
 * date, or one in a run that it has to get for the sake of somebody else. `seen` are the ids of those looked at before.
 */
export async function areOwedToHmrc(
  companyId: AnyId,
  payrolls: readonly ChainedPayroll[],
  seen = new Set<string>(),
): Promise<boolean> {
  const later = await continuationsOf(companyId, payrolls);
  if (later.some(({ batch }) => LOCKED.includes(batch.submissionStatus ?? null))) return true;
  for (const { _id } of [...payrolls, ...later.map(({ payroll }) => payroll)])
    seen.add(idText(_id));
  for (const key of new Set(later.map(({ batch }) => batch.batchId))) {
    // There are hardly ever more than a few that nobody has sent yet, and they pay mostly the same people.
    // eslint-disable-next-line no-await-in-loop
    const run = await payrollsOfKey(companyId, key);
    const others = run.filter(({ _id }) => !seen.has(idText(_id)));
    // eslint-disable-next-line no-await-in-loop
    if (others.length > 0 && (await areOwedToHmrc(companyId, others, seen))) return true;
  }
  return false;
}

/** Of runs that HMRC has rejected the keys of those that have to be sent again all the same. */
export async function owedToHmrc(
  companyId: AnyId,
  rejected: readonly PayrollWithBatch[],
): Promise<ReadonlySet<string>> {
  const owed = new Set<string>();
  for (const key of new Set(rejected.map(({ batch }) => batch.batchId))) {
    // There are hardly ever any.
    // eslint-disable-next-line no-await-in-loop
    const payrolls = await payrollsOfKey(companyId, key);
    // eslint-disable-next-line no-await-in-loop
    if (await areOwedToHmrc(companyId, payrolls)) owed.add(key);
  }
  return owed;
}

export interface BrokenChains<T> {
  /**
   * Their year to date goes on from another payroll than the one that comes before them now, or before one of those; or
   * it is without one that has to be sent again first, or holds one whose run can't be sent because of somebody else.
   */
  moved: T[];
  /** They are missing from the year to date of a later payroll. */
  skipped: T[];
}

interface Judged {
  /** By the key of a run whether its chains are broken. */
  runs: Map<string, boolean>;
  /** The ids of payrolls that need no second look. */
  payrolls: Set<string>;
}

/** Had HMRC a payroll that rests on a broken run, that run could neither be sent nor discarded any more. */
async function judgeRuns(
  companyId: AnyId,
  restsOn: readonly PayrollWithBatch[],
  judged: Judged,
): Promise<void> {
  for (const { payroll } of restsOn) judged.payrolls.add(idText(payroll._id));
  for (const key of new Set(restsOn.map(({ batch }) => batch.batchId))) {
    if (judged.runs.has(key)) continue;
    // eslint-disable-next-line no-await-in-loop
    const payrolls = await payrollsOfKey(companyId, key);
    const others = payrolls.filter(({ _id }) => !judged.payrolls.has(idText(_id)));
    // eslint-disable-next-line no-await-in-loop
    const { moved, skipped } = await brokenChains(companyId, others, judged);
    judged.runs.set(key, moved.length + skipped.length > 0);
  }
}

/** Looks at the payrolls of one run. Those from before the prior payroll was kept pass. */
export async function brokenChains<T extends ChainedPayroll>(
  companyId: AnyId,
  payrolls: readonly T[],
  judged: Judged = { runs: new Map(), payrolls: new Set() },
): Promise<BrokenChains<T>> {
  const chained = payrolls.filter(({ payment }) => payment.priorPayrollId !== undefined);
  const places = await placesOf(companyId, chained);
  const owed = await owedToHmrc(
    companyId,
    places.flatMap(({ withoutRejected }) => withoutRejected),
  );
  await judgeRuns(
    companyId,
    places.flatMap(({ restsOn }) => restsOn),
    judged,
  );
  const isMoved = ({ hasMoved, restsOn, withoutRejected }: Place<T>) =>
    hasMoved ||
    restsOn.some(({ batch }) => judged.runs.get(batch.batchId)) ||
    withoutRejected.some(({ batch }) => owed.has(batch.batchId));
  return {
    moved: places.flatMap((place) => (isMoved(place) ? [place.payroll] : [])),
    skipped: places.flatMap(({ payroll, skippedBy }) => (skippedBy.length > 0 ? [payroll] : [])),
  };
}
