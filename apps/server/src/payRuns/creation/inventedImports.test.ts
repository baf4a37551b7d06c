import { MAX_LINES } from "@quorvex/rules/hours/hourLines";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startApiProcess } from "../../../test/apiProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { payRunWizard } from "../../../test/payRunWizard.ts";
import { signedIn } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, employeeFields } from "../../../test/reportableRuns.ts";
import { ALL_ROUTES, loadTestSettings } from "../../../test/settings.ts";
import { Employees } from "../../records/workforce/employees.ts";

const PATIENT = { DATABASE_TIMEOUT_MS: "30000", AUTH_STATE_TIMEOUT_MS: "30000" };
const STAFF = 700;

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings(PATIENT);
  database = await startTestDatabase();
});
afterAll(() => database.stop());

/** By how much the run raises the peak of a fresh API process, in MB. */
async function memoryOfRun(importId: () => string | undefined): Promise<number> {
  const api = await startApiProcess(database.uri, { ...PATIENT, ...ALL_ROUTES });
  try {
    const office = await signedIn("agent");
    await office.company.set(EMPLOYER_REFERENCES).save();
    const people = await Employees.insertMany(
      Array.from({ length: STAFF }, (_, n) => ({
        ...employeeFields(n + 1),
        companyId: office.company._id,
        salaryType: "hourly",
        hourlyPrice: 20,
        hoursBand: "D",
      })),
    );
    const line = { kind: "normal", hours: 1, rate: 20, multiplier: 1, amount: 20 } as const;
    const entry = () => ({
      salaryDetails: { salaryType: "hourly", workingHours: MAX_LINES, hourlyPrice: 20 },
      hourLines: Array.from({ length: MAX_LINES }, () => ({ ...line, importId: importId() })),
    });
    const wizard = payRunWizard(api, office);
    const sent = await wizard.entries(
      "2026-10-30",
      Object.fromEntries(people.map(({ id }) => [id, entry()])),
    );
    const before = api.peakMemory() ?? 0;
    expect((await wizard.send("2026-10-30", sent)).status).toBe(200);
    return ((api.peakMemory() ?? 0) - before) / 1024 ** 2;
  } finally {
    await api.kill();
  }
}

test("a run whose lines name 42,000 invented files needs hardly more memory than one without", async () => {
  const usual = await memoryOfRun(() => undefined);
  const invented = await memoryOfRun(() => new Types.ObjectId().toHexString());
  expect(invented - usual).toBeLessThan(100);
});
