/** How long the companies page takes to open with 10 companies, and with 1,000. */
import { addCompany } from "@quorvex/demo";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

const OPENINGS = 15;
const STAFF = 3;

/** Fills the account up to `total` companies with copies of one, each with a few employees. */
async function fillUpTo(total: number, companyId: string): Promise<void> {
  // The `_id` is left out so that the copies get their own. The rest stays, `agentId` included,
  // which puts the copies in the same account.
  const { _id: _, ...model } = await Companies.findById(companyId).orFail().lean();
  // Just the shortfall is added: from 1 company up to 10 makes 9 copies, "Client 1 Ltd" to "Client
  // 9 Ltd", and the later call up to 1,000 makes 990 more, starting at "Client 10 Ltd".
  const existing = await Companies.countDocuments({ agentId: model.agentId });
  const added = await Companies.insertMany(
    Array.from({ length: total - existing }, (__, index) => ({
      ...model,
      companyName: `Client ${existing + index} Ltd`,
    })),
  );
  // The employees need the ids of the new companies, so they go in second.
  await Employees.insertMany(
    added.flatMap(({ _id }) =>
      Array.from({ length: STAFF }, (__, index) => ({
        ...employeeFields(index + 1),
        companyId: _id,
      })),
    ),
  );
}

/** The median time from the click until the cards show. */
async function openingMs(app: ClientWindow): Promise<number> {
  const times: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    // Leaving the page first matters: cards still on show from the last opening would end the wait
    // at once.
    await app.goto("/modules");
    const ms = await app.page.evaluate(async () => {
      const start = performance.now();
      location.hash = "/companies";
      // Checked once a frame, so a time is exact to about one frame.
      while (!document.querySelector("article a[href*='company-details']")) {
        await new Promise(requestAnimationFrame);
      }
      return performance.now() - start;
    });
    times.push(ms);
  }
  return median(times);
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ session, open }) => {
    const { companyId } = await addCompany(session.api, { companyName: "Client Ltd" });
    const app = await open();

    // The same account grows between the two measurements, so the small one has to come first.
    await fillUpTo(10, companyId);
    const few = await openingMs(app);
    await fillUpTo(1000, companyId);
    const many = await openingMs(app);
    report("opening with 10 companies, and with 1,000", ...compared(few, many, 2));
  });
}
