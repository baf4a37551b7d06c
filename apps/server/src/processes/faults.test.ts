/** Impatient clerks, bad lines, killed processes: afterwards the books are right, and HMRC's agree with them. */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { generateToken } from "../access/signInToken.ts";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { clerkOf, type Office } from "../testing/faults/clerk.ts";
import {
  historyFindings,
  isUncertain,
  readBooks,
  recordFindings,
} from "../testing/faults/audit.ts";
import { tidyUp } from "../testing/faults/tidyUp.ts";
import { callerAt } from "../testing/httpCaller.ts";
import { diceOf } from "../testing/faults/dice.ts";
import { makeTrouble } from "../testing/faults/trouble.ts";
import { startTroubledSystem, type TroubledSystem } from "../testing/faults/troubledSystem.ts";
import { reportingCompany } from "../testing/reportableRuns.ts";

let system: TroubledSystem;
beforeAll(async () => {
  system = await startTroubledSystem("2027-03-31");
  await system.ready();
}, 60_000);
afterAll(() => system.stop());

async function openOffice(number: number): Promise<Office> {
  const { agent: user, company } = await reportingCompany({ payeReference2: `QV${number}` });
  return { number, user, company, token: await generateToken(user) };
}

test("x", async () => {
  const dice = diceOf(Number(process.env["SEED"] ?? 1));
  const forMs = Number(process.env["MS"] ?? 20_000);
  const offices = await Promise.all([1, 2, 3, 4, 5, 6].map(openOffice));
  const endsAt = Date.now() + forMs;
  const errors = new Map<string, number>();
  const work = async (office: Office) => {
    const clerk = clerkOf(office, system.urls, dice.another());
    while (Date.now() < endsAt) {
      await new Promise((r) => setTimeout(r, dice.between(50, 1_000)));
      await clerk.act().then(
        (a: any) => {
          const k = a?.status
            ? `${a.status} ${a.body?.code ?? ""} ${a.status === 500 ? JSON.stringify(a.body) : ""}`
            : "?";
          errors.set(k, (errors.get(k) ?? 0) + 1);
        },
        (e: any) => {
          const k = "E " + String(e?.cause?.code ?? e?.message);
          errors.set(k, (errors.get(k) ?? 0) + 1);
        },
      );
    }
  };
  const noTrouble = process.env["CALM"];
  await Promise.all([
    ...offices.map(work),
    noTrouble ? null : makeTrouble(system, dice.another(), forMs),
  ]);
  const t0 = Date.now();
  console.log(errors);
  await system.ready();
  const show = async () =>
    console.log(
      (await readBooks([])).runs.map(
        (r) =>
          `${r.batchId} ${r.submissionStatus} ${r.unfinished ? "UNF" : ""} ${r.fpsValidation?.detail ?? ""} ${r.hmrc?.lastError ?? ""}`,
      ),
    );
  await vi
    .waitFor(
      async () => {
        const f = recordFindings(await readBooks(system.hmrc.received()));
        if (f.length) throw new Error(f.join("\n"));
      },
      { timeout: 120_000, interval: 500 },
    )
    .catch(async (e) => {
      await show();
      console.log(system.processes[2]?.printed().slice(-6000));
      throw e;
    });
  console.log(
    "recovered after",
    Date.now() - t0,
    "runs",
    await PayrollBatches.countDocuments(),
    "sent",
    system.hmrc.received().length,
  );
  await show();
  console.log(
    system.hmrc
      .received()
      .map((r) => r.outcome + " " + r.errors.map((e) => e.number + e.text).join()),
  );
  const stuck = await Promise.all(
    offices.map((office) => tidyUp(office, callerAt(system.urls[0]), system.hmrc)),
  );
  console.log("tidied after", Date.now() - t0);
  const books = await readBooks(system.hmrc.received());
  await show();
  expect([...stuck.flat(), ...recordFindings(books), ...historyFindings(books)]).toEqual([]);
  expect(system.processes.flatMap((p) => p.crashes)).toEqual([]);
}, 600_000);
