import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import mongoose from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { loadTaxYearConfigFromDb } from "../../../core/taxYears/taxYearRates.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import type { DemoDocument, DemoPayment } from "./demoDocument.ts";
import { validateFPSData } from "./demoRules.ts";
import { GOVTALK_SAMPLE, XML_SAMPLE } from "./demoSamples.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(() => void loadTestSettings());

const show = (path: string) => api.call("GET", `/demo/${path}`);
const post = (fpsData: unknown) => api.call("POST", "/demo/fps-xml-custom", { body: { fpsData } });

/** The sample document, with overrides for the payment or the document. */
function sample(payment: object = {}, document: object = {}): DemoDocument {
  const { employees, ...submission } = structuredClone(GOVTALK_SAMPLE.fullPaymentSubmission);
  const [employee] = employees;
  Object.assign(employee?.employment?.payment ?? {}, payment);
  return { ...GOVTALK_SAMPLE, fullPaymentSubmission: { ...submission, employees, ...document } };
}

describe("the sample messages", () => {
  test("an FPS by itself, in the namespace of today's tax year", async () => {
    const { headers, body } = await show("fps-xml");
    expect(headers.get("content-type")).toMatch(/^application\/xml/u);
    const lines = String(body).split("\n");
    expect(lines.slice(0, 4)).toEqual([
      '<?xml version="1.0" encoding="UTF-8"?>',
      '<IRenvelope xmlns="http://www.govtalk.gov.uk/taxation/PAYE/RTI/FullPaymentSubmission/26-27/1">',
      "  <IRheader>",
      "    <Keys>",
    ]);
    expect(lines.at(-1)).toBe("</IRenvelope>");
    expect(body.match(/Key Type="\w+"/gu)).toEqual([
      'Key Type="UTR"',
      'Key Type="TaxOfficeNumber"',
      'Key Type="TaxOfficeReference"',
    ]);
    expect(body).toMatch(/<Principal>\s+<Name>/u);
    expect(body).toContain("<TaxablePay>4166.67</TaxablePay>");
  });

  test.each([
    ["2026-04-05", "25-26"],
    ["2026-04-06", "26-27"],
  ])("on %s the tax year is %s", async (QUORVEX_TODAY, taxYear) => {
    loadTestSettings({ QUORVEX_TODAY });
    expect((await show("fps-xml")).body).toContain(`FullPaymentSubmission/${taxYear}/1"`);
  });

  test("a GovTalk message without real credentials, the same each time but for its id and time", async () => {
    const [one, other] = await Promise.all([show("fps-govtalk-xml"), show("fps-govtalk-xml")]);
    const constant = ({ body }: typeof one) =>
      String(body).replace(/<(TransactionID|Timestamp)>[^<]+/gu, "<$1>");
    expect(constant(one)).toBe(constant(other));
    expect(one.body).not.toBe(other.body);
    expect(one.body).toMatch(/<IRmark Type="generic">[^a-z<]{20}</u);
    expect(one.body).toContain("<CorrelationID>DEMO_CORRELATION_ID</CorrelationID>");
    expect(one.body).not.toMatch(/UTR|Principal|Manifest/u);
  });

  test("the structure, the rules and the guide", async () => {
    const [structure, rules, guide] = await Promise.all(
      ["fps-json", "fps-validation", "field-guide"].map(show),
    );
    expect(structure?.body.data.fullPaymentSubmission.employees).toHaveLength(1);
    expect(rules?.body.rules).toMatchObject({
      conditional: { starter: { required: ["startDate", "startDec"] } },
      patterns: { officeNo: "^\\d{3}$" },
    });
    expect(guide?.body.content).toContain("niLettersAndValues");
  });

  test("the tax years of the boundary dates, once all of them have rates", async () => {
    expect((await show("tax-year-calculator")).body.code).toBe("SERVER_ERROR");
    const published = mongoose.connection.collection("admin_tax_year_configs");
    await published.insertOne({ ...config["25-26"], taxYear: "24-25", status: "active" });
    await loadTaxYearConfigFromDb();
    const { current, testResults } = (await show("tax-year-calculator")).body;
    expect(current).toMatchObject({ date: "2026-10-26", taxYear: "26-27" });
    const years = testResults.map(({ taxYear }: { taxYear: string }) => taxYear);
    expect(years).toEqual(["24-25", "25-26", "25-26", "25-26", "26-27"]);
  });
});

describe("a posted document", () => {
  test("is written with its values escaped, and never logged", async () => {
    const log = vi.spyOn(console, "log");
    const car = {
      make: "A & B",
      firstRegd: "2024-01-01",
      co2: 0,
      zeroEmissionsMileage: 0,
      fuel: "A",
    };
    const cars = [{ ...car, price: 30_000, availFrom: "2025-04-06", cashEquiv: 900 }];
    const finalSubmission = { dateSchemeCeased: "2025-04-05" };
    const email = { address: "a@example.com", type: '"<x>', preferred: false };
    const fps = {
      ...sample({ cars }, { finalSubmission }),
      header: structuredClone(GOVTALK_SAMPLE.header),
    };
    fps.header.principal = { contact: { email, telephone: { number: "1", mobile: false } } };
    const { status, body } = await post(fps);
    expect(status).toBe(200);
    const compact = String(body).replace(/>\s+</gu, "><");
    expect(compact).toContain('<Email Type="&quot;&lt;x&gt;" Preferred="no">a@example.com</Email>');
    expect(compact).toContain('<Telephone Mobile="no"><Number>1</Number></Telephone>');
    expect(compact).toContain("<Make>A &amp; B</Make>");
    expect(compact).toContain("<ZeroEmissionsMileage>0</ZeroEmissionsMileage>");
    expect(compact).toContain(
      "<FinalSubmission><DateSchemeCeased>2025-04-05</DateSchemeCeased></FinalSubmission>",
    );
    expect(log.mock.calls.join("\n")).not.toContain("a@example.com");
    log.mockRestore();
  });

  test("is refused with what is wrong with it, or as a server error when it can't be written", async () => {
    expect(await post(undefined)).toMatchObject({
      status: 400,
      body: { success: false, message: "FPS data is required" },
    });
    expect((await post({})).body).toEqual({
      success: false,
      message: "FPS Data validation failed",
      errors: ["Header bölümü eksik"],
      warnings: [],
    });
    const incomplete = sample();
    Object.assign(incomplete.fullPaymentSubmission.employees[0]?.employment ?? {}, {
      niLettersAndValues: [{ niLetter: "A" }],
    });
    expect(await post(incomplete)).toMatchObject({ status: 500, body: { code: "SERVER_ERROR" } });
  });
});

describe("the rules", () => {
  test("accept the samples", () => {
    const nothing = { isValid: true, errors: [], warnings: [] };
    expect([XML_SAMPLE, GOVTALK_SAMPLE].map(validateFPSData)).toEqual([nothing, nothing]);
  });

  test.each<[Partial<Record<keyof DemoPayment, unknown>>, string | undefined]>([
    [{ taxDeductedOrRefunded: 0 }, "payment.taxDeductedOrRefunded eksik"],
    [{ hoursWorked: 30 }, "Geçersiz HoursWorked değeri: 30"],
    [{ hoursWorked: "e" }, "Geçersiz HoursWorked değeri: e"],
    [{ taxablePay: -0.01 }, "TaxablePay değeri sınırlar dışında"],
    [{ taxablePay: "much" }, undefined],
    [{ periodsCovered: null }, "PeriodsCovered değeri sınırlar dışında"],
    [{ periodsCovered: 99 }, undefined],
  ])("a payment with %o: %s", (payment, error) => {
    const { errors } = validateFPSData(sample(payment));
    expect(errors).toEqual(error ? [`Employee 1: ${error}`] : []);
  });

  test.each([
    [{ employees: [] }, ["En az bir çalışan gerekli"]],
    [{ employees: [{ employment: {} }] }, ["Employee 1: EmployeeDetails eksik"]],
    [{ empRefs: null }, ["EmpRefs bölümü eksik"]],
  ])("a submission with %o", (submission, errors) => {
    expect(validateFPSData(sample({}, submission)).errors).toEqual(errors);
  });

  test("a loan that isn't recovered is only a warning", () => {
    const { employees } = sample().fullPaymentSubmission;
    Object.assign(employees[0]?.employment ?? {}, { starter: { studentLoan: true } });
    expect(validateFPSData(sample({}, { employees }))).toEqual({
      isValid: true,
      errors: [],
      warnings: ["Employee 1: Student loan var ama StudentLoanRecovered eksik"],
    });
  });
});
