/** While a file is read, the API only passes on questions and stores answers. */
import { readdirSync, readlinkSync } from "node:fs";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { type TestUpload, uploadHours } from "../../../../test/hoursFiles.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { type SignedInOwner, signedIn } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { workbook } from "../../../../test/workbooks.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";

let api: TestApi;
let owner: SignedInOwner;

beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  await api.database.clear();
  owner = await signedIn("agent");
  const hourly = { salaryType: "hourly", hourlyPrice: 15, hoursBand: "D" } as const;
  await makeEmployee(owner.company, { payrollId: "E1", payrollType: "W1", ...hourly });
});

const WEEK = { start: "2026-10-19", end: "2026-10-25", freq: "W1" };

const upload = (file: TestUpload) => uploadHours(api, owner, file);

async function map({
  import: imp,
  suggestion,
}: Awaited<ReturnType<typeof upload>>["body"]["data"]) {
  const path = `/timesheet-imports/company/${String(owner.company._id)}/${imp._id}/map`;
  const body = { mapping: suggestion.mapping, ...WEEK, saveAs: "Shifts" };
  return api.call("POST", path, { token: owner.token, body });
}

/** The modules whose regular expressions this process, which is the API's, runs on texts with the marker. */
function watchExpressions(marker: string): Set<string> {
  const readers = new Set<string>();
  const exec: RegExp["exec"] = Reflect.get(RegExp.prototype, "exec");
  let isWatching = true;
  // `test`, `match`, `replace` and `split` call it, too.
  vi.spyOn(RegExp.prototype, "exec").mockImplementation(function watched(this: RegExp, text) {
    if (isWatching && text.toLowerCase().includes(marker)) {
      isWatching = false;
      const [, module] = /\/(hoursImport\/[\w/]+)\.ts/u.exec(String(new Error().stack)) ?? [];
      if (module) readers.add(module);
      isWatching = true;
    }
    return exec.call(this, text);
  });
  return readers;
}

test("no rule for the texts of a file runs in the API's process", async () => {
  const file = workbook({
    "Zebra week": [
      ["Zebra overtime is double"],
      ["Payroll ID", "Hours", "Zebra bonus", "Zebra notes", "Zebra code"],
      ["E1", 40, 5, "Zebra: do not pay", "Zebra basic"],
      ["E2", "Zebra", 5, "Zebra off sick", "Zebra basic"],
    ],
  });
  const readers = watchExpressions("zebra");
  for (const isSaved of [false, true]) {
    const { body } = await upload({ file, name: "Zebra hours.xlsx" });
    expect(body.data.preview !== null).toBe(isSaved);
    expect(await map(body.data)).toMatchObject({ status: 200 });
  }
  // The signature of the headings finds the saved mapping, and the file's name is stored without invisible characters.
  expect([...readers].toSorted()).toEqual([
    "hoursImport/cells/headers",
    "hoursImport/importContext",
  ]);
});

test("the days of records are London's, also where a file is read", async () => {
  // Old records hold London's midnight. The first year, with its lower minimum wage, ends one day after the week begins.
  const apprentice = { apprenticeStart: new Date("2025-10-19T23:00:00Z"), hourlyPrice: 8 };
  await Employees.updateOne({ companyId: owner.company._id }, apprentice);
  const { body } = await upload({ file: "Payroll ID,Hours\nE1,40" });
  const mapped = await map(body.data);
  expect(mapped).toMatchObject({ body: { data: { summary: { applicable: 1, errors: 0 } } } });
});

/** The files of imports that this process has open. */
function openFiles(): string[] {
  const links = readdirSync("/proc/self/fd").flatMap((name) => {
    try {
      return readlinkSync(`/proc/self/fd/${name}`);
    } catch {
      return [];
    }
  });
  return links.filter((path) => path.includes("quorvex-private-"));
}

/** No process reads 5,000 rows in 5 ms. */
async function hurried<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  loadTestSettings({ TIMESHEET_MAP_TIMEOUT_MS: "5" });
  const answer = await ask();
  loadTestSettings();
  return answer;
}

test("rows that take too long to read are refused, and neither their import nor the next file has to wait", async () => {
  const file = `Payroll ID,Hours\n${"E1,1\n".repeat(5_000)}`;
  const refusal = { status: 422, body: { code: "TIMESHEET_PARSE_TIMEOUT" } };
  const statuses = async () => {
    const imports = await TimesheetImports.find().sort({ _id: 1 });
    expect(imports.map(({ lockToken }) => lockToken ?? null)).toEqual(imports.map(() => null));
    return imports.map(({ status }) => status);
  };
  const { body } = await upload({ file });
  expect(await hurried(() => map(body.data))).toMatchObject(refusal);
  expect(await statuses()).toEqual(["parsed"]);
  expect(await map(body.data)).toMatchObject({ status: 200 });

  // Its saved mapping is run at once. The earlier import stays open.
  expect(await hurried(() => upload({ file }))).toMatchObject(refusal);
  expect(await statuses()).toEqual(["previewed", "failed"]);
  const next = await upload({ file: "Payroll ID,Hours\nE1,40" });
  expect(next).toMatchObject({ status: 201, body: { data: { preview: { applicable: 1 } } } });
  expect(await statuses()).toEqual(["replaced", "failed", "previewed"]);
  expect(openFiles()).toEqual([]);
});
