/*
 * Checks the public tax-year reads over HTTP, and the rates table behind them while years are
 * published and archived in the database. The tests share one server and one table kept in memory,
 * so order counts: the first two expect built-in figures, and the last replaces some of them.
 */
import { SUPPORTED_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import mongoose from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { currentRates, loadTaxYearConfigFromDb } from "./taxYearRates.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

const published = () => mongoose.connection.collection("admin_tax_year_configs");

test("anybody reads the figures of a year; without one, of today's", async () => {
  const named = await api.call("GET", "/tax-config/25-26");
  expect(named.body.data.config.nic.lowerEarningsLimit).toBe(6_500);
  const todays = await api.call("GET", "/tax-config");
  expect(todays.body).toMatchObject({
    success: true,
    data: { taxYear: "26-27", availableYears: SUPPORTED_YEARS },
  });
});

test("a year without rates is refused, never answered with another's", async () => {
  // The first label is well formed but unknown, the second has the wrong form, and plain objects
  // inherit `constructor`, so a bare lookup by key would find something there.
  for (const path of ["/tax-config/40-41", "/tax-config/2026-27", "/tax-config/constructor"]) {
    const answer = await api.call("GET", path);
    expect(answer.status).toBe(404);
    expect(answer.body).toEqual({
      success: false,
      code: "TAX_YEAR_NOT_FOUND",
      message: "Vergi yılı ayarları bulunamadı / Tax year settings not found",
    });
  }
  expect(() => getConfig("40-41", currentRates())).toThrow(
    `Bilinen: ${SUPPORTED_YEARS.join(", ")}.`,
  );
  // 1 May 2040 falls in 40-41, so the route without a year must fail too, not fall back to the
  // latest rates.
  loadTestSettings({ QUORVEX_TODAY: "2040-05-01" });
  expect((await api.call("GET", "/tax-config")).status).toBe(404);
  loadTestSettings();
});

test("a published year takes over, whole, until it is archived", async () => {
  // `bik` and `nmw` are left out of the documents, so they can only come from the built-in year;
  // 40-41 has none, hence the undefined below.
  const { bik, nmw, provisional: _none, ...blocks } = getConfig("26-27", currentRates());
  const statutory = { weeklyStandardRate: 200 };
  // Written past the Mongoose schema, which could otherwise cast the string before it is stored.
  await published().insertMany([
    { taxYear: "26-27", status: "active", ...blocks, statutory },
    { taxYear: "40-41", status: "active", ...blocks },
    { taxYear: "25-26", status: "draft", ...blocks, statutory },
    // A string in place of a number would be concatenated instead of added.
    { taxYear: "27-28", status: "active", ...blocks, pensionLimits: { lowerLimit: "6240" } },
  ]);
  await loadTaxYearConfigFromDb();
  expect(currentRates()["26-27"]).toMatchObject({ statutory, bik, nmw });
  expect(currentRates()["40-41"]?.bik).toBeUndefined();
  expect(currentRates()["25-26"]?.statutory.weeklyStandardRate).toBe(187.18);
  expect(currentRates()["27-28"]?.pensionLimits.lowerLimit).toBe(6_240);

  await published().updateMany({}, { $set: { status: "archived" } });
  // Archiving alone changes nothing in memory. A load starts from the built-in years again, which
  // drops the published ones.
  await loadTaxYearConfigFromDb();
  expect(currentRates()["26-27"]?.statutory.weeklyStandardRate).toBe(194.32);
});
