/**
 * Demo FPS messages: simplified versions of the real ones, with a dummy IRmark and credentials. They are
 * never stored or sent.
 */
import { createHash } from "node:crypto";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { ENVELOPE_NAMESPACE, generateTransactionId, rtiNamespace } from "../../govtalk/envelope.ts";
import { formatMonetaryValue } from "../../govtalk/money.ts";
import { element, isGiven, optionalText, textElement } from "../../govtalk/xml.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import { amount } from "../xmlValues.ts";
import type {
  DemoAgent,
  DemoCar,
  DemoContact,
  DemoDocument,
  DemoEmployee,
  DemoNiBlock,
  DemoPayment,
  DemoSubmission,
} from "./demoDocument.ts";
import { validateFPSData } from "./demoRules.ts";

const log = logFor("demo");
/**
 * Put in front after laidOut has run. PIECES would match it as an opening tag with no closing one,
 * and every line after it would be indented one level too far.
 */
const DECLARATION = '<?xml version="1.0" encoding="UTF-8"?>';

/**
 * The day comes from the platform clock, so whatever sets that clock also decides the tax year
 * and, through it, the namespace of both messages. Each call writes a log line.
 */
export function getCurrentTaxYear(): TaxYearLabel {
  const today = clock.today();
  const { label, start, end } = taxYearOf(today);
  log.info(`tax year ${label}, ${start} to ${end}: ${today}, tax month ${taxMonth(today)}`);
  return label;
}

export function getFPSNamespace(taxYear: TaxYearLabel): string {
  const namespace = rtiNamespace("FPS", taxYear, 1);
  log.info(`namespace ${namespace}`);
  return namespace;
}

/** A shortened SHA-1 of the formatted text. Not a valid IRmark. */
export function generateDemoIRmark(text: string): string {
  // A SHA-1 digest has 20 bytes, which base64 writes as 28 characters; the first 20 of these are
  // kept. Cutting and upper-casing both lose information, so the digest can't be recovered from
  // the result. Equal texts give equal marks.
  return createHash("sha1").update(text).digest("base64").slice(0, 20).toUpperCase();
}

/** An element with its text, an opening tag or a closing one. */
const PIECES = /<([\w-]+)(?:\s[^>]*)?>[^<]*<\/\1>|<\/[^>]+>|<[^>]+>/gu;

/** Pretty-prints: one element per line, indented by two spaces per level. */
function laidOut(xml: string): string {
  // Carried from one piece to the next, so the pieces must be handled in document order. It is
  // right only if every opening tag has its own closing tag; a self-closing tag would count as an
  // opening one and push the rest to the right.
  let depth = 0;
  // Only what PIECES matches survives: text that stands beside child elements is dropped. Without
  // any tag, match returns null and the result is an empty string.
  const lines = (xml.match(PIECES) ?? []).map((piece) => {
    const isClosing = piece.startsWith("</");
    // A piece that contains a closing tag but doesn't start with one is a complete element with
    // its text, so it leaves the depth alone.
    const isWhole = !isClosing && piece.includes("</");
    // A closing tag steps back before its line is written and an opening tag steps forward after
    // it, which puts the two at the same indent. In <A><B>x</B></A>, A opens at depth 0, B is
    // written at depth 1 and A closes at depth 0.
    if (isClosing) depth -= 1;
    const line = "  ".repeat(depth) + piece;
    if (!isClosing && !isWhole) depth += 1;
    return line;
  });
  return lines.join("\n");
}

/**
 * Keeps false apart from not given: false becomes "no", a missing value becomes undefined. Compare
 * yes, which writes nothing for false.
 */
function yesNo(value: boolean | null | undefined): string | undefined {
  return isGiven(value) ? (value ? "yes" : "no") : undefined;
}

/**
 * For flags that are stated only when they are true. False, null and undefined all leave the
 * element out.
 */
function yes(name: string, value: boolean | null | undefined): string {
  return value ? textElement(name, "yes") : "";
}

/**
 * Takes a plain number, so it suits figures that are always there. Those that may be absent go
 * through amount instead.
 */
function pounds(name: string, value: number): string {
  return textElement(name, formatMonetaryValue(value));
}

/**
 * Returns the parts without an element around them, because the callers differ: the principal
 * takes them directly, an agent puts them in Contact, and employeeDetailsXml passes only a name to
 * get a Name element. Each part may be absent.
 */
function generateContact({ name, email, telephone }: DemoContact): string {
  const person =
    name &&
    element(
      "Name",
      optionalText("Ttl", name.title) +
        optionalText("Fore", name.forename) +
        optionalText("Sur", name.surname),
    );
  const mail =
    email &&
    textElement("Email", email.address, {
      Type: isGiven(email.type) ? String(email.type) : undefined,
      Preferred: yesNo(email.preferred),
    });
  const phone =
    telephone &&
    element(
      "Telephone",
      textElement("Number", telephone.number) + optionalText("Extension", telephone.extension),
      {
        Type: isGiven(telephone.type) ? String(telephone.type) : undefined,
        Mobile: yesNo(telephone.mobile),
        Preferred: yesNo(telephone.preferred),
      },
    );
  return [person, mail, phone].filter(Boolean).join("");
}

function agentXml({ agentId, company, address, contact }: DemoAgent): string {
  const place =
    address &&
    element(
      "Address",
      address.lines.map((line) => textElement("Line", line)).join("") +
        optionalText("PostCode", address.postCode) +
        optionalText("Country", address.country),
    );
  // The fallback for place matters: adding undefined to a string would write the word "undefined"
  // into the message. The same fallback is used for the optional groups further down.
  return element(
    "Agent",
    optionalText("AgentID", agentId) +
      optionalText("Company", company) +
      (place ?? "") +
      (contact ? element("Contact", generateContact(contact)) : ""),
  );
}

/**
 * Built once when the module loads, since it takes nothing from the document. Its tax year and
 * schema version are fixed text, whereas the namespace of the envelope follows today's date.
 */
const MANIFEST = element(
  "Manifest",
  element(
    "Contains",
    element(
      "Reference",
      textElement("Namespace", rtiNamespace("FPS", "25-26", 1)) +
        textElement("SchemaVersion", "2025-v1.0") +
        textElement("TopElementName", "FullPaymentSubmission"),
    ),
  ),
);

function generateHeader({ header }: DemoDocument): string {
  const { keys, principal, agent } = header;
  // Each property of keys becomes a Key element in the order of the object, with the property name
  // as its Type. The variable has a capital letter so that the shorthand gives the attribute its
  // exact name.
  const references = Object.entries(keys ?? {}).map(([Type, value]) =>
    optionalText("Key", value, { Type }),
  );
  // The elements appear in the order of this concatenation. The IRmark here is whatever the
  // document holds; generateGovTalkEnvelope builds a header of its own and works out the mark.
  return element(
    "IRheader",
    (keys ? element("Keys", references.join("")) : "") +
      optionalText("PeriodEnd", header.periodEnd) +
      (principal ? element("Principal", generateContact(principal.contact)) : "") +
      (agent ? agentXml(agent) : "") +
      optionalText("DefaultCurrency", header.defaultCurrency) +
      MANIFEST +
      optionalText("IRmark", header.irMark, { Type: "generic" }) +
      optionalText("Sender", header.sender),
  );
}

function carXml(car: DemoCar): string {
  const { freeFuel } = car;
  const fuel =
    freeFuel &&
    element(
      "FreeFuel",
      textElement("Provided", freeFuel.provided) +
        pounds("CashEquiv", freeFuel.cashEquiv) +
        optionalText("Withdrawn", freeFuel.withdrawn),
    );
  // Amendment is written for every car, as "no" when it is not set, while the other optional
  // values are left out. CashEquiv can occur twice with different meanings: directly under Car for
  // the car and inside FreeFuel for the fuel.
  return element(
    "Car",
    textElement("Make", car.make) +
      textElement("FirstRegd", car.firstRegd) +
      textElement("CO2", car.co2) +
      optionalText("ZeroEmissionsMileage", car.zeroEmissionsMileage) +
      textElement("Fuel", car.fuel) +
      optionalText("ID", car.id) +
      textElement("Amendment", car.amendment ? "yes" : "no") +
      pounds("Price", car.price) +
      textElement("AvailFrom", car.availFrom) +
      pounds("CashEquiv", car.cashEquiv) +
      optionalText("AvailTo", car.availTo) +
      (fuel ?? ""),
  );
}

function generatePayment(payment: DemoPayment): string {
  const { taxCode, cars, spbpNIREYTD } = payment;
  // Built in any case but added only if spbpNIREYTD is given. That figure is the switch for the
  // group: without it the miscarriage flag and the workplace postcode are not written, even when
  // they are filled in.
  const northernIreland =
    amount("SPBPNIREYTD", spbpNIREYTD) +
    optionalText("MiscarriageNIRE", yesNo(payment.miscarriageNIRE)) +
    optionalText("EmployeeWorkplacePostcodeNIRE", payment.employeeWorkplacePostcodeNIRE);
  // BasisNonCumulative appears only when it is true, so the false in the samples gives no
  // attribute. An empty list of cars gives no Benefits element.
  return element(
    "Payment",
    optionalText("PayFreq", payment.payFreq) +
      optionalText("PmtDate", payment.pmtDate) +
      optionalText("WeekNo", payment.weekNo) +
      optionalText("MonthNo", payment.monthNo) +
      optionalText("PeriodsCovered", payment.periodsCovered) +
      optionalText("HoursWorked", payment.hoursWorked) +
      optionalText("TaxCode", taxCode?.value, {
        BasisNonCumulative: taxCode?.basisNonCumulative ? "yes" : undefined,
        TaxRegime: isGiven(taxCode?.taxRegime) ? String(taxCode.taxRegime) : undefined,
      }) +
      amount("TaxablePay", payment.taxablePay) +
      (cars?.length ? element("Benefits", cars.map(carXml).join("")) : "") +
      amount("StudentLoanRecovered", payment.studentLoanRecovered) +
      amount("PostgradLoanRecovered", payment.postgradLoanRecovered) +
      amount("TaxDeductedOrRefunded", payment.taxDeductedOrRefunded) +
      (isGiven(spbpNIREYTD) ? northernIreland : ""),
  );
}

/**
 * No figure is skipped for being 0, so the zeros in the samples reach the message. The fields are
 * spelled as in the demo document, for example lelToPTYTD, which differs from the block that
 * employmentXml.ts takes.
 */
function niBlockXml(block: DemoNiBlock): string {
  return element(
    "NIlettersAndValues",
    textElement("NIletter", block.niLetter) +
      pounds("GrossEarningsForNICsInPd", block.grossEarningsForNICsInPd) +
      pounds("GrossEarningsForNICsYTD", block.grossEarningsForNICsYTD) +
      pounds("AtLELYTD", block.atLELYTD) +
      pounds("LELtoPTYTD", block.lelToPTYTD) +
      pounds("PTtoUELYTD", block.ptToUELYTD) +
      pounds("TotalEmpNICInPd", block.totalEmpNICInPd) +
      pounds("TotalEmpNICYTD", block.totalEmpNICYTD) +
      pounds("EmpeeContribnsInPd", block.empeeContribnsInPd) +
      pounds("EmpeeContribnsYTD", block.empeeContribnsYTD),
  );
}

/**
 * Missing details or a missing address are tolerated here. generateFPSXML has already rejected
 * such a document, but generateGovTalkEnvelope comes here without validating.
 */
function employeeDetailsXml({ employeeDetails }: DemoEmployee): string {
  const { nino, name, address, birthDate, gender } = employeeDetails ?? {};
  const lines = (address?.lines ?? []).map((line) => optionalText("Line", line));
  return element(
    "EmployeeDetails",
    optionalText("NINO", nino) +
      (name ? generateContact({ name }) : "") +
      (address
        ? element("Address", lines.join("") + optionalText("UKPostcode", address.ukPostcode))
        : "") +
      optionalText("BirthDate", birthDate) +
      optionalText("Gender", gender),
  );
}

function generateEmployee(employee: DemoEmployee): string {
  const {
    starter,
    payId,
    figuresToDate: figures,
    payment,
    niLettersAndValues,
  } = employee.employment ?? {};
  const started =
    starter &&
    element(
      "Starter",
      optionalText("StartDate", starter.startDate) +
        optionalText("StartDec", starter.startDec) +
        yes("StudentLoan", starter.studentLoan) +
        yes("PostgradLoan", starter.postgradLoan),
    );
  const toDate =
    figures &&
    element(
      "FiguresToDate",
      amount("TaxablePay", figures.taxablePay) +
        amount("TotalTax", figures.totalTax) +
        amount("StudentLoansTD", figures.studentLoansTD) +
        amount("PostgradLoansTD", figures.postgradLoansTD),
    );
  // The parts follow one another as Starter, PayId, FiguresToDate, Payment and the NI blocks. An
  // absent part adds an empty string, so the rest keep their order.
  const employment =
    (started ?? "") +
    optionalText("PayId", payId) +
    (toDate ?? "") +
    (payment ? generatePayment(payment) : "") +
    (niLettersAndValues ?? []).map(niBlockXml).join("");
  return element("Employee", employeeDetailsXml(employee) + element("Employment", employment));
}

/**
 * Shared by both messages, so a change here shows in each of them. Employees keep the order of the
 * list; the compressed part and the final submission come after them.
 */
function generateFullPaymentSubmission(submission: DemoSubmission): string {
  const { empRefs, employees, compressedPart, finalSubmission } = submission;
  const references =
    empRefs &&
    element(
      "EmpRefs",
      optionalText("OfficeNo", empRefs.officeNo) +
        optionalText("PayeRef", empRefs.payeRef) +
        optionalText("AORef", empRefs.aoRef) +
        optionalText("SAUTR", empRefs.saUTR) +
        optionalText("COTAXRef", empRefs.coTaxRef),
    );
  const compressed =
    compressedPart &&
    textElement("CompressedPart", compressedPart.data, { Type: String(compressedPart.type ?? "") });
  const final =
    finalSubmission &&
    element(
      "FinalSubmission",
      yes("BecauseSchemeCeased", finalSubmission.becauseSchemeCeased) +
        optionalText("DateSchemeCeased", finalSubmission.dateSchemeCeased) +
        yes("ForYear", finalSubmission.forYear),
    );
  return element(
    "FullPaymentSubmission",
    (references ?? "") +
      optionalText("RelatedTaxYear", submission.relatedTaxYear) +
      employees.map(generateEmployee).join("") +
      (compressed ?? "") +
      (final ?? ""),
  );
}

/** The namespace is that of today's tax year, whatever year the document names. */
export function generateFPSXML(fps: DemoDocument): string {
  // Nothing is built from a document with errors: the exception carries all the error texts,
  // joined by commas. The warnings are not passed on, so an incomplete agent or a loan without a
  // recovered amount goes through silently.
  const { isValid, errors } = validateFPSData(fps);
  if (!isValid) throw new Error(`Validation failed: ${errors.join(", ")}`);
  const envelope = element(
    "IRenvelope",
    generateHeader(fps) + generateFullPaymentSubmission(fps.fullPaymentSubmission),
    { xmlns: getFPSNamespace(getCurrentTaxYear()) },
  );
  return `${DECLARATION}\n${laidOut(envelope)}`;
}

/**
 * Only the two tax office keys, not the UTR. The envelope uses one result both in GovTalkDetails
 * and in the IRheader, which keeps the two in agreement.
 */
function taxOfficeKeys({ header }: DemoDocument): string {
  const key = (Type: string) => textElement("Key", header.keys?.[Type], { Type });
  return element("Keys", key("TaxOfficeNumber") + key("TaxOfficeReference"));
}

/**
 * Fixed text that takes nothing from the document, so each envelope carries the same block.
 */
const SENDER_DETAILS = element(
  "SenderDetails",
  element(
    "IDAuthentication",
    textElement("SenderID", "DEMO_SENDER_ID") +
      element(
        "Authentication",
        textElement("Method", "clear") +
          textElement("Role", "principal") +
          textElement("Value", "DEMO_PASSWORD"),
      ),
  ),
);

/**
 * The transaction ID is requested anew on each call, so it belongs to the message and not to the
 * document. The correlation ID comes from the caller.
 */
function messageDetails(correlationId: string): string {
  return element(
    "MessageDetails",
    textElement("Class", "HMRC-PAYE-RTI") +
      textElement("Qualifier", "request") +
      textElement("Function", "submit") +
      textElement("TransactionID", generateTransactionId()) +
      textElement("CorrelationID", correlationId) +
      textElement("Transformation", "XML"),
  );
}

/**
 * Does not call validateFPSData. From the document's header it takes just the tax office keys and
 * the period end: currency and sender are fixed, and the document's own irMark is ignored in
 * favour of one worked out from the body.
 */
export function generateGovTalkEnvelope(fps: DemoDocument, correlationId = ""): string {
  const xmlns = getFPSNamespace(getCurrentTaxYear());
  const keys = taxOfficeKeys(fps);
  const submission = generateFullPaymentSubmission(fps.fullPaymentSubmission);
  // Called twice, first without a mark to get the text to hash and then with the mark in place.
  // Both calls use the same keys and submission, so the two bodies differ in the IRmark element
  // alone. Anything that varies between calls must stay out of it.
  const bodyWith = (irMark: string) => {
    const header =
      keys +
      textElement("PeriodEnd", fps.header.periodEnd) +
      textElement("DefaultCurrency", "GBP") +
      irMark +
      textElement("Sender", "Company");
    return element(
      "Body",
      element("IRenvelope", element("IRheader", header) + submission, { xmlns }),
    );
  };
  // The hash covers the compact body, before laidOut adds line breaks and indentation. The
  // transaction ID and the timestamp lie outside the body, so the same document gives the same
  // mark as long as the tax year stays the same.
  const mark = textElement("IRmark", generateDemoIRmark(bodyWith("")), { Type: "generic" });
  // The timestamp reads the system time directly, unlike the tax year, which goes through the
  // platform clock. Setting that clock therefore does not change it.
  const channel =
    element("Channel", textElement("URI", "DEMO_VENDOR_ID")) +
    textElement("Timestamp", new Date().toISOString());
  const message = element(
    "GovTalkMessage",
    textElement("EnvelopeVersion", "2.0") +
      element("Header", messageDetails(correlationId) + SENDER_DETAILS) +
      element("GovTalkDetails", keys + element("ChannelRouting", channel)) +
      bodyWith(mark),
    { xmlns: ENVELOPE_NAMESPACE },
  );
  return `${DECLARATION}\n${laidOut(message)}`;
}
