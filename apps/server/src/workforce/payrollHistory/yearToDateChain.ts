/**
 * Each payroll references the one its year to date continues from. A rejected or discarded run breaks this
 * chain, and a resent run can be missing from payrolls created meanwhile. Either would report a wrong year to
 * date to HMRC.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/recordId.ts";
import {
  LOCKED,
  OCCUPYING,
  PayrollBatches,
  RESURRECTABLE,
} from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { findPayrollsWithBatch, type PayrollWithBatch } from "./payrollOccupancy.ts";
import { paidInYears, priorAmong, taxYearStartOf } from "./priorPayrolls.ts";

/** Sets of payroll ids. */
export interface BrokenChains {
  /**
   * Payrolls whose year to date continues from a payroll that no longer precedes them, omits one that must be
   * resent first, or includes one whose run can't be sent.
   */
  moved: ReadonlySet<string>;
  /** Payrolls that are missing from a later payroll's year to date. */
  skipped: ReadonlySet<string>;
}

function idOf({ payroll }: PayrollWithBatch): string {
  return payroll._id.toHexString();
}

function priorIdOf({ payroll }: PayrollWithBatch): string | null | undefined {
  return payroll.payment.priorPayrollId;
}

/** Equal timestamps are ordered by id, because ids increase. */
function isMadeAfter(a: PayrollWithBatch, b: PayrollWithBatch): boolean {
  const [madeA, madeB] = [a.payroll.createdAt.getTime(), b.payroll.createdAt.getTime()];
  return madeA === madeB ? idOf(a) > idOf(b) : madeA > madeB;
}

export function isRejected({ batch }: PayrollWithBatch): boolean {
  return batch.submissionStatus === "rejected";
}

/** HMRC has it, or may have it. */
function isSent({ batch }: PayrollWithBatch): boolean {
  return LOCKED.includes(batch.submissionStatus ?? null);
}

/** HMRC has it for certain. */
const RECEIVED = ["pending", "accepted"] as const;

function isReceived({ batch }: PayrollWithBatch): boolean {
  return RECEIVED.some((status) => status === batch.submissionStatus);
}

/** Memoises `answer`: thousands of payrolls ask about the same few runs. */
function askedOnce(answer: (key: string) => boolean): (key: string) => boolean {
  const known = new Map<string, boolean>();
  return (key) => {
    const isSo = known.get(key) ?? answer(key);
    known.set(key, isSo);
    return isSo;
  };
}

class YearToDateChains {
  readonly #byId: ReadonlyMap<string, PayrollWithBatch>;
  readonly #ofRun: ReadonlyMap<string, PayrollWithBatch[]>;
  readonly #ofEmployee: ReadonlyMap<string, PayrollWithBatch[]>;
  /** Keyed by the id of the payroll that they continue from. */
  readonly #continuations: ReadonlyMap<string, PayrollWithBatch[]>;

  /** An unfinished run counts only if it is in `asked`. */
  constructor(payrolls: readonly PayrollWithBatch[], asked: readonly string[]) {
    const there = payrolls.filter(
      ({ batch }) => !batch.unfinished || asked.includes(batch.batchId),
    );
    this.#byId = new Map(payrolls.map((one) => [idOf(one), one]));
    this.#ofRun = groupBy(there, ({ batch }) => batch.batchId);
    this.#ofEmployee = groupBy(there, ({ payroll }) => payroll.employee.toHexString());
    this.#continuations = groupBy(there, (one) => priorIdOf(one) ?? "");
  }

  /**
   * A run is owed to HMRC if a sent run continues from it, directly or through other runs, for any employee.
   */
  readonly isOwed = askedOnce((key) => {
    const runs = new Set([key]);
    for (const run of runs) {
      const payrolls = this.#ofRun.get(run) ?? [];
      const later = payrolls.flatMap((one) => this.#continuations.get(idOf(one)) ?? []);
      if (later.some(isSent)) return true;
      for (const { batch } of later) runs.add(batch.batchId);
    }
    return false;
  });

  broken(key: string): BrokenChains {
    const payrolls = this.#chained(key);
    const rests = (one: PayrollWithBatch) =>
      this.#unsentBefore(one).some((run) => this.#isStuck(run));
    const moved = payrolls.filter((one) => this.#hasMoved(one) || rests(one));
    const skipped = payrolls.filter((one) => this.#isSkipped(one));
    return { moved: new Set(moved.map(idOf)), skipped: new Set(skipped.map(idOf)) };
  }

  /** Skips legacy payrolls that don't record their prior payroll. */
  #chained(key: string): PayrollWithBatch[] {
    return (this.#ofRun.get(key) ?? []).filter((one) => priorIdOf(one) !== undefined);
  }

  /**
   * True if the run can't be sent. Payrolls that depend on such a run are held back too: once HMRC had one,
   * the run couldn't be discarded either.
   */
  readonly #isStuck = askedOnce((key) => {
    const runs = new Set([key]);
    for (const run of runs) {
      const payrolls = this.#chained(run);
      if (payrolls.some((one) => this.#hasMoved(one) || this.#isSkipped(one))) return true;
      for (const before of payrolls.flatMap((one) => this.#unsentBefore(one))) runs.add(before);
    }
    return false;
  });

  /** The run of the prior payroll, unless HMRC has definitely received it. */
  #unsentBefore(one: PayrollWithBatch): string[] {
    const prior = this.#byId.get(priorIdOf(one) ?? "");
    return prior && !isReceived(prior) ? [prior.batch.batchId] : [];
  }

  #hasMoved(one: PayrollWithBatch): boolean {
    const earlier = this.#sameEmployee(one).filter((other) => isMadeAfter(one, other));
    const counting = earlier.filter((other) => !isRejected(other)).map(({ payroll }) => payroll);
    const prior = priorAmong(counting, one.payroll.payment.paymentDate);
    if (priorIdOf(one) !== (prior && prior._id.toHexString())) return true;
    return earlier.some(
      (other) =>
        isRejected(other) &&
        isSameYear(one, other) &&
        this.#passedAt(one, other) !== idOf(other) &&
        this.isOwed(other.batch.batchId),
    );
  }

  #isSkipped(one: PayrollWithBatch): boolean {
    return this.#sameEmployee(one).some((later) => {
      if (isRejected(later) || !isSameYear(one, later) || !isMadeAfter(later, one)) return false;
      const at = this.#passedAt(later, one);
      return at !== undefined && at !== idOf(one);
    });
  }

  #sameEmployee({ payroll }: PayrollWithBatch): PayrollWithBatch[] {
    return this.#ofEmployee.get(payroll.employee.toHexString()) ?? [];
  }

  /**
   * Follows the chain of `later` back to the time when `one` was created, and returns the payroll id there:
   * that of `one` if the chain includes it. Null if the chain starts later; undefined if a legacy or deleted
   * payroll makes it unknown.
   */
  #passedAt(later: PayrollWithBatch, one: PayrollWithBatch): string | null | undefined {
    let link = later;
    while (isMadeAfter(link, one)) {
      const priorId = priorIdOf(link);
      if (!priorId) return priorId;
      const prior = this.#byId.get(priorId);
      if (!prior || !isMadeAfter(link, prior)) return undefined;
      link = prior;
    }
    return idOf(link);
  }
}

function isSameYear(a: PayrollWithBatch, b: PayrollWithBatch): boolean {
  return taxYearStartOf(a.payroll) === taxYearStartOf(b.payroll);
}

const ANY_STATUS = [...OCCUPYING, ...RESURRECTABLE];

function payrollsOfRuns(companyId: AnyId, keys: readonly string[]): Promise<PayrollWithBatch[]> {
  const filter = { multiPayrollId: { $in: keys } };
  return findPayrollsWithBatch({ companyId, statuses: ANY_STATUS, filter });
}

/**
 * Loads the chains in these runs' tax years, for all employees paid by them or by a run that HMRC hasn't
 * definitely received.
 */
async function readChains(
  companyId: AnyId,
  asked: readonly string[],
  which: "all" | "later",
): Promise<YearToDateChains> {
  const unsent = await PayrollBatches.distinct("batchId", {
    company: companyId,
    submissionStatus: { $nin: RECEIVED },
  });
  const own = await payrollsOfRuns(companyId, asked);
  const years = own.flatMap(({ payroll }) => taxYearStartOf(payroll) ?? []);
  if (years.length === 0) return new YearToDateChains([], asked);
  const madeAt = own.map(({ payroll }) => payroll.createdAt.getTime());
  const employees = await Payrolls.distinct("employee", {
    company: companyId,
    multiPayrollId: { $in: [...asked, ...unsent] },
  });
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds: employees.map(String),
    statuses: ANY_STATUS,
    select: "payment.priorPayrollId",
    filter: {
      ...paidInYears(Math.min(...years), Math.max(...years)),
      ...(which === "later" && { createdAt: { $gte: new Date(Math.min(...madeAt)) } }),
    },
  });
  return new YearToDateChains(pairs, asked);
}

/** The given runs that must be sent to HMRC, and so can't be discarded. */
export async function owedToHmrc(
  companyId: AnyId,
  keys: readonly string[],
): Promise<ReadonlySet<string>> {
  if (keys.length === 0) return new Set();
  // Older payrolls can't continue from these runs.
  const chains = await readChains(companyId, keys, "later");
  return new Set(keys.filter((key) => chains.isOwed(key)));
}

export async function brokenChains(companyId: AnyId, key: string): Promise<BrokenChains> {
  const chains = await readChains(companyId, [key], "all");
  await nextTurn();
  return chains.broken(key);
}
