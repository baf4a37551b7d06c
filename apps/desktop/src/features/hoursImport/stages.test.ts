import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { MappedColumn } from "@quorvex/contracts/hoursImport";
import { expect, test, vi } from "vitest";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { hasOpenNames } from "./peopleOfNames.ts";
import { openingChoices, runMapping, uploadFile } from "./stages.ts";
import type { UploadedFile } from "./stageTypes.ts";

const MONTH = { freq: "M1", start: "2026-10-06", end: "2026-11-05" } as const;
const WEEK = { freq: "W1", start: "2026-10-26", end: "2026-11-01" } as const;

/** What the clerk sees after a file whose payment is `period`. */
async function inputAfter(
  period: typeof MONTH | typeof WEEK,
  before?: UploadedFile,
  columns: MappedColumn[] = [{ source: "ID", target: "payrollId" }],
) {
  const mapping = { columns, format: { headerRow: 1 }, payCodes: [] };
  vi.spyOn(timesheetImportsAPI, "upload").mockResolvedValueOnce({
    data: {
      import: { headers: ["ID"], period: { ...period, arrears: 0 } },
      sample: [],
      codes: [],
      emptyColumns: [],
      suggestion: { beta: false, mappingId: null, mapping },
      preview: null,
    } as unknown as UploadResult,
  } as Awaited<ReturnType<typeof timesheetImportsAPI.upload>>);
  const file = new File([], "hours.csv");
  const freq = before?.input.freq ?? "W1";
  const upload = { file, payDate: "2026-10-30", freq, isFreqGuessed: "1", arrears: 0 } as const;
  const stage = await uploadFile("company", upload, before);
  return (stage as { uploaded: UploadedFile }).uploaded;
}

test("after a file of monthly people, one of weekly people is for their week", async () => {
  const monthly = await inputAfter(MONTH);
  expect(monthly.input).toMatchObject(MONTH);
  expect((await inputAfter(WEEK, monthly)).input).toMatchObject(WEEK);
});

test("what the clerk has chosen stays for the mended file, also if its cells suggest other columns", async () => {
  const first = await inputAfter(MONTH);
  const chosen = {
    start: "2026-10-01",
    end: "2026-10-31",
    mapping: { ...first.input.mapping, columns: [{ source: "ID", target: "nino" } as const] },
  };
  // Since the hours were checked, the import has these days, too.
  const checked = { ...first.import, period: { ...MONTH, ...chosen, arrears: 0 as const } };
  const before = { ...first, import: checked, input: { ...first.input, ...chosen } };
  expect((await inputAfter(MONTH, before, [])).input).toMatchObject(chosen);
  expect((await inputAfter(MONTH, first, [])).input.mapping.columns).toEqual([]);
});

test("what the clerk has decided in the preview stays when the same file is checked again", async () => {
  const first = await inputAfter(MONTH);
  const choices = {
    useFileRates: true,
    saveRates: false,
    useHolidayRates: false,
    overrides: {},
    otherFrequency: ["ann"],
  };
  const before = { ...first, choices, input: { ...first.input, saveAs: "Shop" } };
  const again = await inputAfter(MONTH, before);
  expect([again.choices, again.input.saveAs]).toEqual([choices, "Shop"]);
  const map = vi.spyOn(timesheetImportsAPI, "map").mockResolvedValueOnce({
    data: { import: first.import, summary: {}, codes: [] },
  } as unknown as Awaited<ReturnType<typeof timesheetImportsAPI.map>>);
  const stage = await runMapping("company", again, again.input);
  expect(map.mock.lastCall?.[2].saveAs).toBe("Shop");
  expect(stage).toMatchObject({
    previewed: { uploaded: { choices, input: { saveAs: "Shop" } } },
  });
  const other = { ...before, import: { ...before.import, headers: ["Other"] } };
  expect((await inputAfter(MONTH, other)).choices).toBeUndefined();
});

test("a pay code that a saved mapping lacks is asked about before the preview", async () => {
  const columns = [{ source: "Type", target: "payCode" }];
  const known = { source: "Care", kind: "normal" };
  const mapping = { columns, layout: "shift", format: { headerRow: 1 }, payCodes: [known] };
  const stageOf = async (...codes: string[]) => {
    vi.spyOn(timesheetImportsAPI, "upload").mockResolvedValueOnce({
      data: {
        import: { headers: ["Type"], period: WEEK },
        codes: codes.map((source) => ({ source, rows: 1 })),
        emptyColumns: [],
        suggestion: { beta: false, mappingId: "1", mapping },
        preview: {},
      } as unknown as UploadResult,
    } as Awaited<ReturnType<typeof timesheetImportsAPI.upload>>);
    const sent = { file: new File([], "a.csv"), payDate: "2026-10-30", freq: "W1" } as const;
    return (await uploadFile("company", sent)).name;
  };
  expect([await stageOf("Care"), await stageOf("Care", "Bank holiday")]).toEqual([
    "preview",
    "mapping",
  ]);
});

test("whom a name means in earlier files isn't asked again, but can be corrected after the preview", async () => {
  const steve = { name: "Steve Hill", employeeId: "1" };
  const people = {
    names: [steve],
    employees: [{ employeeId: "1", name: "Stephen Hill", payrollId: "E1" }],
  };
  const mapping = { columns: [], format: { headerRow: 1 }, payCodes: [], people: [steve] };
  const imp = { headers: ["Staff"], period: MONTH };
  vi.spyOn(timesheetImportsAPI, "upload").mockResolvedValueOnce({
    data: {
      import: imp,
      codes: [],
      emptyColumns: [],
      suggestion: { beta: true, mappingId: null, mapping },
      people,
      preview: null,
    } as unknown as UploadResult,
  } as Awaited<ReturnType<typeof timesheetImportsAPI.upload>>);
  vi.spyOn(timesheetImportsAPI, "map").mockResolvedValueOnce({
    data: { import: imp, summary: {}, codes: [], people },
  } as unknown as Awaited<ReturnType<typeof timesheetImportsAPI.map>>);
  const sent = { file: new File([], "a.csv"), payDate: "2026-10-30", freq: "M1" } as const;
  const stage = await uploadFile("company", sent);
  const { uploaded } = stage as { uploaded: UploadedFile };
  expect(hasOpenNames(uploaded.input.mapping, uploaded.people)).toBe(false);
  const { previewed } = (await runMapping("company", uploaded, uploaded.input)) as {
    previewed: { uploaded: UploadedFile };
  };
  expect(hasOpenNames(uploaded.input.mapping, previewed.uploaded.people)).toBe(true);
});

test("a file's salaries are paid and saved only if the clerk says so", () => {
  const opened = (summary: object, change: object = {}) => {
    const uploaded = { suggestion: { useFileRates: true }, ...change };
    const { useFileRates, saveRates } = openingChoices({ summary, uploaded } as never);
    return [useFileRates, saveRates];
  };
  expect(opened({ hasOtherRates: true })).toEqual([true, false]);
  expect(opened({ hasOtherRates: true, hasNewSalaries: true })).toEqual([false, false]);
  const choices = { useFileRates: true, saveRates: true };
  expect(opened({ hasNewSalaries: true }, { choices })).toEqual([true, true]);
});
