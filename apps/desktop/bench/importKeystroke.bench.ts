/** What one keystroke in the import's payroll-ID step costs, with a small file and with the largest one. */
import { addCompany } from "@quorvex/demo";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

const SIZES = [50, 5000];
const KEYSTROKES = 200;
const ROUNDS = 9;

function staffFile(size: number) {
  const lines = Array.from(
    { length: size },
    (_, n) => `E${n},Ann,Price,AB${100_000 + n}A,12/04/1990`,
  );
  const buffer = Buffer.from(["Works No,Forename,Surname,NINO,DOB", ...lines].join("\r\n"));
  return { name: "staff.csv", mimeType: "text/csv", buffer };
}

/** Runs in the page: the time from each input event until the page is laid out again. */
function timeKeystrokes(input: HTMLInputElement, count: number): number {
  const started = performance.now();
  for (let key = 0; key < count; key++) {
    const typed = `K${key}`;
    Reflect.set(HTMLInputElement.prototype, "value", typed, input);
    input.dispatchEvent(new Event("input", { bubbles: true }));
    input.getBoundingClientRect();
    // React writes the attribute when it renders the new value.
    if (input.getAttribute("value") !== typed) throw new Error("the keystroke wasn't rendered");
  }
  return (performance.now() - started) / count;
}

/** Not `openImport` of the tests: the texts that it reads load only in a Vite build. */
async function openIdStep(app: ClientWindow, companyId: string, size: number) {
  await app.goto(`/employees/${companyId}`);
  await app.button("More actions").click();
  await app.page.getByRole("menuitem", { name: "Import employees" }).click();
  await app.page.locator("input[type=file]").setInputFiles(staffFile(size));
  await app.button("Next").click();
  await app.page.getByRole("dialog").getByRole("table").waitFor();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.settle();
  return app.page.getByRole("dialog").getByRole("table").getByRole("textbox").first();
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ session, open }) => {
    const { companyId } = await addCompany(session.api, {
      companyName: "Large Import Ltd",
      payeReference2: "KI1",
    });
    const steps = [];
    for (const size of SIZES) {
      const app = await open();
      steps.push({ input: await openIdStep(app, companyId, size), times: [] as number[] });
    }
    // The sizes take turns, so that a busy moment of the machine hits both.
    for (let round = 0; round < ROUNDS; round++) {
      for (const { input, times } of steps)
        times.push(await input.evaluate(timeKeystrokes, KEYSTROKES));
    }
    const [small = 0, large = 0] = steps.map(({ times }) => median(times));
    report("a keystroke in the ID step at 50 rows, and at 5,000", ...compared(small, large, 2));
  });
}
