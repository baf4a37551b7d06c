/*
 * Measures how long rebuilding an FPS takes for 100 and for 1,000 employees who already have six
 * accepted payrolls. The months are paid in order, since each payroll names the one before it, and
 * the October run is then rebuilt twice with the database calls traced. The outcome is printed,
 * not asserted.
 */
import mongoose from "mongoose";
import { test } from "vitest";
import { startTestDatabase } from "../../testing/database.ts";
import { payReportably, reportableEmployee, reportingCompany } from "../../testing/reportableRuns.ts";
import { useTestSettings } from "../../testing/settings.ts";
import { rebuildBatchFps } from "../rebuild/rebuildBatchFps.ts";
test("speed", async () => {
  useTestSettings();
  const db = await startTestDatabase();
  for (const n of [100, 1000]) {
    const { company } = await reportingCompany();
    const people = await Promise.all(Array.from({ length: n }, () => reportableEmployee(company)));
    let priors: (string | null)[] = people.map(() => null);
    for (let m = 4; m <= 9; m++) {
      const { payrolls } = await payReportably(company, `2026-0${m}-28`, people.map((employee, i) => ({ employee, payment: { priorPayrollId: priors[i] } })), { submissionStatus: "accepted" });
      // Relies on the payrolls coming back in the order of `people`, as the next month picks its
      // prior payroll by index.
      priors = payrolls.map((p) => String(p._id));
    }
    const { run } = await payReportably(company, "2026-10-30", people.map((employee, i) => ({ employee, payment: { priorPayrollId: priors[i] } })));
    for (let k = 0; k < 2; k++) {
      const t = performance.now();
      let last = t;
      const marks: string[] = [];
      // Mongoose calls this as it issues an operation, so each mark gives the milliseconds since
      // the previous one, followed by the collection and method.
      mongoose.set("debug", (c: string, m: string) => { const now = performance.now(); marks.push(`${Math.round(now - last)} > ${c}.${m}`); last = now; });
      const r = await rebuildBatchFps(run);
      mongoose.set("debug", false);
      // The last number is the time from the final database call to the end.
      console.log(n, Math.round(performance.now() - t), r.fpsValidation.valid, r.fpsValidation.detail, marks.join(" | "), Math.round(performance.now() - last));
    }
  }
  await db.stop();
}, 200000);
