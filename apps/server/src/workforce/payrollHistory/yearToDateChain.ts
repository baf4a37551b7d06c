/**
 * Each payroll references the one its year to date continues from. A rejected or discarded run breaks this
 * chain, and a resent run can be missing from payrolls created meanwhile. Either would report a wrong year to
 * date to HMRC.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { type PaidPeriod, pickPriorPayroll } from "@quorvex/rules/calendar/priorPayroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import { groupBy } from "../../platform/groupBy.ts";
import { pick } from "../../platform/database/pick.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  LOCKED,
  OCCUPYING,
  PayrollBatches,
  RESURRECTABLE,
} from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import {
  type BasePayroll,
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredBatch,
  type StoredPayroll,
} from "./payrollOccupancy.ts";
import { paidInYears, taxYearStartOf } from "./priorPayrolls.ts";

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

/** A payroll as the chains compare it. Worked out once, because a large run makes very many comparisons. */
interface Link {
  id: string;
  employee: string;
  /** The id of the payroll that its year to date continues from; undefined for a legacy payroll. */
  priorId: string | null | undefined;
  madeAt: number;
  taxYearStart: number | null;
  /** As `pickPriorPayroll` reads it. */
  paid: PaidPeriod & { id: string };
  batch: StoredBatch;
}

const CHAIN_FIELDS = ["payment.priorPayrollId", "payment.period.taxYearStart"] as const;

type ChainPayroll = PayrollWithBatch<StoredPayroll<(typeof CHAIN_FIELDS)[number]>>;

function linkOf({ payroll, batch }: ChainPayroll): Link {
  const { priorPayrollId, paymentDate, period } = payroll.payment;
  const id = payroll._id.toHexString();
  return {
    id,
    employee: payroll.employee.toHexString(),
    priorId: priorPayrollId,
    madeAt: payroll.createdAt.getTime(),
    taxYearStart: taxYearStartOf(payroll),
    paid: { id, paymentDate, period, createdAt: payroll.createdAt },
    batch,
  };
}

/** Equal timestamps are ordered by id, because ids increase. */
function isMadeAfter(a: Link, b: Link): boolean {
  return a.madeAt === b.madeAt ? a.id > b.id : a.madeAt > b.madeAt;
}

export function isRejected({ batch }: Pick<PayrollWithBatch, "batch">): boolean {
  return batch.submissionStatus === "rejected";
}

/** HMRC has it, or may have it. */
function isSent({ batch }: Link): boolean {
  return LOCKED.includes(batch.submissionStatus ?? null);
}

/** HMRC has it for certain. */
const RECEIVED = ["pending", "accepted"] as const;

function isReceived({ batch }: Link): boolean {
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
  readonly #byId: ReadonlyMap<string, Link>;
  readonly #ofRun: ReadonlyMap<string, Link[]>;
  readonly #ofEmployee: ReadonlyMap<string, Link[]>;
  /** Keyed by the id of the payroll that they continue from. */
  readonly #continuations: ReadonlyMap<string, Link[]>;

  /** An unfinished run counts only if it is in `asked`. */
  constructor(payrolls: readonly ChainPayroll[], asked: readonly string[]) {
    const links = payrolls.map(linkOf);
    const there = links.filter(({ batch }) => !batch.unfinished || asked.includes(batch.batchId));
    this.#byId = new Map(links.map((link) => [link.id, link]));
    this.#ofRun = groupBy(there, ({ batch }) => batch.batchId);
    this.#ofEmployee = groupBy(there, ({ employee }) => employee);
    this.#continuations = groupBy(there, ({ priorId }) => priorId ?? "");
  }

  /**
   * A run is owed to HMRC if a sent run continues from it, directly or through other runs, for any employee.
   */
  readonly isOwed = askedOnce((key) => {
    const runs = new Set([key]);
    for (const run of runs) {
      const payrolls = this.#ofRun.get(run) ?? [];
      const later = payrolls.flatMap((one) => this.#continuations.get(one.id) ?? []);
      if (later.some(isSent)) return true;
      for (const { batch } of later) runs.add(batch.batchId);
    }
    return false;
  });

  broken(key: string): BrokenChains {
    const payrolls = this.#chained(key);
    const rests = (one: Link) => this.#unsentBefore(one).some((run) => this.#isStuck(run));
    const moved = payrolls.filter((one) => this.#hasMoved(one) || rests(one));
    const skipped = payrolls.filter((one) => this.#isSkipped(one));
    return {
      moved: new Set(moved.map(({ id }) => id)),
      skipped: new Set(skipped.map(({ id }) => id)),
    };
  }

  /** Skips legacy payrolls that don't record their prior payroll. */
  #chained(key: string): Link[] {
    return (this.#ofRun.get(key) ?? []).filter((one) => one.priorId !== undefined);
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
  #unsentBefore(one: Link): string[] {
    const prior = this.#byId.get(one.priorId ?? "");
    return prior && !isReceived(prior) ? [prior.batch.batchId] : [];
  }

  #hasMoved(one: Link): boolean {
    const earlier = this.#sameEmployee(one).filter((other) => isMadeAfter(one, other));
    const counting = earlier.filter((other) => !isRejected(other)).map(({ paid }) => paid);
    const prior = pickPriorPayroll(counting, one.paid.paymentDate);
    if (one.priorId !== (prior?.id ?? null)) return true;
    return earlier.some(
      (other) =>
        isRejected(other) &&
        isSameYear(one, other) &&
        this.#passedAt(one, other) !== other.id &&
        this.isOwed(other.batch.batchId),
    );
  }

  #isSkipped(one: Link): boolean {
    return this.#sameEmployee(one).some((later) => {
      if (isRejected(later) || !isSameYear(one, later) || !isMadeAfter(later, one)) return false;
      const at = this.#passedAt(later, one);
      return at !== undefined && at !== one.id;
    });
  }

  #sameEmployee({ employee }: Link): Link[] {
    return this.#ofEmployee.get(employee) ?? [];
  }

  /**
   * Follows the chain of `later` back to the time when `one` was created, and returns the payroll id there:
   * that of `one` if the chain includes it. Null if the chain starts later; undefined if a legacy or deleted
   * payroll makes it unknown.
   */
  #passedAt(later: Link, one: Link): string | null | undefined {
    let link = later;
    while (isMadeAfter(link, one)) {
      const priorId = link.priorId;
      if (!priorId) return priorId;
      const prior = this.#byId.get(priorId);
      if (!prior || !isMadeAfter(link, prior)) return undefined;
      link = prior;
    }
    return link.id;
  }
}

function isSameYear(a: Link, b: Link): boolean {
  return a.taxYearStart === b.taxYearStart;
}

const ANY_STATUS = [...OCCUPYING, ...RESURRECTABLE];

/** When the runs' payrolls were made, and in which tax years they were paid. */
async function datesOf(
  company: AnyId,
  keys: readonly string[],
): Promise<{ madeAt: number[]; years: number[] }> {
  const payrolls = await Payrolls.find({ company, multiPayrollId: { $in: keys } })
    .select("createdAt payment.paymentDate payment.period.taxYearStart")
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true)
    .lean<Pick<BasePayroll, "createdAt" | "payment">[]>();
  return {
    madeAt: payrolls.map(({ createdAt }) => createdAt.getTime()),
    years: payrolls.flatMap((payroll) => taxYearStartOf(payroll) ?? []),
  };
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
  const [unsent, { madeAt, years }] = await Promise.all([
    PayrollBatches.distinct("batchId", {
      company: companyId,
      submissionStatus: { $nin: RECEIVED },
    }),
    datesOf(companyId, asked),
  ]);
  if (years.length === 0) return new YearToDateChains([], asked);
  // `distinct` can't be sorted, and may read the company's whole history.
  const paid = await pick(Payrolls, ["employee"])
    .find({ company: companyId, multiPayrollId: { $in: [...asked, ...unsent] } })
    .sort({ multiPayrollId: 1 })
    .allowDiskUse(true);
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds: paid.map(({ employee }) => idText(employee)),
    statuses: ANY_STATUS,
    select: CHAIN_FIELDS,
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
