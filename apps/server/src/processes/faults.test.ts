/** Impatient clerks, bad lines, killed processes: afterwards the books are right, and HMRC's agree with them. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { generateToken } from "../access/signInToken.ts";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { clerkOf, type Office } from "../testing/faults/clerk.ts";
import { diceOf } from "../testing/faults/dice.ts";
import { makeTrouble } from "../testing/faults/trouble.ts";
import { startTroubledSystem, type TroubledSystem } from "../testing/faults/troubledSystem.ts";
import { reportingCompany } from "../testing/reportableRuns.ts";

let system: TroubledSystem;
beforeAll(async () => {
  system = await startTroubledSystem("2027-03-31");
}, 60_000);
afterAll(() => system.stop());

async function openOffice(number: number): Promise<Office> {
  const { agent: user, company } = await reportingCompany({ payeReference2: `QV${number}` });
  return { number, user, company, token: await generateToken(user) };
}

test("x", async () => {
  const dice = diceOf(Number(process.env["SEED"] ?? 1));
  const offices = await Promise.all([1, 2, 3, 4].map(openOffice));
  const endsAt = Date.now() + 30_000;
  const errors = new Map<string, number>();
  const work = async (office: Office) => {
    const clerk = clerkOf(office, system.urls as [string], dice.another());
    while (Date.now() < endsAt) {
      await clerk.act().then((a: any) => {
        const k = a?.status ? `${a.status} ${a.body?.code ?? ""} ${a.status===500? JSON.stringify(a.body):""}` : "?";
        errors.set(k, (errors.get(k) ?? 0) + 1);
      }, (e: any) => { const k = "E " + String(e?.cause?.code ?? e?.message); errors.set(k, (errors.get(k) ?? 0) + 1); });
    }
  };
  const noTrouble = process.env["CALM"];
  await Promise.all([...offices.map(work), noTrouble ? null : makeTrouble(system, dice.another(), 30_000)]);
  console.log(errors);
  console.log((await PayrollBatches.find().lean()).map(r => `${r.payDate} ${r.submissionStatus} ${r.unfinished ? "UNF" : ""} ${r.fpsValidation?.detail ?? ""} ${r.hmrc?.lastError ?? ""}`).toSorted());
  console.log(system.hmrc.received().map(r => r.outcome + " " + r.errors.map(e => e.number+e.text).join()));
  console.log(system.processes.map(p => p.crashes));
  console.log(system.processes[2]?.printed().slice(-6000));
  expect(1).toBe(2);
}, 600_000);
