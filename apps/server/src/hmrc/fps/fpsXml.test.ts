import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import type { FpsEntry } from "@quorvex/contracts/fps";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { beforeAll, describe, expect, test } from "vitest";
import { summarize, validateFps } from "../govtalk/gate.ts";
import { everyKindOfPayment, fpsSources, type TestPayment } from "../../../test/fpsRun.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { createFPSJSON } from "./fpsJson.ts";
import { buildEmploymentXML, buildNiBlocksXML, secondedXml } from "./employmentXml.ts";
import {
  buildAddressXML,
  buildFinalSubmissionXML,
  buildFPSXML,
  fpsEmployeeGroups,
  getFPSNamespace,
} from "./fpsXml.ts";
import { getPeriodElement } from "./paymentXml.ts";

beforeAll(() => void loadTestSettings());

const PAYDAY = "2026-10-30";

function entriesOf(payments: readonly TestPayment[]): FpsEntry[] {
  return createFPSJSON(fpsSources(PAYDAY, payments)).employeeData;
}

describe("the message", () => {
  test.each(["2025-10-31", "2026-10-30", "2027-10-29"])(
    "a run of %s with every kind of payment passes the schema and the business rules",
    async (payDate) => {
      const xml = buildFPSXML(createFPSJSON(everyKindOfPayment(payDate)), config);
      expect(summarize(await validateFps(xml))).toMatchObject({
        validated: true,
        valid: true,
        xsdErrors: [],
        schematronErrors: [],
      });
    },
  );

  /** Stored for other readers, or for the default value that the message has anyway. */
  const NOT_SENT = ["amendment", "periodEnd", "periodTotal", "periodsCovered", "taxFreeAmount"];

  test.each(["2026-10-30", "2027-10-29"])(
    "it has every item of the stored FPS of %s",
    (payDate) => {
      const stored = JSON.stringify(createFPSJSON(everyKindOfPayment(payDate)));
      const bodyWithout = (item: string | null) => {
        const rest = JSON.parse(stored, (key, value) => (key === item ? undefined : value));
        return /<Body .+/su.exec(buildFPSXML(rest, config))?.[0];
      };
      const whole = bodyWithout(null);
      const given = stored.matchAll(/"(\w+)":(?!""|"0\.00"|false|[{[])/gu);
      const items = new Set([...given].map(([, item = ""]) => item));
      const unsent = [...items].filter((item) => bodyWithout(item) === whole);
      expect(unsent.filter((item) => !NOT_SENT.includes(item))).toEqual([]);
    },
  );

  test("its tax year is that of the payments, also when it is sent in the next one", () => {
    const json = createFPSJSON(fpsSources("2026-03-31", [{}]));
    const xml = buildFPSXML(json, config, new Date("2026-04-10T12:00:00Z"));
    const year = /<RelatedTaxYear>(.+?)<.RelatedTaxYear>/u.exec(xml)?.[1];
    const end = /<PeriodEnd>(.+?)<.PeriodEnd>/u.exec(xml)?.[1];
    expect([year, end]).toEqual(["25-26", "2026-04-05"]);
    expect(xml).toContain(`<IRenvelope xmlns="${getFPSNamespace("25-26", config)}">`);
    expect(getFPSNamespace("27-28", config)).toMatch(/\/FullPaymentSubmission\/27-28\/2$/u);
  });

  test("its IRmark is the digest of the Body without the mark, canonicalised by another tool", () => {
    const employee = { fullAddress: `Flat "B" & <1>, O'Neill's Yard` };
    const xml = buildFPSXML(createFPSJSON(fpsSources(PAYDAY, [{ employee }])), config);
    const mark = /<IRmark Type="generic">(.+?)<.IRmark>/u.exec(xml);
    const body = /<Body .+<.Body>/su.exec(xml)?.[0] ?? "";
    expect(body).toContain(`</DefaultCurrency>${mark?.[0]}<Sender>`);
    const input = body.replace(mark?.[0] ?? "", "");
    const canonical = execFileSync("xmllint", ["--c14n", "-"], { input });
    expect(mark?.[1]).toBe(createHash("sha1").update(canonical).digest("base64"));
  });

  test("a year without rates has no message", () => {
    const json = createFPSJSON(fpsSources("2029-10-30", [{}]));
    expect(() => buildFPSXML(json, config)).toThrow("29-30");
  });
});

test("a job and a pension of one person are one employee, with the name of the job", () => {
  const pension = { payment: { occPenInd: true }, employee: { nicNumber: "AB123456C" } };
  const job = { employee: { nicNumber: "AB 12 34 56 C", payrollId: "EMP-0" } };
  const nobody = { employee: { nicNumber: "" } };
  expect(fpsEmployeeGroups(entriesOf([pension, nobody, job, nobody]))).toEqual([
    { primary: 2, employments: [2, 0] },
    { primary: 1, employments: [1] },
    { primary: 3, employments: [3] },
  ]);
});

test.each([
  [
    { line1: " 12 High Street", line3: "Leeds", postCode: "ls6 2ab" },
    "Line,Line,UKPostcode LS6 2AB",
  ],
  [{ line1: "Lyon", postCode: "LS6 2AB", foreignCountry: "France" }, "Line,ForeignCountry FRANCE"],
  [{ line1: "", line2: " " }, ""],
])("the address %o", (address, expected) => {
  const xml = buildAddressXML(address);
  const last = /<(UKPostcode|ForeignCountry)>(.+?)</u.exec(xml);
  const lines = [...xml.matchAll(/<Line>/gu)].map(() => "Line");
  expect([...lines, ...(last ? [`${last[1]} ${last[2]}`] : [])].join()).toBe(expected);
  expect(xml === "").toBe(expected === "");
});

test("a final submission has only the indicators that apply", () => {
  expect(buildFinalSubmissionXML({ forYear: "yes" })).toBe(
    "<FinalSubmission><ForYear>yes</ForYear></FinalSubmission>",
  );
  const ceased = { becauseSchemeCeased: "yes", dateSchemeCeased: "2026-10-31" } as const;
  expect(buildFinalSubmissionXML(ceased)).toBe(
    "<FinalSubmission><BecauseSchemeCeased>yes</BecauseSchemeCeased>" +
      "<DateSchemeCeased>2026-10-31</DateSchemeCeased></FinalSubmission>",
  );
  expect(buildFinalSubmissionXML({ dateSchemeCeased: "2026-10-31" })).toBe("");
});

describe("an employment", () => {
  function employmentOf(payment: TestPayment["payment"], year = "26-27"): string {
    return entriesOf([{ payment }])
      .map((entry) => buildEmploymentXML(entry, config[year] ?? { fpsSchemaVersion: "" }))
      .join("");
  }

  test("an invalid amount and a missing tax code are omitted", () => {
    const payment = { payAfterStatDedns: Number.NaN, taxCode: "", unpaidAbsence: true };
    const xml = employmentOf(payment);
    for (const name of ["PayAfterStatDedns", "TaxCode", "UnpaidAbsence"]) {
      expect(xml).not.toContain(`<${name}`);
    }
  });

  test("benefits are itemised only in the 2027-28 schema", () => {
    const none = { period: 0, ytd: 0, annual: 0, reportedInYear: false };
    const medical = { ...none, period: 100, ytd: 700, costToEmployer: 1200 };
    const bik = {
      taxYearStart: 2027,
      cars: { ...none, list: [] },
      carFuel: none,
      vans: { ...none, count: 0 },
      vanFuel: none,
      medical,
      other: { ...none, vouchers: 0 },
      carsVansPeriod: 0,
      taxablePeriod: 100,
      total: medical,
      class1A: { period: 15, ytd: 105 },
    };
    expect(employmentOf({ bik }, "27-28")).toContain(
      "<BenefitsTaxedViaPayroll>100.00</BenefitsTaxedViaPayroll><Benefits><PrivateMedical>",
    );
    expect(employmentOf({ bik }, "26-27")).not.toContain("<Benefits>");
  });

  test.each([
    ["M1", 7, 30, "<MonthNo>7</MonthNo>"],
    ["IR", 7, 30, "<WeekNo>30</WeekNo>"],
    ["W1", 7, undefined, "<MonthNo>7</MonthNo>"],
    ["M1", undefined, undefined, ""],
  ] as const)("paid %s with month %s and week %s", (payFreq, monthNo, weekNo, xml) => {
    expect(getPeriodElement(payFreq, monthNo, weekNo)).toBe(xml);
  });

  test.each([
    ["d ", "D"],
    ["37.5", "D"],
    [15.99, "A"],
    [0, "E"],
    [-3, "E"],
    ["", "E"],
    ["X", "E"],
    [undefined, "E"],
  ])("%s hours are band %s", (hoursWorked, band) => {
    expect(employmentOf({ hoursWorked })).toContain(`<HoursWorked>${band}</HoursWorked>`);
  });

  test("a missing NI figure isn't made up, so that the schema check finds it", () => {
    const block = { niLetter: "A", grossEarningsForNICsInPd: "x", atLELYTD: 0 };
    expect(buildNiBlocksXML(block)).toBe(
      "<NIlettersAndValues><NIletter>A</NIletter>" +
        "<GrossEarningsForNICsInPd>0.00</GrossEarningsForNICsInPd>" +
        "<AtLELYTD>0.00</AtLELYTD></NIlettersAndValues>",
    );
    expect(buildNiBlocksXML(null)).toBe("");
  });

  test("a secondment names one kind of stay", () => {
    expect(secondedXml({ stay: "183plus", eea: false })).toBe(
      "<Seconded><Stay183DaysOrMore>yes</Stay183DaysOrMore></Seconded>",
    );
    expect(secondedXml(undefined)).toBe("");
  });
});
