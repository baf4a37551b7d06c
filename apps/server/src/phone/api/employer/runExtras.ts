/** The net pay and the pension contributions of a tax year's pay runs, whether or not HMRC has them. */
import type { Payroll } from "@quorvex/contracts/payroll";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { isSameId } from "../../../platform/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { payrollsOfRun } from "../../../workforce/payrollHistory/runLink.ts";
import type { RunExtras } from "./paymentItems.ts";
import { type Run, RUN_FIELDS } from "./payRuns.ts";
import { REAL_PAYMENT } from "./staff.ts";

/** Older payrolls have no period, only their pay date. */
function periodKey({ employee, payment: { period, paymentDate } }: Payroll): string {
  return `${idText(employee)} ${period ? `${period.freq} ${period.start}` : paymentDate}`;
}

/** True if a later run pays one of this run's employees for the same period. */
export async function isReplaced(company: Types.ObjectId, run: Run): Promise<boolean> {
  const fields = "employee payment.period payment.paymentDate";
  const own = await Payrolls.find(payrollsOfRun(run, company)).select(fields).lean();
  const later = await Payrolls.find({
    company,
    employee: { $in: own.map(({ employee }) => employee) },
    _id: { $nin: own.map(({ _id }) => _id) },
    createdAt: { $gt: run.createdAt },
    $or: [
      {
        "payment.period.start": {
          $in: [...new Set(own.flatMap(({ payment }) => payment.period?.start ?? []))],
        },
      },
      { "payment.paymentDate": run.payDate },
    ],
    ...REAL_PAYMENT,
  })
    .select(fields)
    .lean();
  const paid = new Set(own.map(periodKey));
  return later.some((payroll) => paid.has(periodKey(payroll)));
}

/** A rejected run counts until another run replaces it; after that the same pay would count twice. */
export async function runExtras(company: Types.ObjectId, startYear: number): Promise<RunExtras[]> {
  const { start, end } = taxYearFromStart(startYear);
  const inYear = { $gte: start, $lte: end };
  const [runs, pensions] = await Promise.all([
    PayrollBatches.find({ company, payDate: inYear })
      .select(RUN_FIELDS)
      .lean<(Run & { payDate: string })[]>(),
    Payrolls.aggregate<{ _id: { id?: Types.ObjectId; key?: string }; amount: number }>([
      { $match: { company, "payment.paymentDate": inYear } },
      {
        $group: {
          _id: { id: "$batchId", key: "$multiPayrollId" },
          amount: { $sum: "$payment.inPeriod.eePension" },
        },
      },
    ]),
  ]);
  const replaced = await Promise.all(
    runs.map(async (run) => run.submissionStatus === "rejected" && isReplaced(company, run)),
  );
  return runs
    .filter((_run, index) => !replaced[index])
    .map((run) => {
      const own = pensions.filter(
        ({ _id: { id, key } }) => isSameId(id, run._id) || key === run.batchId,
      );
      return {
        payDate: run.payDate,
        net: toPenny(run.totalNetAmount),
        pension: sumPounds([run.totalEmployerPension, ...own.map(({ amount }) => amount)]),
      };
    });
}
