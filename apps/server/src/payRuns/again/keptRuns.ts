/** The discarded runs that are being made again, and the end of their keeping. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { RecordId } from "@quorvex/contracts/employee";
import type { KeptImport, KeptPayment } from "@quorvex/contracts/keptPayRun";
import type { Day } from "@quorvex/contracts/payPeriod";
import { leftOutIssues } from "@quorvex/rules/hoursImport/totals/buildApply";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { notesOf } from "@quorvex/rules/hoursImport/beside/rowNotes";
import type { Request } from "express";
import type { Desktop } from "../../core/access/clientRevision.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import { type KeptPayRun, KeptPayRuns } from "../../records/payRuns/keptPayRuns.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { linedPayFor } from "../../workforce/hoursImport/reads/earlierClients.ts";
import { refusedPeople } from "../../workforce/hoursImport/reads/refusedPeople.ts";
import { peopleWithoutRecord } from "../../workforce/hoursImport/reads/withoutRecord.ts";
import { openKeptRuns } from "../../workforce/payrollHistory/openKeptRuns.ts";
import { scopeOfPath } from "../runFrame.ts";

const log = logFor("pay run");
const MOST_NAMES = 20;
const NOT_KEPT = "Bordro tutarları bulunamadı / The pay run's amounts were not found";

export const getKeptRuns = routeHandler<typeof payrollApi.keptRuns>(
  "pay runs being made again",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const kept = await openKeptRuns(scope.company._id);
    const runs = kept.map(({ _id, payDate, createdAt, payments }) => ({
      _id: String(_id),
      payDate,
      createdAt,
      count: payments.length,
      names: payments.slice(0, MOST_NAMES).map(({ name }) => name),
    }));
    return res.json({ success: true, data: { runs } });
  },
);

/** The new run's review repeats what the files have and the discarded run left out, and knows the days of the hours. */
async function withImportFacts({
  company,
  imports,
  payments,
}: Pick<KeptPayRun, "company" | "imports" | "payments">): Promise<KeptImport[]> {
  if (imports.length === 0) return [];
  const ids = imports.map(({ importId }) => importId);
  const [stored, people] = await Promise.all([
    pick(TimesheetImports, ["period", "source"]).find({ _id: { $in: ids } }),
    pick(TimesheetImportEmployees, [
      "importId",
      "employeeId",
      "name",
      "entries",
      "issues",
      "unreadNumbers",
      "applicable",
    ]).find({ importId: { $in: ids } }),
  ]);
  const byId = new Map(stored.map((one) => [String(one._id), one]));
  const ofImport = groupBy(people, ({ importId }) => String(importId));
  const importsOf = new Map(
    payments.map(({ employeeId, timesheetImportId, payment: { hourLines } }) => [
      employeeId,
      importIdsOf({ timesheetImportId, hourLines }),
    ]),
  );
  return Promise.all(
    imports.map(async (one) => {
      const everybody = ofImport.get(one.importId) ?? [];
      const notes = notesOf(everybody);
      const leftOut = everybody.flatMap((totals) => {
        const employeeId = String(totals.employeeId);
        const isPaid = importsOf.get(employeeId)?.includes(one.importId) === true;
        return leftOutIssues(totals, isPaid).map(({ code, level, params }) => ({
          employeeId,
          name: totals.name,
          code,
          level,
          params,
        }));
      });
      const { _id, source, period: { start, end } = {} } = byId.get(one.importId) ?? {};
      const [withoutRecord, refused] =
        _id && source === "file"
          ? await Promise.all([peopleWithoutRecord(_id), refusedPeople(company, _id)])
          : [[], []];
      leftOut.push(...refused);
      return {
        ...one,
        ...(start && end && { period: { start, end } }),
        ...(leftOut.length > 0 && { leftOut }),
        ...(withoutRecord.length > 0 && { withoutRecord }),
        ...(notes.length > 0 && { notes }),
      };
    }),
  );
}

function paymentFor(desktop: Desktop, one: KeptPayment): KeptPayment {
  const { payment, additions = {} } = one;
  if (!payment.hourLines) return one;
  const pay = linedPayFor(desktop, { hourLines: payment.hourLines, additions });
  return {
    ...one,
    additions: pay.additions,
    payment: { ...payment, hourLines: pay.hourLines },
  };
}

export const getKeptRun = routeHandler<typeof payrollApi.keptRun>(
  "pay run being made again",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const kept = await KeptPayRuns.findOne(ofPath(req, scope.company._id)).lean();
    if (!kept) return refusedInWords(404, NOT_KEPT);
    const { company: _company, expiresAt: _until, publishHold: _hold, ...run } = kept;
    const imports = await withImportFacts({ ...run, company: scope.company._id });
    const payments = run.payments.map((one) => paymentFor(req, one));
    return res.json({ success: true, data: { ...run, _id: String(run._id), payments, imports } });
  },
);

function ofPath({ params }: Request, company: AnyId) {
  return { _id: params["keptId"], company };
}

export const forgetKeptRun = routeHandler<typeof payrollApi.forgetKeptRun>(
  "pay run no longer made again",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { deletedCount } = await KeptPayRuns.deleteOne(ofPath(req, scope.company._id));
    if (deletedCount === 0) return refusedInWords(404, NOT_KEPT);
    return res.json({ success: true });
  },
);

/** The kept runs that a new one replaces, also if the user has typed the whole run anew. */
async function replacedBy({ payDate, madeAgainFrom, employeeIds }: ReplacingRun, company: AnyId) {
  const kept = await pick(KeptPayRuns, [
    "payDate",
    "publishHold",
    "payments.employeeId",
    "payments.replaces",
    "payments.netSalary",
  ]).find({ company });
  const paid = new Set(employeeIds);
  return kept.filter(
    (one) =>
      String(one._id) === madeAgainFrom ||
      (one.payDate === payDate && one.payments.every(({ employeeId }) => paid.has(employeeId))),
  );
}

/** The people whom a new run pays again, if it is made from a kept one. */
export async function peopleOfKeptRun(
  company: AnyId,
  madeAgainFrom: string | undefined,
): Promise<ReadonlySet<string>> {
  if (madeAgainFrom === undefined) return new Set();
  const kept = await pick(KeptPayRuns, ["payments.employeeId"]).findOne({
    _id: madeAgainFrom,
    company,
  });
  return new Set(kept?.payments.map(({ employeeId }) => employeeId));
}

export interface ReplacingRun {
  payDate: Day;
  madeAgainFrom?: string;
  employeeIds: readonly string[];
}

interface NewRun extends ReplacingRun {
  _id: AnyId;
}

export interface DiscardedPay {
  replaces: RecordId[];
  /** What people can have been paid: the payday has come. */
  netBefore?: number;
}

/** By employee: the discarded payrolls that a new run pays again. To be called before the run is stored. */
export async function discardedPayrolls(
  company: AnyId,
  run: ReplacingRun,
): Promise<Map<string, DiscardedPay>> {
  const today = clock.today();
  const kept = await replacedBy(run, company);
  const payments = groupBy(
    kept.flatMap(({ payDate, payments: all }) =>
      all.map((payment) => ({ ...payment, isPayday: payDate <= today })),
    ),
    ({ employeeId }) => employeeId,
  );
  return new Map(
    [...payments].map(([id, own]) => {
      const netBefore = own.find(({ isPayday }) => isPayday)?.netSalary;
      const replaces = own.flatMap((one) => one.replaces ?? []);
      return [id, { replaces, ...(netBefore !== undefined && { netBefore }) }];
    }),
  );
}

/** To be called once the new run is stored. Never throws: the run exists, and only the offer to make it remains. */
export async function settleKeptRuns(company: AnyId, run: NewRun): Promise<void> {
  try {
    const replaced = await replacedBy(run, company);
    if (replaced.length === 0) return;
    const ids = replaced.map(({ _id }) => _id);
    const publishHold = replaced.find((kept) => kept.publishHold)?.publishHold;
    if (publishHold) await Payrolls.updateMany({ company, batchId: run._id }, { publishHold });
    await KeptPayRuns.deleteMany({ _id: { $in: ids }, company });
    await TimesheetImports.updateMany(
      { companyId: company, appliedBatchId: { $in: ids } },
      { appliedBatchId: run._id },
    );
  } catch (error) {
    log.error(`the amounts kept for ${String(run._id)} are not removed:`, error);
  }
}
