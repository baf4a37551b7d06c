import { afterAll, beforeAll, expect, test } from "vitest";
import { mainTarget } from "../../test/sweep/mainTarget.ts";
import type { SweepSetup } from "../../test/sweep/sweep.ts";
import { copyRecords } from "../../test/sweep/growth.ts";
import { grownBeyond, readsAsCompaniesGrow, type Work } from "../../test/sweep/perCompany.ts";
import { runEpsReconciler, runReconciler } from "../hmrc/rti/reconciler.ts";
import { scanCompanies } from "../office/inbox/scanner/scanCompanies.ts";
import { scanEmployees } from "../office/inbox/scanner/scanEmployees.ts";
import { reconcile } from "../phone/services/publication/reconcile.ts";
import { clock } from "../platform/clock.ts";
import { SCHEDULED_WORK } from "./scheduledWork.ts";

const { companies: _hourly, ...scheduled } = SCHEDULED_WORK;
/** What the workers repeat. The hourly scans are called directly, because one runs only once a day. */
const SCANS: Work = {
  "companies' notices": () => scanCompanies({ today: clock.today() }),
  "employees' notices": () => scanEmployees({ today: clock.today() }),
  "payslips to publish": () => reconcile(),
  "FPSs in flight": () => runReconciler({ cold: false }),
  "EPSs in flight": () => runEpsReconciler({ cold: false }),
  ...scheduled,
};

let setup: SweepSetup;
beforeAll(async () => {
  setup = await mainTarget.start();
});
afterAll(() => setup?.stop());

test("with more companies, the scans read no more for each of them", async () => {
  const documentIds = setup.strangers["another account"]?.protected.documentIds ?? new Set();
  const reads = await readsAsCompaniesGrow(SCANS, (times) =>
    copyRecords(documentIds, { times, shared: [] }),
  );
  expect(grownBeyond(reads)).toEqual([]);
});
