/*
 * Builds summaries in XML and checks them against the gate and against the rules that change with
 * the tax year. One sample fills each group of the summary, and the cases reuse it with another
 * year, another time or no agent. The years come from SUPPORTED_YEARS, so a newly supported year
 * is put through the gate without an edit here.
 */
import type { EpsJson } from "@quorvex/contracts/eps";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { startYearOf, SUPPORTED_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { beforeEach, describe, expect, test } from "vitest";
import { summarize, validateEps } from "../govtalk/gate.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { buildEPSXML, buildEpsBody, epsNamespace } from "./epsXml.ts";

const LAST_YEAR = SUPPORTED_YEARS.at(-1) ?? "";
const lastStartYear = startYearOf(LAST_YEAR);

// Sets today to 30 October of the last supported year, which lies in tax month 7 (6 October to 5
// November), the month that year's summary reports. The void drops the return value, since Vitest
// would call a returned function as a clean-up.
beforeEach(() => void loadTestSettings({ QUORVEX_TODAY: `${lastStartYear}-10-30` }));

/**
 * Used for each year, although the Northern Ireland amount may appear only from 2026-27; before
 * that the builder has to leave it out.
 */
const paid = { smp: 100, spp: 0, sap: 1, shpp: 1, spbp: 200, spbpNI: 100, sncp: 1 };

/** An agent's summary that reports everything it can, of month 7 if the year isn't over. */
const everythingOf = (taxYear: TaxYearLabel): EpsJson => ({
  taxYear,
  sender: "Agent",
  agent: {
    agentId: "AG-1",
    company: "Owner & Co",
    address: { lines: ["9 New Street", "Floor 3", "", "Leeds", "Yorks", "North"], country: "GB" },
    contact: {
      name: { title: "Mr", forename: "Ada", surname: "O'Neil" },
      email: { address: "ada@example.com" },
      telephone: { number: "0113 496 0000" },
    },
  },
  employerData: {
    taxOfficeNumber: "123",
    taxOfficeReference: "A&B",
    accountsOfficeReference: "123PA00012345",
    COTAXRef: "2234567890",
  },
  noPayment: { from: `20${taxYear.slice(0, 2)}-08-06`, to: `20${taxYear.slice(0, 2)}-10-05` },
  inactivity: { from: `${lastStartYear}-11-06`, to: `${lastStartYear + 1}-02-05` },
  empAllceInd: "yes",
  deMinimis: { Indust: true, Agri: true },
  recoverable: {
    taxMonth: taxYear === LAST_YEAR ? 7 : 12,
    recovered: paid,
    compensation: { spbpNI: 9 },
    cisSuffered: 0,
  },
  levy: { levyDueYTD: 0, taxMonth: 7, annualAllce: 15_000 },
  account: { holder: "Owner & Co.", accountNo: "01234567", sortCode: "010203" },
  finalSubmission: {
    becauseSchemeCeased: true,
    dateSchemeCeased: `20${taxYear.slice(0, 2)}-10-15`,
    forYear: true,
  },
});
/**
 * Its own label stays 26-27 where a case passes another year to buildEpsBody, so there the
 * argument alone must decide the year's rules.
 */
const EVERYTHING = everythingOf("26-27");

test.each(SUPPORTED_YEARS)(
  "everything that an EPS of %s reports passes the gate",
  async (taxYear) => {
    const check = summarize(await validateEps(buildEPSXML(everythingOf(taxYear))));
    expect(check).toMatchObject({ valid: true, xsdErrors: [], schematronErrors: [] });
  },
);

describe("the summary", () => {
  // The back-reference makes each match end at the closing tag of the element it began with.
  const withoutTime = (xml: string) => xml.replaceAll(/<(TransactionID|Timestamp)>.*?<\/\1>/gu, "");

  test("of the same content differs in transaction id and time only", () => {
    const [one, other] = ["2026-07-01T12:00:00Z", "2026-07-02T12:00:00Z"].map((time) =>
      buildEPSXML(EVERYTHING, { timestamp: new Date(time) }),
    );
    expect(one).not.toBe(other);
    expect(withoutTime(one ?? "")).toBe(withoutTime(other ?? ""));
  });

  test("names Northern Ireland's recoveries from 2026-27, and state aid up to 2025-26", () => {
    const itemsOf = (taxYear: string) => {
      const xml = buildEpsBody(EVERYTHING, taxYear);
      // The bracket ties the match to the end of a tag name; a split into more than one piece
      // means that the item occurs.
      return ["NorthernIreland>", "DeMinimisStateAid>"].map((item) => xml.split(item).length > 1);
    };
    const [first, ...later] = SUPPORTED_YEARS.map(itemsOf);
    expect(first).toEqual([false, true]);
    expect(later).toEqual(later.map(() => [true, false]));
  });

  test("has at most four agent address lines, and no agent block without agent data", () => {
    // Of the six lines the empty one is dropped before the cut to four, so Yorks still fits and
    // North is lost.
    const lines = [...buildEPSXML(EVERYTHING).matchAll(/<Line>(.*?)</gu)].map(([, line]) => line);
    expect(lines).toEqual(["9 New Street", "Floor 3", "Leeds", "Yorks"]);
    // The sender is still Agent here, so the missing data alone must suppress the block.
    const { agent: _agent, ...employer } = EVERYTHING;
    expect(buildEPSXML(employer)).not.toContain("<Agent>");
  });

  test("can't be built for a year without a schema", () => {
    expect(epsNamespace("27-28")).toMatch(/\/EmployerPaymentSummary\/27-28\/2$/u);
    expect(() => buildEPSXML({ ...EVERYTHING, taxYear: "40-41" })).toThrow(
      `EPS: tax year 40-41 is not supported (${SUPPORTED_YEARS.join(", ")})`,
    );
  });
});
