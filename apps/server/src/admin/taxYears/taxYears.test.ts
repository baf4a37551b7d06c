import { SUPPORTED_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { beforeAll, beforeEach, describe, expect, test } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
  type TestAdminApi,
} from "../../../test/adminApi.ts";
import { beforeNext } from "../../../test/races.ts";
import { schemaRelease } from "../../../test/schemaRelease.ts";
import { currentRates, loadTaxYearConfigFromDb } from "../../core/taxYears/taxYearRates.ts";
import { TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { refreshSeededYears, seedTaxYearConfigs } from "../seed/seedTaxYears.ts";

let api: TestAdminApi;
let admin: TestAdmin;
beforeAll(async () => {
  api = await startTestAdminApi();
  return () => api.stop();
});
beforeEach(async () => {
  await api.database.clear();
  await seedTaxYearConfigs();
  admin = await api.addAdmin("admin");
});

const dataOf = async (method: string, path: string, body?: object) =>
  (await admin.call(method, `/tax-years${path}`, body)).body.data;
const clone = (sourceYear: string, newYear: string) =>
  dataOf("POST", "/clone", { sourceYear, newYear });
const activeOf = async (year: string) => (await dataOf("GET", `?status=active&taxYear=${year}`))[0];

async function ratesInForce() {
  await loadTaxYearConfigFromDb();
  return currentRates();
}

test("a year is cloned, edited, published and rolled back", async () => {
  const seeded = await activeOf("26-27");
  const { id, ...draft } = await clone("26-27", "26-27");
  expect(draft).toMatchObject({
    status: "draft",
    version: 1,
    note: "Cloned from 26-27",
    createdBy: admin.id,
  });
  expect(JSON.stringify(draft.nic)).toBe(JSON.stringify(builtIn["26-27"]?.nic));

  await dataOf("PUT", `/${id}`, {
    statutory: { weeklyStandardRate: 200 },
    effectiveFrom: "2026-04-06",
    status: "active",
  });
  expect(await dataOf("GET", `/${id}/preview`)).toMatchObject({
    baselineMode: "replace",
    refusedPath: null,
    warnings: [],
    diff: [
      { path: "effectiveFrom", from: null, to: "2026-04-06T00:00:00.000Z", kind: "changed" },
      { path: "statutory.weeklyStandardRate", from: 194.32, to: 200, kind: "changed" },
    ],
  });
  expect((await ratesInForce())["26-27"]?.statutory.weeklyStandardRate).toBe(194.32);

  expect(await dataOf("POST", `/${id}/publish`)).toMatchObject({
    status: "active",
    version: 2,
    publishedBy: admin.id,
  });
  expect((await ratesInForce())["26-27"]?.statutory.weeklyStandardRate).toBe(200);
  expect(outcomeOf(await admin.call("PUT", `/tax-years/${seeded.id}`, {}))).toBe("409 ARCHIVED");

  await dataOf("POST", `/${seeded.id}/publish`);
  expect((await ratesInForce())["26-27"]).toEqual(builtIn["26-27"]);
  expect(await auditRowsOf(id)).toMatchObject([
    { action: "clone", after: { from: "26-27", to: "26-27" } },
    {
      action: "update",
      before: { statutory: { weeklyStandardRate: 194.32 } },
      after: { statutory: { weeklyStandardRate: 200 } },
    },
    { action: "publish", after: { taxYear: "26-27", status: "active", version: 2 } },
  ]);
});

test("a new document is a draft with empty blocks, whatever the body says, and a clone prefers the active one", async () => {
  const draft = await dataOf("POST", "", {
    taxYear: "26-27",
    status: "active",
    version: 7,
    bik: {},
  });
  const stored = await dataOf("GET", `/${draft.id}`);
  expect([stored.status, stored.version, stored.nic, stored.bik]).toEqual([
    "draft",
    1,
    {},
    undefined,
  ]);
  expect((await clone("26-27", "40-41")).nic).toEqual(builtIn["26-27"]?.nic);
});

test("the preview names the value for which the payroll ignores a document", async () => {
  const { id } = await clone("26-27", "26-27");
  await dataOf("PUT", `/${id}`, {
    statutory: { weeklyStandardRate: 200 },
    pensionLimits: { lowerLimit: "6240", upperLimit: 1 },
  });
  expect((await dataOf("GET", `/${id}/preview`)).refusedPath).toBe("pensionLimits.lowerLimit");
  expect((await dataOf("POST", `/${id}/publish`)).status).toBe("active");
  expect((await ratesInForce())["26-27"]).toEqual(builtIn["26-27"]);
});

describe("a year whose versions don't fit its FPS schema", () => {
  const needed = { rtiNamespaceVersion: 2, fpsSchemaVersion: "v2" };

  test("gets the right ones when it is published, as the preview says", async () => {
    const { id, ...copied } = await clone("26-27", "27-28");
    expect(copied).toMatchObject({ rtiNamespaceVersion: 1, fpsSchemaVersion: "v1" });
    expect((await dataOf("GET", `/${id}/preview`)).neededVersions).toEqual(needed);
    expect(await dataOf("POST", `/${id}/publish`)).toMatchObject({ status: "active", ...needed });
  });

  test("gets them if another operator's save falls into the publication", async () => {
    const { id } = await clone("27-28", "27-28");
    const old = { rtiNamespaceVersion: 1, fpsSchemaVersion: "v1" };
    beforeNext(TaxYearConfigs, "findOneAndUpdate", () => dataOf("PUT", `/${id}`, old));
    expect(await dataOf("POST", `/${id}/publish`)).toMatchObject({ status: "active", ...needed });
  });

  test("gets them with the next release if it was published before they were checked", async () => {
    const changed = { rtiNamespaceVersion: 1, note: "Checked", updatedBy: admin.id };
    await TaxYearConfigs.updateOne({ taxYear: "27-28" }, changed);
    await refreshSeededYears();
    expect(await activeOf("27-28")).toMatchObject({ ...changed, ...needed });
  });

  test("keeps the right ones in every save while it is active, and follows a stored schema", async () => {
    const { id } = await activeOf("26-27");
    const saved = await dataOf("PUT", `/${id}`, { rtiNamespaceVersion: 2, note: "Checked" });
    expect(saved).toMatchObject({ rtiNamespaceVersion: 1, note: "Checked" });

    const superAdmin = await api.addAdmin("super_admin");
    const { xsd, xslt } = schemaRelease("FullPaymentSubmission", "26-27");
    const [second, rules] = [xsd, xslt].map((text) => text.replace("26-27/1", "26-27/2"));
    const stored = await superAdmin.call("POST", "/fps-validator/schemas", {
      xsd: second,
      xslt: rules,
    });
    expect(stored.body.data).toMatchObject({ taxYear: "26-27", yearVersion: 2 });
    expect(await activeOf("26-27")).toMatchObject({ id, rtiNamespaceVersion: 2 });
    await refreshSeededYears();
    expect(await activeOf("26-27")).toMatchObject({ id, rtiNamespaceVersion: 2 });
    const removed = await superAdmin.call("DELETE", "/fps-validator/schemas/26-27");
    expect(removed.body.data).toMatchObject({ deleted: true, yearVersion: 1 });
    expect(await auditRowsOf(id)).toMatchObject([
      { after: { rtiNamespaceVersion: 1, note: "Checked" } },
      { before: { rtiNamespaceVersion: 1 }, after: { rtiNamespaceVersion: 2 } },
      { before: { rtiNamespaceVersion: 2 }, after: { rtiNamespaceVersion: 1 } },
    ]);
  });
});

test("unsaved changes of the active document are previewed and not stored", async () => {
  const before = await activeOf("26-27");
  const nic = structuredClone(before.nic);
  nic.employee.primaryThreshold = 125_700;
  const preview = await dataOf("POST", `/${before.id}/preview`, { nic });
  expect(preview.diff).toEqual([
    { path: "nic.employee.primaryThreshold", from: 12_570, to: 125_700, kind: "changed" },
  ]);
  expect(preview.samples.rows[2]).toMatchObject({ gross: 30_000, employeeNI: 0 });
  expect(await activeOf("26-27")).toEqual(before);
});

test.each([
  ["30-31", "previous-year", SUPPORTED_YEARS.at(-1)],
  ["20-21", "first", undefined],
])("a draft of %s has the baseline mode %s", async (year, mode, baseline) => {
  const preview = await dataOf("GET", `/${(await clone("26-27", year)).id}/preview`);
  expect([preview.baselineMode, preview.baseline?.taxYear]).toEqual([mode, baseline]);
});

test.each([
  ["POST", "", { taxYear: "2026-27" }, "400 VALIDATION_ERROR"],
  ["PUT", "/ACTIVE", { nic: [] }, "400 VALIDATION_ERROR"],
  ["PUT", "/ACTIVE", { nic: null }, "400 VALIDATION_ERROR"],
  ["PUT", "/ACTIVE", { rtiNamespaceVersion: 0 }, "400 VALIDATION_ERROR"],
  ["PUT", "/ACTIVE", { effectiveTo: "2027-02-31" }, "400 VALIDATION_ERROR"],
  ["PUT", "/ACTIVE", { taxYear: "25-26" }, "409 DUPLICATE"],
  ["POST", "/ACTIVE/publish", {}, "409 ALREADY_ACTIVE"],
  ["DELETE", `/${"a".repeat(24)}`, {}, "404 CONFIG_NOT_FOUND"],
  ["POST", "/clone", { sourceYear: "10-11", newYear: "11-12" }, "404 SOURCE_NOT_FOUND"],
  ["POST", "/clone", { sourceYear: "26-27", newYear: "40-41" }, "409 DRAFT_EXISTS"],
])("%s %s %j is refused and changes nothing", async (method, path, body, outcome) => {
  await clone("26-27", "40-41");
  const before = await dataOf("GET", "");
  const url = `/tax-years${path.replace("ACTIVE", (await activeOf("26-27")).id)}`;
  expect(outcomeOf(await admin.call(method, url, body))).toBe(outcome);
  expect(await dataOf("GET", "")).toEqual(before);
});

test("of two publishes at once, one document becomes active", async () => {
  const [first, second] = [
    await clone("26-27", "26-27"),
    await dataOf("POST", "", { taxYear: "26-27" }),
  ];
  beforeNext(TaxYearConfigs, "findOneAndUpdate", () => dataOf("POST", `/${second.id}/publish`));
  expect((await admin.call("POST", `/tax-years/${first.id}/publish`)).body.error.message).toBe(
    "Duplicate value for taxYear",
  );
  expect((await activeOf("26-27")).id).toBe(second.id);
});

describe("seeded years", () => {
  test("are the built-in ones, and a figure stays provisional until it is changed", async () => {
    const years: { id: string; taxYear: string }[] = await dataOf("GET", "");
    const previews = await Promise.all(years.map(({ id }) => dataOf("GET", `/${id}/preview`)));
    expect(previews.filter(({ refusedPath }) => refusedPath !== null)).toEqual([]);
    expect(previews.filter(({ neededVersions }) => neededVersions !== null)).toEqual([]);
    const next = years.findIndex(({ taxYear }) => taxYear === "27-28");
    expect(previews[next].provisional).toContain("statutory.weeklyStandardRate");
    expect(await ratesInForce()).toEqual(builtIn);
    await dataOf("PUT", `/${(await activeOf("27-28")).id}`, {
      statutory: { weeklyStandardRate: 201 },
    });
    expect((await ratesInForce())["27-28"]?.provisional).toEqual(
      builtIn["27-28"]?.provisional?.filter((path) => path !== "statutory.weeklyStandardRate"),
    );
  });

  test.each([
    ["the admin seed", seedTaxYearConfigs, 194.32],
    ["a release", refreshSeededYears, undefined],
  ])(
    "are rewritten by %s only while nobody has changed them",
    async (_name, seed, archivedYearsRate) => {
      await TaxYearConfigs.updateMany({}, { statutory: { weeklyStandardRate: 1 } });
      await dataOf("PUT", `/${(await activeOf("27-28")).id}`, { note: "Checked" });
      await dataOf("DELETE", `/${(await activeOf("26-27")).id}`);
      await seed();
      const active = await Promise.all(["25-26", "26-27", "27-28"].map(activeOf));
      expect(active.map((year) => year?.statutory.weeklyStandardRate)).toEqual([
        187.18,
        archivedYearsRate,
        1,
      ]);
    },
  );
});
