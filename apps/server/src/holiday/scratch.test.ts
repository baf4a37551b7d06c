/*
 * Measures how long reading pay history and computing holiday rates take for 1,000 employees,
 * against a local MongoDB. The first run fills the database with 104 weekly batches; later runs
 * find batch B1 and reuse the data. It then times `payHistoryOf` once and `holidayRatesFor` three
 * times, and prints the figures without asserting anything.
 */
import { monitorEventLoopDelay, performance } from "node:perf_hooks";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { addDays } from "@quorvex/rules/calendar/days";
import { Types } from "mongoose";
import { afterAll, beforeAll, test } from "vitest";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { Payrolls } from "../records/payrolls.ts";
import "../records/holidayHistories.ts";
import mongoose from "mongoose";
import { connectDatabase, prepareCollections } from "../platform/database.ts";
import { holidayRatesFor } from "./holidayRates.ts";

beforeAll(async () => { await connectDatabase("mongodb://127.0.0.1:37918/bench"); await prepareCollections(); });
afterAll(() => mongoose.disconnect());

test("speed", { timeout: 600_000 }, async () => {
  const old = await PayrollBatches.collection.findOne({ batchId: "B1" });
  const company = (old?.company ?? new Types.ObjectId()) as Types.ObjectId;
  // The stored payrolls refer to the employee ids of the run that created them, so those ids are
  // read back. New ids would match no pay.
  const oldIds = old ? await Payrolls.collection.find({ multiPayrollId: "B1" }).project({ employee: 1 }).toArray() : [];
  const employees = Array.from({ length: 1000 }, (_, i) => ({ _id: (oldIds[i]?.employee ?? new Types.ObjectId()) as Types.ObjectId, payrollType: "W1" as const, salaryType: "hourly" as const }));
  for (let week = 1; week <= (old ? 0 : 104); week++) {
    // Week 1 is paid on 2026-10-19, a week before the calculation date, and week 104 on
    // 2024-10-28.
    const payDate = addDays("2026-10-26", -7 * week);
    const period = buildPeriodIdentity(payDate, "W1");
    await PayrollBatches.collection.insertOne({ batchId: `B${week}`, company, submissionStatus: "accepted" } as never);
    // The figures agree with each other: 37.5 hours at 12.5 make 468.75, and five days of 750
    // hundredths make 37.5 hours.
    await Payrolls.collection.insertMany(employees.map(({ _id }) => ({
      company, employee: _id, multiPayrollId: `B${week}`, createdAt: new Date(), salaryType: "hourly", workingHours: 37.5, hourlyPrice: 12.5,
      grossSalary: 468.75, additions: { commission: 10 }, figuresToDate: { a: 1, b: 2, c: 3, d: 4, e: 5 }, netSalary: 400,
      payment: { paymentDate: payDate, payFreq: "W1", period, hourLines: [{ kind: "normal", hours: 37.5, rate: 12.5, multiplier: 1, amount: 468.75 }],
        hoursByDate: [1, 2, 3, 4, 5].map((d) => ({ date: addDays(payDate, -d), centi: 750 })) },
    })) as never);
  }
  {
    const { payHistoryOf } = await import("./payHistory.ts");
    const h = monitorEventLoopDelay({ resolution: 5 });
    for (const select of [1]) {
      // `global.gc` exists only if Node runs with `--expose-gc`. The printed Boolean shows whether
      // the heap figure was taken after a collection.
      global.gc?.();
      const before = process.memoryUsage().heapUsed;
      h.enable();
      const t0 = performance.now();
      const pay = await payHistoryOf(String(company), employees.map((e) => String(e._id)), ["2026-10-26"]);
      const ms = performance.now() - t0;
      // Gives the delay monitor's timer a chance to fire and record a long block before it is
      // disabled.
      await new Promise((r) => setTimeout(r, 20));
      h.disable();
      global.gc?.();
      console.log("read", ms, "delay", h.max / 1e6, "MB", (process.memoryUsage().heapUsed - before) / 1e6, pay.payrolls.length, Boolean(global.gc), select);
    }
  }
  const h = monitorEventLoopDelay({ resolution: 5 });
  for (let i = 0; i < 3; i++) {
    // Resetting makes `maxDelay` belong to this round alone. The histogram counts nanoseconds, so
    // dividing by 1e6 gives milliseconds.
    h.reset(); h.enable();
    const t = performance.now();
    const rates = await holidayRatesFor({ companyId: String(company), employees, calcDate: "2026-10-26" });
    const ms = performance.now() - t;
    await new Promise((r) => setTimeout(r, 20));
    h.disable();
    const first = rates.values().next().value;
    console.log({ ms, maxDelay: h.max / 1e6, size: rates.size, first: JSON.stringify(first).slice(0, 200) });
  }
});
