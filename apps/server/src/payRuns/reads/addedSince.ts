import type { StoredDate } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { openingBlocksPayday } from "@quorvex/rules/employment/openingYtd";
import { idText } from "@quorvex/rules/rti/fieldText";
import { pick } from "../../platform/database/pick.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { owedToHmrc } from "../../workforce/payrollHistory/yearToDateChain.ts";
import { firstPeople } from "./changedRuns.ts";

type Run = Pick<
  PayrollBatch,
  "batchId" | "submissionStatus" | "unfinished" | "closedYearCorrection"
> & { createdAt: StoredDate };

/** Not the rejected ones: their people may have their money already. */
const WAITING: readonly unknown[] = ["draft", "ready", null];

/**
 * By the run's key: who may be due on the payday of an unsent run, but was added after it was made. These people have had no
 * payment yet, have started by the payday, and are paid as often as somebody in the run.
 */
export async function addedSince(
  company: AnyId,
  runs: readonly Run[],
): Promise<ReadonlyMap<string, Pick<ListedPayRun, "addedSince">>> {
  const waiting = runs.filter(
    ({ submissionStatus = null, unfinished, closedYearCorrection }) =>
      WAITING.includes(submissionStatus) && !unfinished && !closedYearCorrection,
  );
  const [earliest] = waiting
    .map(({ createdAt }) => new Date(createdAt))
    .toSorted((a, b) => +a - +b);
  if (!earliest) return new Map();
  const added = await pick(Employees, [
    "firstName",
    "lastName",
    "payrollType",
    "dateStarted",
    "leavingDetails",
    "openingYtd",
    "createdAt",
  ]).find({ companyId: company, status: "active", createdAt: { $gt: earliest } });
  if (added.length === 0) return new Map();
  const [paid, payrolls] = await Promise.all([
    Payrolls.distinct("employee", { company, employee: { $in: added.map(({ _id }) => _id) } }),
    pick(Payrolls, [
      "multiPayrollId",
      "payment.paymentDate",
      "payment.payFreq",
      "payment.supplementary",
      "payment.pmtAfterLeaving",
      "payment.leaverOnly",
    ])
      .find({ company, multiPayrollId: { $in: waiting.map(({ batchId }) => batchId) } })
      .sort({ multiPayrollId: 1 })
      .allowDiskUse(true),
  ]);
  const isPaid = new Set(paid.map((id) => idText(id)));
  const unpaid = added.filter(({ _id }) => !isPaid.has(idText(_id)));
  const ordinary = payrolls.filter(
    ({ payment }) => !payment.supplementary && !payment.pmtAfterLeaving && !payment.leaverOnly,
  );
  const paymentsOf = groupBy(ordinary, ({ multiPayrollId }) => multiPayrollId ?? "");
  const found = waiting.flatMap(({ batchId, createdAt }) => {
    const payments = paymentsOf.get(batchId) ?? [];
    const payday = toYmd(payments[0]?.payment.paymentDate);
    if (payday === null) return [];
    const frequencies = new Set(payments.map(({ payment }) => normaliseFreq(payment.payFreq)));
    const names = unpaid
      .filter(
        (one) =>
          new Date(one.createdAt) > new Date(createdAt) &&
          frequencies.has(normaliseFreq(one.payrollType)) &&
          (toYmd(one.dateStarted) ?? payday) <= payday &&
          !openingBlocksPayday(one, payday),
      )
      .map(employeeName);
    if (names.length === 0) return [];
    return [[batchId, { addedSince: firstPeople(names) }] as const];
  });
  // HMRC has a later run that continues from these, so they can't be made again.
  const fixed = await owedToHmrc(
    company,
    found.map(([key]) => key),
  );
  return new Map(found.filter(([key]) => !fixed.has(key)));
}
