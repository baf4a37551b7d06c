/*
 * Checks the page's tax rates with a running API, with only a cache, and with neither. The module
 * under test keeps its answer in module state, so each test gets a new copy from `startPage`,
 * which fills the storage and sets the API's address before the import.
 */
import { taxYear2026 } from "@quorvex/rules/taxYear/2026-27";
import { startTestApi, type TestApi } from "@quorvex/server/test/api";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { installPageGlobals } from "../../../test/pageGlobals.ts";

let api: TestApi;

beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
afterEach(() => vi.useRealTimers());

/** The module as it is after a page load. */
async function startPage(apiUrl: string, cache?: object) {
  const { stored } = installPageGlobals();
  if (cache) stored.set("taxConfig", JSON.stringify(cache));
  // The next imports run their modules again. The address is set after this, on the same new copy
  // of the config that `taxConfig.ts` then imports.
  vi.resetModules();
  (await import("../api/config.ts")).API_CONFIG.BASE_URL = apiUrl;
  return { stored, ...(await import("./taxConfig.ts")) };
}

const OFFLINE = "http://127.0.0.1:1";
const STALE = { ...taxYear2026, statutory: { weeklyStandardRate: 1 } };

test("every year is fetched and cached, and replaces stale rates", async () => {
  const page = await startPage(api.url, {
    taxYear: "26-27",
    config: STALE,
    rates: { "26-27": STALE, "27-28": STALE },
  });
  const loading = page.reloadTaxRates();
  // The cache is read before the first wait inside `loadTaxConfig`, so the stale rates already
  // serve while the request runs.
  expect(page.getFetchedConfig()).toEqual(STALE);
  const rates = await loading;
  for (const year of ["25-26", "26-27", "27-28"]) {
    expect(rates[year]).toEqual((await api.call("GET", `/tax-config/${year}`)).body.data.config);
  }
  expect(JSON.parse(page.stored.get("taxConfig") ?? "").rates).toEqual(rates);

  // A year without a usable answer leaves both the active year and the rates as they were.
  await page.loadTaxConfig("99-00");
  expect([page.getActiveTaxYear(), page.getTaxRates()]).toEqual(["2026/27", rates]);
});

test("without a connection the cache serves", async () => {
  const config = {
    ...taxYear2026,
    statutory: { weeklyStandardRate: 0 },
    provisional: ["statutory"],
  };
  const page = await startPage(OFFLINE, {
    taxYear: "26-27",
    config,
    availableYears: ["25-26", "2030-31", "next"],
  });
  await page.loadTaxConfig();
  // "2030-31" adds 2030, "next" doesn't have the form of a tax year, and duplicates are merged.
  expect(page.ratesTaxYears()).toEqual([2025, 2026, 2027, 2030]);
  // The minimum wages of the next tax year are in force already.
  vi.useFakeTimers({ now: new Date("2026-04-02"), toFake: ["Date"] });
  // The cached weekly rate of 0 isn't positive, so the built-in one is shown. Whole pounds are
  // rounded: 10,000 / 12 = 833.33 gives £833.
  expect(page.statutoryRateVars("geçici")).toEqual({
    statRate: `£${taxYear2026.statutory.weeklyStandardRate}`,
    statLel: "£129.00",
    statYear: "2026/27 (geçici)",
    statPensionFrom: "£6,240",
    statPensionTo: "£50,270",
    statEnrolmentPay: "£10,000",
    statEnrolmentMonthlyPay: "£833",
    statEnrolmentWeeklyPay: "£192",
    statEmployeePension: 5,
    statEmployerPension: 3,
    statRolledUpHoliday: 12.07,
    statEmployerNicsFrom: "£5,000",
    statSmallEmployerNics: "£45,000",
    statWageFrom21: "£12.71",
    statWageFrom18: "£10.85",
    statWageFrom16: "£8.00",
    statWageApprentice: "£8.00",
    statWagesSince: "01/04/2026",
  });
});

// London is an hour ahead of UTC in April, so 23:00 UTC on the 5th is midnight on 6 April, when
// the tax year starts.
test.each([
  ["2027-04-05T22:59:00Z", "2026/27"],
  ["2027-04-05T23:00:00Z", "2027/28"],
])("without any answer, the active year at %s is London's: %s", async (now, year) => {
  const page = await startPage(OFFLINE);
  vi.useFakeTimers({ now: new Date(now), toFake: ["Date"] });
  expect(page.getActiveTaxYear()).toBe(year);
});
