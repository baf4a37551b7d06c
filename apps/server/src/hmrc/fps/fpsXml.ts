/** Builds the GovTalk message of an FPS from the FPS JSON alone. */
import type {
  FpsAddress,
  FpsEmployer,
  FpsEntry,
  FpsFinalSubmission,
  FpsJson,
  FpsPartner,
} from "@quorvex/contracts/fps";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { groupEmploymentsByNino } from "@quorvex/rules/rti/nino";
import { getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { govTalkMessage, rtiNamespace } from "../govtalk/envelope.ts";
import { buildAgentXML, buildPrincipalXML } from "../govtalk/parties.ts";
import { element, optionalText, textElement } from "../govtalk/xml.ts";
import { clock } from "../../platform/clock.ts";
import { buildEmploymentXML } from "./employmentXml.ts";
import type { YearSchema } from "./paymentXml.ts";
import { indicator } from "./xmlValues.ts";

export function getCurrentTaxYear(date: unknown = clock.today()): TaxYearLabel {
  return taxYearOf(date).label;
}

export function getFPSNamespace(taxYear: TaxYearLabel, rates: TaxYearRates): string {
  return rtiNamespace("FPS", taxYear, getConfig(taxYear, rates).rtiNamespaceVersion);
}

/** The tax year of the payments, regardless of when the run is sent. */
function taxYearOfFps({ employeeData, paymentData }: FpsJson): TaxYearLabel {
  const payday = employeeData.map(({ payment }) => toYmd(payment.paymentDate)).find(Boolean);
  return taxYearOf(payday ?? paymentData.periodEnd).label;
}

/** Somebody with two employments is one employee. */
function peopleOn(employeeData: readonly FpsEntry[]) {
  const employments = employeeData.map((entry, index) => ({
    entry,
    index,
    nicNumber: entry.nino,
    pensionPayee: isYes(entry.occPenInd),
    payrollId: entry.payId,
    leaving: Boolean(entry.leavingDate),
    leavingDate: entry.leavingDate,
    startDate: entry.starter?.startDate,
  }));
  return groupEmploymentsByNino(employments);
}

/** Indexes into `employeeData`. */
export interface EmployeeGroup {
  /** The entry that supplies the person's name and address. */
  primary: number;
  employments: number[];
}

/** One group for each Employee element, in their order. */
export function fpsEmployeeGroups(employeeData: readonly FpsEntry[]): EmployeeGroup[] {
  return peopleOn(employeeData).map(({ primary, employments }) => ({
    primary: primary.index,
    employments: employments.map(({ index }) => index),
  }));
}

/** An address abroad has no postcode; without any part there is no address. */
export function buildAddressXML(address: Partial<FpsAddress> | null | undefined): string {
  const { line1, line2, line3, line4, foreignCountry, postCode } = address ?? {};
  const inCapitals = (text: string | undefined) => (text ?? "").trim().toUpperCase();
  const lines = [line1, line2, line3, line4].map((line) => optionalText("Line", inCapitals(line)));
  const country = optionalText("ForeignCountry", inCapitals(foreignCountry));
  const place = country || optionalText("UKPostcode", inCapitals(postCode));
  const content = lines.join("") + place;
  return content === "" ? "" : element("Address", content);
}

function partnerXml(partner: FpsPartner | undefined): string {
  if (!partner) return "";
  const name =
    optionalText("Fore", partner.forename) +
    optionalText("Initials", partner.initials) +
    textElement("Sur", partner.surname);
  return element("PartnerDetails", optionalText("NINO", partner.nino) + element("Name", name));
}

function employeeDetailsXml(entry: FpsEntry): string {
  const name =
    optionalText("Ttl", entry.title) +
    optionalText("Fore", entry.forename?.trim()) +
    optionalText("Fore", entry.forename2) +
    optionalText("Initials", entry.initials) +
    textElement("Sur", entry.surname);
  return element(
    "EmployeeDetails",
    optionalText("NINO", entry.nino) +
      element("Name", name) +
      buildAddressXML(entry.address) +
      optionalText("BirthDate", entry.birthDate) +
      optionalText("Gender", entry.gender) +
      optionalText("PassportNumber", entry.passportNumber) +
      partnerXml(entry.partnerDetails),
  );
}

function employeesXml(employeeData: readonly FpsEntry[], schema: YearSchema): string {
  const employees = peopleOn(employeeData).map(({ primary, employments }) => {
    const written = employments.map(({ entry }) => buildEmploymentXML(entry, schema));
    return element("Employee", employeeDetailsXml(primary.entry) + written.join(""));
  });
  return employees.join("");
}

export function buildFinalSubmissionXML(final: FpsFinalSubmission | null | undefined): string {
  const ceased = indicator("BecauseSchemeCeased", final?.becauseSchemeCeased);
  const date = ceased && optionalText("DateSchemeCeased", final?.dateSchemeCeased);
  const content = ceased + date + indicator("ForYear", final?.forYear);
  return content === "" ? "" : element("FinalSubmission", content);
}

function empRefsXml(employer: FpsEmployer): string {
  return element(
    "EmpRefs",
    optionalText("OfficeNo", employer.taxOfficeNumber) +
      optionalText("PayeRef", employer.taxOfficeReference) +
      optionalText("AORef", employer.accountsOfficeReference) +
      optionalText("COTAXRef", employer.COTAXRef) +
      optionalText("SAUTR", employer.SAUTR),
  );
}

/** Throws for a tax year without rates, whose schema is unknown. */
export function buildFPSXML(fpsJSON: FpsJson, rates: TaxYearRates, builtAt?: Date): string {
  const { employerData, employeeData, principal, agent, sender, finalSubmission } = fpsJSON;
  const taxYear = taxYearOfFps(fpsJSON);
  const schema = getConfig(taxYear, rates);
  const submission = element(
    "FullPaymentSubmission",
    empRefsXml(employerData) +
      textElement("RelatedTaxYear", taxYear) +
      employeesXml(employeeData, schema) +
      buildFinalSubmissionXML(finalSubmission),
  );
  const message = {
    kind: "FPS",
    taxYear,
    schemaVersion: schema.rtiNamespaceVersion,
    taxOfficeNumber: employerData.taxOfficeNumber,
    taxOfficeReference: employerData.taxOfficeReference,
    parties: buildPrincipalXML(principal) + buildAgentXML(agent),
    sender,
    submission,
  } as const;
  return govTalkMessage(message, builtAt);
}
