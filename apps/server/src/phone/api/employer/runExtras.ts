/** The net pay and the pension contributions of a tax year's pay runs, whether or not HMRC has them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { subtractPounds, sumPounds } from "@quorvex/rules/money/pounds";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { BY_PAYDAY, Payrolls } from "../../../records/payRuns/payrolls.ts";
import { rejectedPayments } from "../../../workforce/payrollHistory/replacedPayrolls.ts";
import type { RunExtras } from "./paymentItems.ts";
import { type Run, RUN_FIELDS } from "./payRuns.ts";

/**
 * Totals of one run's replaced payments, which `runExtras` takes off that run's own totals.
 */
interface Replaced {
  people: number;
  net: number;
  pension: number;
}

/** What other runs have paid again since, by the rejected run. It would count twice. */
async function replacedByRun(
  company: Types.ObjectId,
  payDate: { $gte: Day; $lte: Day },
): Promise<ReadonlyMap<string, Replaced>> {
  const payments = await rejectedPayments(company, { payDate });
  // Keyed by the batch's `batchId`, the same text that `runExtras` looks up with `run.batchId`. A
  // rejected payment that nobody has paid again isn't in the map and goes on counting.
  const replaced = groupBy(
    payments.filter(({ isReplaced }) => isReplaced),
    ({ batch }) => batch.batchId,
  );
  return new Map(
    Array.from(replaced, ([run, some]) => {
      const payrolls = some.map(({ payroll }) => payroll);
      // Both parts are taken, since the pension of a run in `runExtras` is also made of both. If
      // they differed, the subtraction would leave a remainder.
      const pension = payrolls.flatMap(({ employerPension, payment }) => [
        employerPension,
        payment.inPeriod?.eePension,
      ]);
      const net = sumPounds(payrolls.map(({ netSalary }) => netSalary));
      return [run, { people: some.length, net, pension: sumPounds(pension) }];
    }),
  );
}

/** The payments of a rejected run count until another run pays the same people again. */
export async function runExtras(company: Types.ObjectId, startYear: number): Promise<RunExtras[]> {
  const { start, end } = taxYearFromStart(startYear);
  // Both ends are included, so a payday on the first or the last day of the tax year counts.
  const inYear = { $gte: start, $lte: end };
  const [runs, pensions, replaced] = await Promise.all([
    PayrollBatches.find({ company, payDate: inYear })
      .select(RUN_FIELDS)
      // Otherwise the database may read the runs of all years.
      .sort({ payDate: -1 })
      .lean<(Run & { payDate: string })[]>(),
    Payrolls.aggregate<{ _id: { id?: Types.ObjectId; key?: string }; amount: number }>([
      { $match: { company, "payment.paymentDate": inYear } },
      { $sort: BY_PAYDAY },
      {
        $group: {
          _id: { id: "$batchId", key: "$multiPayrollId" },
          amount: { $sum: "$payment.inPeriod.eePension" },
        },
      },
    ]).allowDiskUse(true),
    replacedByRun(company, inYear),
  ]);
  // A run with 10 employees of whom 10 were paid again disappears. With 3 of 10 it stays, less the
  // amounts of those three. A run without replaced payments has undefined here, which differs from
  // its total, so it stays too.
  return runs
    .filter((run) => replaced.get(run.batchId)?.people !== run.totalEmployees)
    .map((run) => {
      const again = replaced.get(run.batchId);
      // Payrolls point to their run by its id or by its `batchId` text, and they were grouped by
      // the pair. One run can therefore own several groups, which is why this filters and doesn't
      // stop at the first match.
      const own = pensions.filter(
        ({ _id: { id, key } }) => isSameId(id, run._id) || key === run.batchId,
      );
      // The run's record holds the employer's pension total, and the payrolls add the rest. With
      // 300 on the run, groups of 400 and 100, and 80 replaced, the pension is 300 + 500 - 80 =
      // 720.
      return {
        payDate: run.payDate,
        net: subtractPounds(run.totalNetAmount, again?.net),
        pension: subtractPounds(
          sumPounds([run.totalEmployerPension, ...own.map(({ amount }) => amount)]),
          again?.pension,
        ),
      };
    });
}
