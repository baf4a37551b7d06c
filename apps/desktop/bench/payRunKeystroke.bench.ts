/** What one keystroke on the wizard's payment grid costs, in a small run and in the largest one. */
import { addCompany, type Api } from "@quorvex/demo";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import { personOf } from "../test/accounts.ts";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

/**
 * The staff of a company is the whole pay run, so these are also the numbers of rows in the grid.
 */
const SIZES = [25, 1000];
const IMPORT_ROWS = 500;
const KEYSTROKES = 60;
const ROUNDS = 5;

async function companyOf(api: Api, size: number): Promise<string> {
  const { companyId } = await addCompany(api, {
    companyName: `Staff of ${size} Ltd`,
    payeReference2: `KB${size}`,
  });
  // The insurance numbers of the two companies can't collide: size 25 uses 502500 to 502524, and
  // size 1,000 uses 600000 to 600999.
  const rows = Array.from({ length: size }, (_, key) => ({
    key,
    payload: personOf(1, {
      firstName: "Sam",
      lastName: "Hill",
      payrollId: `K${key}`,
      nicNumber: `AB${500_000 + size * 100 + key}C`,
    }).form,
  }));
  // 1,000 rows go in two calls of 500, and 25 rows in one, as `slice` stops at the end of the
  // list.
  for (let from = 0; from < size; from += IMPORT_ROWS) {
    await api.call("POST", "/employees/bulk-import", {
      companyId,
      rows: rows.slice(from, from + IMPORT_ROWS),
    });
  }
  return companyId;
}

/** Runs in the page: the time from each input event until the new figures are laid out. */
function timeKeystrokes(input: HTMLInputElement, count: number): number {
  // Looked up once, before the clock starts. If the grid has no footer, both texts are undefined
  // and the first keystroke throws.
  const totals = document.querySelector("tfoot");
  const started = performance.now();
  for (let key = 0; key < count; key++) {
    const before = totals?.textContent;
    // Calls the prototype's own setter on this input. React watches plain assignments to the
    // element's value, and would take the event that follows for no change. The amounts run from
    // 100 to 159, so a new round, starting at 100 again, changes the total too.
    Reflect.set(HTMLInputElement.prototype, "value", String(100 + key), input);
    input.dispatchEvent(new Event("input", { bubbles: true }));
    // Asking for the position forces the layout now, inside the measured time.
    input.getBoundingClientRect();
    if (totals?.textContent === before) throw new Error("the totals didn't follow the keystroke");
  }
  return (performance.now() - started) / count;
}

async function openDetails(app: ClientWindow, companyId: string, size: number) {
  await app.goto(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  // Going on before the count is complete could start a run with fewer rows than the bench claims
  // to measure.
  await app.page.getByText(`${size} of ${size} selected`).waitFor();
  await app.button("Next").click();
  return app.page.locator("input[data-cell=bonus]").first();
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ session, open }) => {
    // Both grids stay open, each in its own window, until the rounds are over.
    const grids = [];
    for (const size of SIZES) {
      const companyId = await companyOf(session.api, size);
      const app = await open();
      grids.push({ input: await openDetails(app, companyId, size), times: [] as number[] });
    }
    // The sizes take turns, so that a busy moment of the machine hits both.
    for (let round = 0; round < ROUNDS; round++) {
      for (const { input, times } of grids)
        times.push(await input.evaluate(timeKeystrokes, KEYSTROKES));
    }
    // The medians come in the order of SIZES, so the first is that of 25 rows.
    const [small = 0, large = 0] = grids.map(({ times }) => median(times));
    report("a keystroke on step 2 at 25 rows, and at 1,000", ...compared(small, large, 2));
  });
}
