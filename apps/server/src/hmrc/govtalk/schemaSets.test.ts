import { beforeAll, describe, expect, test } from "vitest";
import {
  epsMessage,
  fpsMessage,
  MESSAGE_DAY,
  MESSAGE_YEARS,
  type MessageYear,
} from "../../../test/rtiMessages.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { validateMessage } from "./gate.ts";
import type { MessageKind } from "./hmrcService.ts";

const MESSAGE = { FPS: fpsMessage, EPS: epsMessage };
const SINCE_26: readonly MessageYear[] = ["26-27", "27-28"];

beforeAll(() => void loadTestSettings({ QUORVEX_TODAY: MESSAGE_DAY }));

/** Applies "this → that" to the first match, or removes the first element named by "without Element". */
function changed(message: string, change: string): string {
  const [from = "", to = ""] = change.split(" → ");
  const [, element] = /^without (\w+)$/u.exec(change) ?? [];
  const result = element
    ? message.replace(new RegExp(`<${element}[ >][^]*?</${element}>`, "u"), "")
    : message.replace(from, to);
  if (result === message) throw new Error(`nothing changed by "${change}"`);
  return result;
}

/** The errors that each year's set finds in its message, deduplicated across years. */
async function found(
  kind: MessageKind,
  years: readonly MessageYear[],
  changes: readonly string[] = [],
): Promise<{ rules: string[]; elements: string[] }> {
  const results = await Promise.all(
    years.map((year) => validateMessage(kind, changes.reduce(changed, MESSAGE[kind](year)))),
  );
  const answers = results.map((result) => {
    if (result.skipped) throw new Error(result.reason);
    const refused = result.xsd.errors.map(({ message }) => /\}(\w+)'/u.exec(message)?.[1]);
    const broken = result.schematron.errors.map(({ number }) => number);
    return { rules: broken.join(" "), elements: refused.join(" ") };
  });
  return {
    rules: [...new Set(answers.map(({ rules }) => rules))],
    elements: [...new Set(answers.map(({ elements }) => elements))],
  };
}

/** A row of a table: what is wrong, the rules broken or elements refused, and the changes that do it. */
type Case = [what: string, expected: string, ...changes: string[]];

test.each(["FPS", "EPS"] as const)("an %s with every item is valid in each year", async (kind) => {
  expect(await found(kind, MESSAGE_YEARS)).toEqual({ rules: [""], elements: [""] });
});

describe("each business rule finds what breaks it, in each year", () => {
  const LUMP_SUM = '<TrivialCommutationPayment type="A">1.00</TrivialCommutationPayment>';

  test.each<Case>([
    ["another office in the header", "7821", 'TaxOfficeNumber">123 → TaxOfficeNumber">124'],
    ["another PAYE reference there", "7822", 'Reference">A246 → Reference">A247'],
    ["a wrong check digit", "7882", "2234567890 → 2234567891"],
    ["neither NI number nor address", "7823", "<NINO>CE987654A</NINO> → "],
    ["neither forename nor initials", "7824", "<Initials>J B</Initials> → "],
    ["one line of a starter", "7829", "<Line>LEEDS</Line> → "],
    ["one line abroad, and no NI number", "7823 7825 7829", "<Line>75001 Paris</Line> → "],
    ["a partner without a forename", "7846", "<Fore>John</Fore> → "],
    ["a wife's letter of a man", "7849", "<Gender>F → <Gender>M", "<Gender>F → <Gender>M"],
    ["a wife's letter of somebody too young", "7955", "1961-04-05 → 1961-04-06"],
    ["a Freeport letter without the place", "7954", "without EmployeeWorkplacePostcode"],
    ["no date of birth", "QV11", "without BirthDate"],
    ["a birth in the future", "QV12", "1990-02-28 → 2030-02-28"],
    ["the same NI letter twice", "QV13", "<NIletter>M → <NIletter>A"],
    ["a pensioner's declaration", "QV14", "<OccPension> → <StartDec>C</StartDec><OccPension>"],
    ["nobody's appointment", "QV15", "without DirectorsNIC"],
    ["a change to no payroll ID", "QV16", "without PayId"],
    ["two lump sums of one type", "QV18", `<FlexibleDrawdown> → ${LUMP_SUM}<FlexibleDrawdown>`],
    [
      "a ceased scheme, no date and somebody who stays",
      "QV17 QV02",
      "ForYear → BecauseSchemeCeased",
      "/ForYear → /BecauseSchemeCeased",
    ],
    [
      "a scheme that will cease, it doesn't say so",
      "7876 QV02",
      "<ForYear>yes</ForYear> → <DateSchemeCeased>2030-01-01</DateSchemeCeased>",
    ],
  ])("FPS: %s", async (_what, rules, ...changes) => {
    expect(await found("FPS", MESSAGE_YEARS, changes)).toMatchObject({ rules: [rules] });
  });

  test.each<Case>([
    ["no miscarriage indicator", "7956", "without MiscarriageNIRE"],
    ["no workplace there", "7957", "without EmployeeWorkplacePostcodeNIRE"],
  ])(
    "FPS with Northern Ireland's bereavement pay, from 2026-27: %s",
    async (_what, rules, ...changes) => {
      expect(await found("FPS", SINCE_26, changes)).toMatchObject({ rules: [rules] });
    },
  );

  test.each<Case>([
    ["a car gone before it came", "7937", "<AvailTo>2027-12 → <AvailTo>2027-01"],
    ["fuel withdrawn before it was provided", "7938", "<Withdrawn>2027 → <Withdrawn>2026"],
    ["a car registered in the future", "7939", "<FirstRegd>2025 → <FirstRegd>2029"],
    ["free fuel without its amount", "7992", "without CashEquivFuel"],
    ["an amount without a car", "7993", "without Car"],
    ["private medical without its cost", "8015", "without CostToEmployer"],
    ["no Class 1A NICs of the period", "7995 8002 8017 QV21", "without Class1ANICs"],
    ["no Class 1A NICs to date", "7997 8004 8019 QV22", "without Class1ANICsYTD"],
    ["no total of the period", "QV23", "without BenefitsTaxedViaPayroll"],
    ["no total to date", "QV24", "without BenefitsTaxedViaPayrollYTD"],
  ])("FPS with benefits, from 2027-28: %s", async (_what, rules, ...changes) => {
    expect(await found("FPS", ["27-28"], changes)).toMatchObject({ rules: [rules] });
  });

  const ITEMS =
    "NoPaymentForPeriod NoPaymentDates PeriodOfInactivity EmpAllceInd ApprenticeshipLevy Account FinalSubmission";
  const AMOUNTS =
    "SMPRecovered SPPRecovered SAPRecovered ShPPRecovered SPBPRecovered SNCPRecovered NICCompensationOnSMP " +
    "NICCompensationOnSPP NICCompensationOnSAP NICCompensationOnShPP NICCompensationOnSPBP " +
    "NICCompensationOnSNCP CISDeductionsSuffered";
  const withoutAll = (elements: string) => elements.split(" ").map((each) => `without ${each}`);

  test.each<Case>([
    ["another office in the header", "7821", 'TaxOfficeNumber">123 → TaxOfficeNumber">124'],
    ["a wrong check digit", "7882", "2234567890 → 2234567891"],
    ["CIS deductions of no company", "7953", "without COTAXRef"],
    ["a scheme that will cease", "7876", "<DateSchemeCeased>20 → <DateSchemeCeased>21"],
    ["a ceased scheme without its date", "QV02", "without DateSchemeCeased"],
    ["a part of a tax month", "QV33", "-10-05</To> → -10-04</To>"],
    ["inactivity that has begun", "QV34", "<From>2027-11-06 → <From>2024-11-06"],
  ])("EPS: %s", async (_what, rules, ...changes) => {
    expect(await found("EPS", MESSAGE_YEARS, changes)).toMatchObject({ rules: [rules] });
  });

  test("EPS: nothing to report, or no amount to recover", async () => {
    const northern = withoutAll(
      "SPBPRecoveredInNorthernIreland NICCompensationOnSPBPinNorthernIreland",
    );
    const nothing = withoutAll(`${ITEMS} RecoverableAmountsYTD`);
    expect(await found("EPS", SINCE_26, nothing)).toMatchObject({ rules: ["7913"] });
    const noAmount = [...withoutAll(AMOUNTS), ...northern];
    expect(await found("EPS", SINCE_26, noAmount)).toMatchObject({ rules: ["QV31"] });
  });

  test("EPS of 2025-26: state aid without a claim", async () => {
    const noClaim = ["<EmpAllceInd>yes → <EmpAllceInd>no"];
    expect(await found("EPS", ["25-26"], noClaim)).toMatchObject({ rules: ["QV32"] });
  });
});

test("rules and schema of another year refuse the whole message", async () => {
  const result = await validateMessage("FPS", fpsMessage("26-27"), "25-26");
  expect(result).toMatchObject({
    valid: false,
    xsd: { errors: [{ message: expect.stringContaining("No matching global declaration") }] },
    schematron: { errors: [{ number: "QV01" }] },
  });
});

describe("the schema refuses", () => {
  test.each<Case>([
    [
      "a year that isn't the namespace's",
      "RelatedTaxYear",
      "<RelatedTaxYear>2 → <RelatedTaxYear>1",
    ],
    ["another end of the year", "PeriodEnd", "-04-05</PeriodEnd> → -04-06</PeriodEnd>"],
    ["a message without an IRmark", "Sender", "without IRmark"],
    ["an agent's postcode without a line", "PostCode", "<Line>1 Agent Street, Suite #2</Line> → "],
    ["an e-mail address with an apostrophe", "Email", "mary@ → m'ary@"],
    ["a NINO prefix that isn't used", "NINO", "AB123456C → BG123456C"],
    ["a letter that isn't ASCII", "Sur", "Hill-O'Dea → Hıll"],
    ["a name of 36 letters", "Sur", `Hill-O'Dea → ${"n".repeat(36)}`],
    ["a fifth address line", "Line", `<Line>LEEDS</Line> → ${"<Line>LEEDS</Line>".repeat(4)}`],
    ["an address line that starts with a mark", "Line", "12 HIGH STREET → (REAR) HIGH STREET"],
    ["a postcode in lower case", "UKPostcode", "LS6 2AB → ls6 2ab"],
    ["a payroll ID that ends with a space", "PayId", "E-1001 → E-1001 "],
    ["a tax code with its regime's letter", "TaxCode", ">1257L → >S1257L"],
    ["a missing tax code", "TaxablePay", "without TaxCode"],
    ["week 55", "WeekNo", "<WeekNo>56 → <WeekNo>55"],
    [
      "a week beside a month",
      "WeekNo",
      "<MonthNo>7</MonthNo> → <MonthNo>7</MonthNo><WeekNo>30</WeekNo>",
    ],
    ["hours in place of a band", "HoursWorked", "<HoursWorked>D → <HoursWorked>37.5"],
    ["an amount without pence", "TaxablePay", "<TaxablePay>3000.00 → <TaxablePay>3000"],
    ["a negative figure to date", "SMPYTD", "<SMPYTD> → <SMPYTD>-"],
    ["an indicator that says no", "OnStrike", "<OnStrike>yes → <OnStrike>no"],
    ["part of an NI letter's figures", "LELtoPTYTD", "without AtLELYTD"],
    ["an unknown student loan plan", "StudentLoanRecovered", 'PlanType="04" → PlanType="03"'],
    [
      "two kinds of secondment",
      "InOutUK",
      "<StartDec>B</StartDec> → ",
      "</PostgradLoan> → </PostgradLoan><Seconded><Stay183DaysOrMore>yes</Stay183DaysOrMore><InOutUK>yes</InOutUK></Seconded>",
    ],
  ])("in an FPS of each year, %s", async (_what, elements, ...changes) => {
    expect(await found("FPS", MESSAGE_YEARS, changes)).toMatchObject({ elements: [elements] });
  });

  test.each<Case>([
    ["a name of 29 characters", "AccountHoldersName", `Ozturk &amp; Co. → ${"n".repeat(29)}`],
    ["a sort code with hyphens", "SortCode", "010203 → 01-02-03"],
    ["seven digits of an account", "AccountNo", "<AccountNo>0 → <AccountNo>"],
    ["month 13", "TaxMonth", "<TaxMonth>7 → <TaxMonth>13"],
    ["a levy allowance above its limit", "AnnualAllce", "15000.00 → 15000.01"],
    ["dates without their indicator", "NoPaymentDates", "without NoPaymentForPeriod"],
  ])("in an EPS of each year, %s", async (_what, elements, ...changes) => {
    expect(await found("EPS", MESSAGE_YEARS, changes)).toMatchObject({ elements: [elements] });
  });

  const surplus = ["<Flexibly", "</Flexibly"].map((tag) => {
    const renamed = tag.replace("Flexibly", "DefinedBenefitSurplus");
    return `${tag}AccessingPensionRights → ${renamed}`;
  });
  const UNTIL_26: readonly MessageYear[] = ["25-26", "26-27"];

  test.each<[readonly MessageYear[], MessageKind, ...Case]>([
    [["25-26"], "FPS", "plan 5", "StudentLoanRecovered", 'PlanType="04 → PlanType="05'],
    [SINCE_26, "FPS", "plan 5", "", 'PlanType="04 → PlanType="05'],
    [["25-26"], "FPS", "SPBPNIREYTD", "SPBPNIREYTD", "</SPBPYTD> → </SPBPYTD><SPBPNIREYTD/>"],
    [
      UNTIL_26,
      "FPS",
      "Benefits",
      "Benefits",
      "<EmpeePenContribnsPaid> → <Benefits/><EmpeePenContribnsPaid>",
    ],
    [UNTIL_26, "FPS", "a scheme's surplus", "DefinedBenefitSurplus", ...surplus],
    [["27-28"], "FPS", "a scheme's surplus", "", ...surplus],
    [
      ["25-26"],
      "EPS",
      "SPBPRecoveredInNorthernIreland",
      "SPBPRecoveredInNorthernIreland",
      "<SNCPRecovered> → <SPBPRecoveredInNorthernIreland/><SNCPRecovered>",
    ],
    [
      SINCE_26,
      "EPS",
      "DeMinimisStateAid",
      "DeMinimisStateAid",
      "</EmpAllceInd> → </EmpAllceInd><DeMinimisStateAid/>",
    ],
  ])("in %j an %s with %s: %j", async (years, kind, _what, elements, ...changes) => {
    expect(await found(kind, years, changes)).toMatchObject({ elements: [elements] });
  });
});
