/**
 * Sound RTI messages, spoiled one rule or element at a time, with what HMRC answers. A message is the one of
 * `rtiMessages.ts`, on 30 October 2027 unless a row names another day.
 */
import { EMPLOYER_KEYS, epsMessage, fpsMessage, type MessageYear } from "./rtiMessages.ts";

/** What is wrong, the rules broken and elements refused, and the changes that do it. */
export type Spoiled = readonly [what: string, codes: string, ...changes: string[]];

/** A change is "Element = content", "without Element" or "text → other text", and made to the first match. */
function changed(message: string, change: string): string {
  // The name must be a single word at the very start, with a space on both sides of the equals
  // sign. So `PlanType="04" → PlanType="05"` isn't taken for this form, although it contains an
  // equals sign. The content may be empty: "Fore = " keeps the element with nothing in it. Only
  // one space after the sign belongs to the syntax, so the second one in "PayId =  E-1001" becomes
  // part of the payroll ID.
  const [, set, content] = /^(\w+) = (.*)$/u.exec(change) ?? [];
  // From here on, `name` says that an element is meant, and `set` tells the two element forms
  // apart: it stays undefined for "without Car", where `name` is "Car".
  const name = set ?? /^without (\w+)$/u.exec(change)?.[1];
  if (name === undefined) {
    // Nothing after the arrow means that the text is deleted, as in "<Line>LEEDS</Line> → ". The
    // space after that arrow is part of the separator and must stay. Without it the string isn't
    // split, and the whole change, arrow included, is searched for. An empty change replaces
    // nothing by nothing and returns the message as it was.
    const [from = "", to = ""] = change.split(" → ");
    // A string pattern replaces the first occurrence only. The replacement is a function so that a
    // dollar sign in the new text would be taken literally.
    return message.replace(from, () => to);
  }
  // After the name comes either the closing bracket or a space and attributes, so "Fore" doesn't
  // match `<ForeignCountry>`. The lazy middle part ends at the first closing tag of that name, and
  // may span several lines. An element written as `<Name/>` isn't matched, so such a change leaves
  // the message alone.
  const element = new RegExp(`<${name}((?: [^>]*)?)>[^]*?</${name}>`, "u");
  // Setting the content keeps the attributes: "TrivialCommutationPayment = 1000.50" leaves the
  // payment's type in place, so that only the amount is spoiled. Removing an element takes its
  // tags and attributes too.
  return message.replace(element, (_all, attributes: string) =>
    set === undefined ? "" : `<${name}${attributes}>${content}</${name}>`,
  );
}

/**
 * Applies the changes in order, each to the result of the one before, so a later change can rely
 * on an earlier one. The ceased scheme shows this: "ForYear → BecauseSchemeCeased" renames the
 * opening tag, which comes first, and "/ForYear → /BecauseSchemeCeased" then renames the closing
 * tag. The message passed in isn't altered.
 */
export function spoiled(message: string, changes: readonly string[]): string {
  return changes.reduce((before, change) => {
    const after = changed(before, change);
    // A change without effect would leave the message sound in that respect, and the expected
    // codes would then be compared with the answer to the wrong message. This also stops a row
    // whose text no longer occurs in the base message, and one that sets the content that is
    // already there.
    if (after === before) throw new Error(`nothing changed by "${change}"`);
    return after;
  }, message);
}

/**
 * It serves both as a surname and as a payroll ID, and the rows that use it expect exactly that
 * element to be refused. A shorter text could make them acceptable.
 */
const LONG = "n".repeat(36);
/**
 * The row for 7885 inserts this before `<FlexibleDrawdown>`, and so picks an employee who has such
 * a payment. The type must be one that this employee already has, or there wouldn't be two lump
 * sums of one type.
 */
const LUMP_SUM = '<TrivialCommutationPayment type="A">1.00</TrivialCommutationPayment>';
/** Adds a secondment to the starter details. */
const seconded = (content: string) =>
  `</PostgradLoan> → </PostgradLoan><Seconded>${content}</Seconded>`;

/** Each row spoils the first employee that has what it changes. */
export const EMPLOYEES: readonly Spoiled[] = [
  ["neither NI number nor address", "7823", "<NINO>CE987654A</NINO> → "],
  ["neither forename nor initials", "7824", "without Initials"],
  [
    "one line abroad, and no NI number",
    "7823 7825",
    "<Line>75001 Paris</Line> → ",
    "without Starter",
  ],
  ["one line of a starter", "7829", "<Line>LEEDS</Line> → "],
  ["only a country", "7825 7829 7932", "Address = <ForeignCountry>FRANCE</ForeignCountry>"],
  ["no date of birth", "7907", "without BirthDate"],
  ["a birth in the future", "5001", "BirthDate = 2027-10-31"],
  ["a birth 130 years ago", "7826", "BirthDate = 1897-10-30"],
  ["a partner without a forename", "7846", "<Fore>John</Fore> → "],
  ["a partner without shared parental pay", "7845", "without ShPPYTD"],
  ["nobody's appointment", "7883", "without DirectorsNIC"],
  ["a start 31 days ahead", "7828", "StartDate = 2027-11-30"],
  ["a start without a declaration", "7878 7881", "without StartDec"],
  ["a pensioner's declaration", "7879", "<OccPension> → <StartDec>C</StartDec><OccPension>"],
  ["a pension of nothing", "7878", "Amount = 0.00"],
  ["a pension that isn't marked", "7881 7916", "without OccPenInd"],
  ["a seconded worker's declaration", "7880", seconded("<InOutUK>yes</InOutUK>")],
  ["a secondment without its stay", "7931", seconded("")],
  ["a citizenship without a stay", "7884 7931", seconded("<EEACitizen>yes</EEACitizen>")],
  ["empty starter details", "7934", "Starter = "],
  ["a leaving date 31 days ahead", "7831", "LeavingDate = 2027-11-30"],
  ["a payment after leaving, without the date", "7847", "without LeavingDate"],
  ["two lump sums of one type", "7885", `<FlexibleDrawdown> → ${LUMP_SUM}<FlexibleDrawdown>`],
  ["a flexible payment of nothing", "7936", "without TaxablePayment", "without NontaxablePayment"],
  ["a wife's letter of a man", "7849", "<NIletter>I → <NIletter>B", "Gender = M"],
  ["a wife's letter of somebody too young", "7955", "1961-04-05 → 1961-04-06"],
  ["a Freeport letter without the place", "7954", "without EmployeeWorkplacePostcode"],
  ["the same NI letter twice", "7850", "<NIletter>M → <NIletter>A"],
  ["figures of letter X", "7852 7853 7854 7863 7864 7865 7866", "<NIletter>A → <NIletter>X"],
  ["contributions above pension age", "7865 7866", "<NIletter>A → <NIletter>C"],

  ["a NINO prefix that isn't used", "NINO", "NINO = BG123456C"],
  ["a letter that isn't ASCII", "Sur", "Sur = Hıll"],
  ["a name of 36 letters", "Sur", `Sur = ${LONG}`],
  ["an empty forename", "Fore", "Fore = "],
  ["six initials", "Initials", "Initials = J B CD"],
  ["a fifth address line", "Line", `<Line>LEEDS</Line> → ${"<Line>LEEDS</Line>".repeat(4)}`],
  ["an address line that starts with a mark", "Line", "Line = (REAR) HIGH STREET"],
  ["a postcode of 11 characters", "UKPostcode", "UKPostcode = LS6 2ABCDEF"],
  ["a gender that HMRC doesn't know", "Gender", "Gender = X"],
  [
    "a workplace in lower case",
    "EmployeeWorkplacePostcode",
    "EmployeeWorkplacePostcode = dn31 3sw",
  ],
  ["a payroll ID that starts with a space", "PayId", "PayId =  E-1001"],
  ["a payroll ID of 36 characters", "PayId", `PayId = ${LONG}`],
  ["an appointment in week 55", "TaxWkOfApptOfDirector", "TaxWkOfApptOfDirector = 55"],
  ["a start date with a time zone", "StartDate", "StartDate = 2025-10-01Z"],
  ["a leaving date of long ago", "LeavingDate", "LeavingDate = 2019-04-05"],
  ["a payment before the tax year", "PmtDate", "PmtDate = 2025-04-05"],
  ["a payment after the tax year", "PmtDate", "PmtDate = 2028-04-06"],
  ["a tax code with its regime's letter", "TaxCode", "TaxCode = S1257L"],
  ["a missing tax code", "TaxablePay", "without TaxCode"],
  ["week 55", "WeekNo", "WeekNo = 55"],
  ["a month with a leading zero", "MonthNo", "MonthNo = 07"],
  ["a week beside a month", "WeekNo", "</MonthNo> → </MonthNo><WeekNo>30</WeekNo>"],
  ["hours in place of a band", "HoursWorked", "HoursWorked = 37.5"],
  ["an unknown reason for being late", "LateReason", "LateReason = I"],
  ["100 periods", "PeriodsCovered", "PeriodsCovered = 100"],
  ["an amount without pence", "TaxablePay", "TaxablePay = 3000"],
  ["an amount with a leading zero", "TaxablePay", "TaxablePay = 03000.00"],
  ["a negative figure to date", "SMPYTD", "SMPYTD = -1.00"],
  ["a million of statutory pay", "SMPYTD", "SMPYTD = 1000000.00"],
  ["an indicator that says no", "OnStrike", "OnStrike = no"],
  ["pence of a student loan", "StudentLoanRecovered", "StudentLoanRecovered = 10.50"],
  ["pence of a loan to date", "StudentLoansTD", "StudentLoansTD = 70.50"],
  ["pence of a postgraduate loan", "PostgradLoanRecovered", "PostgradLoanRecovered = 5.50"],
  ["an unknown student loan plan", "StudentLoanRecovered", 'PlanType="04" → PlanType="03"'],
  ["pence of a lump sum", "TrivialCommutationPayment", "TrivialCommutationPayment = 1000.50"],
  ["an NI letter that doesn't exist", "NIletter", "NIletter = O"],
  ["part of an NI letter's figures", "LELtoPTYTD", "without AtLELYTD"],
  ["pence at the lower earnings limit", "AtLELYTD", "AtLELYTD = 559.50"],
  ["too much up to the threshold", "LELtoPTYTD", "LELtoPTYTD = 10000.00"],
  ["too much up to the upper limit", "PTtoUELYTD", "PTtoUELYTD = 100000.00"],
  ["negative contributions to date", "EmpeeContribnsYTD", "EmpeeContribnsYTD = -1.00"],
];

/** Each row spoils the FPS of 2026-27 outside its employees. */
export const FPS: readonly Spoiled[] = [
  ["no keys in the header", "5004 7821 7822", `<IRheader>\n        ${EMPLOYER_KEYS} → <IRheader>`],
  ["another office in the envelope", "5005", 'TaxOfficeNumber">123 → TaxOfficeNumber">124'],
  ["another office", "7821", "OfficeNo = 124"],
  ["another PAYE reference", "7822", "PayeRef = A247"],
  ["the class of an EPS", "7837", "Class = HMRC-PAYE-RTI-EPS"],
  ["no class", "7837 Qualifier", "without Class"],
  ["a wrong check digit", "7882", "COTAXRef = 2234567891"],
  ["two UTRs", "7952", "<COTAXRef> → <SAUTR>2234567890</SAUTR><COTAXRef>"],
  ["another year", "7844 7889", "RelatedTaxYear = 24-25"],
  ["the day after the year's end", "7844", "PeriodEnd = 2027-04-06"],
  [
    "a ceased scheme without its date",
    "7875",
    "ForYear → BecauseSchemeCeased",
    "/ForYear → /BecauseSchemeCeased",
  ],
  ["an empty final submission", "7933", "FinalSubmission = "],
  ["an empty principal", "Principal", "Principal = "],
  ["an agent's postcode without a line", "PostCode", "without Line"],
  ["an e-mail address with an apostrophe", "Email", "Email = m'ary@example.com"],
  ["a contact's surname of 36 letters", "Sur", `Sur = ${LONG}`],
  ["a contact's title of 5 letters", "Ttl", "Ttl = Madam"],
  ["a telephone number with a plus", "Number", "Number = +44 113 496 0000"],
];

/** Any one of them is enough for an EPS. */
const EPS_ITEMS = [
  "NoPaymentForPeriod",
  "NoPaymentDates",
  "PeriodOfInactivity",
  "EmpAllceInd",
  "RecoverableAmountsYTD",
  "ApprenticeshipLevy",
  "Account",
  "FinalSubmission",
];

/**
 * Builds a change, so the message must already have a `PeriodOfInactivity`. The dates aren't
 * checked or ordered here, because some rows need them backwards. On 30 October 2027 the sound
 * start is 2027-11-06, the first day of the next tax month. The rows about length and order start
 * there, so that they break their own rule and not 7873 as well. From 2027-11-06 to 2028-12-05 is
 * 13 months, which gives 7871 alone.
 */
const inactive = (from: string, to: string) =>
  `PeriodOfInactivity = <From>${from}</From><To>${to}</To>`;

/** Each row spoils the EPS of 2026-27, on 30 October 2027. */
export const EPS: readonly Spoiled[] = [
  ["the class of an FPS", "7838", "Class = HMRC-PAYE-RTI-FPS"],
  ["nothing to report", "7913", ...EPS_ITEMS.map((item) => `without ${item}`)],
  ["a part of a tax month", "From", "-08-06</From> → -08-07</From>"],
  ["no payments, backwards", "7869", "-08-06</From> → -12-06</From>"],
  ["dates without their indicator", "NoPaymentDates", "without NoPaymentForPeriod"],
  ["inactivity that has begun", "7873", inactive("2027-10-06", "2028-04-05")],
  ["inactivity that begins later", "7873", inactive("2027-12-06", "2028-04-05")],
  ["inactivity of 13 months", "7871", inactive("2027-11-06", "2028-12-05")],
  ["inactivity, backwards", "7872", inactive("2027-11-06", "2027-11-05")],
  ["inactivity that is over", "7873 7874", inactive("2027-08-06", "2027-10-05")],
  ["recoverable amounts without one", "7912", "RecoverableAmountsYTD = <TaxMonth>12</TaxMonth>"],
  ["month 13", "TaxMonth", "TaxMonth = 13"],
  ["CIS deductions of no company", "7953", "without COTAXRef"],
  ["100 million of statutory pay", "SMPRecovered", "SMPRecovered = 100000000.00"],
  ["pence of the levy", "LevyDueYTD", "LevyDueYTD = 5000.50"],
  ["a levy allowance above its limit", "AnnualAllce", "AnnualAllce = 15000.01"],
  ["a name of 29 characters", "AccountHoldersName", `AccountHoldersName = ${"n".repeat(29)}`],
  ["a sort code with hyphens", "SortCode", "SortCode = 01-02-03"],
  ["seven digits of an account", "AccountNo", "AccountNo = 1234567"],
  ["a scheme that will cease", "7876 DateSchemeCeased", "DateSchemeCeased = 2027-10-31"],
];

/** State aid, in the EPS of 2025-26. HMRC's compiled rules for it aren't at hand. */
export const STATE_AID: readonly Spoiled[] = [
  ["a claim without it", "7940", "without DeMinimisStateAid"],
  ["no sector", "7941", "DeMinimisStateAid = "],
  ["no claim", "7942", "EmpAllceInd = no"],
  ["sectors, and that it doesn't apply", "7947 7950", "</Indust> → </Indust><NA>yes</NA>"],
  [
    "fisheries and transport",
    "7948 7949",
    "DeMinimisStateAid = <FisheriesAqua>yes</FisheriesAqua><RoadTrans>yes</RoadTrans><NA>yes</NA>",
  ],
];

/** HMRC takes these, and our messages never have them. */
export const NEVER_SENT: readonly Spoiled[] = [
  [
    "unpaid absence",
    "UnpaidAbsence",
    "</OnStrike> → </OnStrike><UnpaidAbsence>yes</UnpaidAbsence>",
  ],
  ["a scheme for seconded workers", "EPM6", seconded("<EPM6>yes</EPM6>")],
  [
    "cars before 2027-28",
    "Benefits",
    `<EmpeePenContribnsPaid> → <Benefits><Car><Make>Skoda</Make><FirstRegd>2024-03-01</FirstRegd>
      <CO2>30</CO2><Fuel>A</Fuel><Amendment>no</Amendment><Price>30000.00</Price>
      <AvailFrom>2026-04-06</AvailFrom><CashEquiv>900.00</CashEquiv></Car></Benefits>
      <EmpeePenContribnsPaid>`,
  ],
  [
    "a manifest",
    "Manifest",
    `<IRmark → <Manifest><Contains><Reference><Namespace>urn:x</Namespace>
      <SchemaVersion>2026-v1.0</SchemaVersion><TopElementName>X</TopElementName>
      </Reference></Contains></Manifest><IRmark`,
  ],
];

/**
 * Replaces all the recoverable amounts by a single pound, because a month without an amount would
 * be refused with 7912. The days in `BY_DAY` lie at the edges of what is accepted: month 1 is
 * refused on 2026-03-05, accepted from 2026-03-06 to 2026-05-19, and refused again on 2026-05-20.
 */
const recovered = (taxMonth: number) =>
  `RecoverableAmountsYTD = <TaxMonth>${taxMonth}</TaxMonth><SMPRecovered>1.00</SMPRecovered>`;

/** What HMRC answers to one item of an EPS of 2026-27, by the day on which it is sent. */
export const BY_DAY: readonly [day: string, codes: string, item: string][] = [
  ["2026-03-05", "7918", recovered(1)],
  ["2026-03-06", "", recovered(1)],
  ["2026-05-19", "", recovered(1)],
  ["2026-05-20", "7918", recovered(1)],
  ["2026-12-05", "7927", recovered(10)],
  ["2027-02-19", "", recovered(10)],
  ["2027-03-20", "7928", recovered(11)],
  ["2027-02-05", "7929", recovered(12)],
  ["2030-02-05", "", recovered(12)],
  ["2026-12-05", "", inactive("2026-12-06", "2027-01-05")],
  ["2026-12-06", "", inactive("2027-01-06", "2027-02-05")],
  ["2026-12-06", "7873", inactive("2026-12-06", "2027-01-05")],
];

/**
 * This has to match the text in the FPS exactly, including the lack of white space, because
 * `SURPLUS` searches for it as plain text.
 */
const RIGHTS = "<FlexiblyAccessingPensionRights>yes</FlexiblyAccessingPensionRights>";
/**
 * Renames the element in both its opening and its closing tag, which the "Element = content" form
 * can't do, as it changes only what is inside. The same change is listed for every year with
 * different results: the new element is refused in 25-26 and 26-27, and accepted in 27-28.
 */
const SURPLUS = `${RIGHTS} → ${RIGHTS.replaceAll("FlexiblyAccessingPensionRights", "DefinedBenefitSurplus")}`;

/** What belongs to some tax years only. */
export const EMPLOYEES_OF: Readonly<Record<MessageYear, readonly Spoiled[]>> = {
  "25-26": [
    ["plan 5", "StudentLoanRecovered", 'PlanType="04" → PlanType="05"'],
    ["the miscarriage indicator", "MiscarriageNIRE", "</SPBPYTD> → </SPBPYTD><MiscarriageNIRE/>"],
    ["a pension scheme's surplus", "DefinedBenefitSurplus", SURPLUS],
  ],
  "26-27": [
    ["plan 5", "", 'PlanType="04" → PlanType="05"'],
    ["no miscarriage indicator", "7956", "without MiscarriageNIRE"],
    ["no workplace in Northern Ireland", "7957", "without EmployeeWorkplacePostcodeNIRE"],
    ["a pension scheme's surplus", "DefinedBenefitSurplus", SURPLUS],
  ],
  "27-28": [
    ["a pension scheme's surplus", "", SURPLUS],
    ["a car gone before it came", "7937", "AvailFrom = 2028-01-01"],
    ["fuel withdrawn before it was provided", "7938", "Provided = 2027-10-01"],
    ["a car registered in the future", "7939", "FirstRegd = 2029-03-01"],
    ["free fuel without its amount", "7992", "without CashEquivFuel"],
    ["an amount without a car", "7993", "without Car"],
    ["private medical without its cost", "8015", "without CostToEmployer"],
    ["no Class 1A NICs of the period", "7995 8002 8017 QV21", "without Class1ANICs"],
    ["no Class 1A NICs to date", "7997 8004 8019 QV22", "without Class1ANICsYTD"],
    ["no total of the period", "QV23", "without BenefitsTaxedViaPayroll"],
    ["no total to date", "QV24", "without BenefitsTaxedViaPayrollYTD"],
  ],
};

/** An EPS of 2026-27 that reports this item alone. */
export function epsOf(item: string): string {
  // `item` is a change such as "PeriodOfInactivity = …", and its start tells which of the items to
  // keep. It must therefore begin with a name from `EPS_ITEMS`; otherwise all eight would be
  // removed.
  const others = EPS_ITEMS.filter((each) => !item.startsWith(each));
  // For `recovered(1)` this makes seven removals and then sets `RecoverableAmountsYTD`. Since
  // `spoiled` throws when a removal finds nothing, the sound EPS of 26-27 must contain every one
  // of the eight items.
  return spoiled(epsMessage("26-27"), [...others.map((each) => `without ${each}`), item]);
}

/** An FPS with an employee for each row: the first sound one that has what the row changes. */
export function fpsOf(year: MessageYear, rows: readonly Spoiled[]): string {
  const message = fpsMessage(year);
  // The lazy match yields one string for each employee. If there are none, the first row fails
  // below with its own description.
  const sound = message.match(/<Employee>[^]*?<\/Employee>/gu) ?? [];
  // Each row starts from a sound employee, never from one that another row has spoiled, so errors
  // don't add up. Several rows may pick the same employee, who then appears several times. The
  // order of the rows is kept: the third employee of the result belongs to the third row.
  const employees = rows.map(([what, , ...changes]) => {
    const employee = sound.find((each) => changed(each, changes[0] ?? "") !== each);
    if (!employee) throw new Error(`no employee for "${what}"`);
    return spoiled(employee, changes);
  });
  // Unlike the match above, this one is greedy: it runs from the first opening tag to the last
  // closing tag, so all the sound employees give way to the spoiled ones at once. What stands
  // before and after them stays as `fpsMessage` wrote it.
  return message.replace(/<Employee>[^]*<\/Employee>/u, () => employees.join("\n"));
}
