/*
 * Gathers background jobs into one table of named functions without arguments, so that each can be
 * run, and its reads counted, under its own name. The first entries wrap calls with fixed options,
 * and the rest come from SCHEDULED_WORK. `clock.today()` is read when an entry runs.
 */
import { runEpsReconciler, runReconciler } from "../../src/hmrc/rti/reconciler.ts";
import { scanCompanies } from "../../src/office/inbox/scanner/scanCompanies.ts";
import { scanEmployees } from "../../src/office/inbox/scanner/scanEmployees.ts";
import { reconcile } from "../../src/phone/services/publication/reconcile.ts";
import { clock } from "../../src/platform/clock.ts";
import { SCHEDULED_WORK } from "../../src/processes/scheduledWork.ts";
import type { Work } from "./perCompany.ts";

const { companies: _hourly, ...scheduled } = SCHEDULED_WORK;
/** What the workers repeat. The hourly scans are called directly, because one runs only once a day. */
export const SCANS: Work = {
  "companies' notices": () => scanCompanies({ today: clock.today() }),
  "employees' notices": () => scanEmployees({ today: clock.today() }),
  "payslips to publish": () => reconcile(),
  "FPSs in flight": () => runReconciler({ cold: false }),
  "EPSs in flight": () => runEpsReconciler({ cold: false }),
  ...scheduled,
};
