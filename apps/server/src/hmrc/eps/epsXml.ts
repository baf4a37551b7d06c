/** Builds the GovTalk message of an Employer Payment Summary from the EPS JSON alone. */
import type { EpsDates, EpsJson, StatutoryType } from "@quorvex/contracts/eps";
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import {
  startYearOf,
  SUPPORTED_YEARS,
  type SupportedYear,
} from "@quorvex/rules/calendar/taxCalendar";
import { LAST_STATE_AID_YEAR, STATE_AID_SECTORS } from "@quorvex/rules/rti/stateAid";
import { NI_BEREAVEMENT_FROM } from "@quorvex/rules/rti/statutoryRecovery";
import { govTalkMessage, rtiNamespace } from "../govtalk/envelope.ts";
import { formatMonetaryValue } from "../govtalk/money.ts";
import { buildAgentXML } from "../govtalk/parties.ts";
import { element, isGiven, optionalText, textElement } from "../govtalk/xml.ts";

/** The version of HMRC's schema for each tax year. */
const NS_VERSION: Readonly<Record<TaxYearLabel, number>> = {
  "25-26": 1,
  "26-27": 1,
  "27-28": 2,
} satisfies Record<SupportedYear, number>;

/**
 * One statutory payment with the names of its two XML elements. Its type is the key of the amounts
 * in both recovered and compensation of the JSON.
 */
interface RecoverableItem {
  type: StatutoryType;
  recovered: string;
  compensation: string;
  /** The start year of the first tax year that has it. */
  since?: number;
}

/**
 * The order here is the order in the XML: recoverableXml walks the list once for the recovered
 * amounts and once for the compensation, so a new entry has to stand where the schema expects it.
 */
const RECOVERABLE: readonly RecoverableItem[] = [
  { type: "smp", recovered: "SMPRecovered", compensation: "NICCompensationOnSMP" },
  { type: "spp", recovered: "SPPRecovered", compensation: "NICCompensationOnSPP" },
  { type: "sap", recovered: "SAPRecovered", compensation: "NICCompensationOnSAP" },
  { type: "shpp", recovered: "ShPPRecovered", compensation: "NICCompensationOnShPP" },
  { type: "spbp", recovered: "SPBPRecovered", compensation: "NICCompensationOnSPBP" },
  {
    type: "spbpNI",
    recovered: "SPBPRecoveredInNorthernIreland",
    compensation: "NICCompensationOnSPBPinNorthernIreland",
    since: NI_BEREAVEMENT_FROM,
  },
  { type: "sncp", recovered: "SNCPRecovered", compensation: "NICCompensationOnSNCP" },
];

/**
 * A label can name a year outside the table, so the lookup may give undefined despite its declared
 * type. Throwing stops a message that would carry a wrong namespace: 40-41 fails here, 27-28 gives
 * 2.
 */
function versionOf(taxYear: TaxYearLabel): number {
  const version = NS_VERSION[taxYear];
  if (version !== undefined) return version;
  const supported = SUPPORTED_YEARS.join(", ");
  throw new RangeError(`EPS: tax year ${taxYear} is not supported (${supported})`);
}

export function epsNamespace(taxYear: TaxYearLabel): string {
  return rtiNamespace("EPS", taxYear, versionOf(taxYear));
}

function money(name: string, value: unknown): string {
  return textElement(name, formatMonetaryValue(value));
}

/**
 * isGiven decides what counts as missing, while money writes its element in any case.
 */
function optionalMoney(name: string, value: unknown): string {
  return isGiven(value) ? money(name, value) : "";
}

/**
 * A flag that isn't set has no element; a "no" is never written.
 */
function flag(name: string, isSet: unknown): string {
  return isSet ? textElement(name, "yes") : "";
}

function datesXml(name: string, { from, to }: EpsDates): string {
  return element(name, textElement("From", from) + textElement("To", to));
}

function recoverableXml(amounts: NonNullable<EpsJson["recoverable"]>, taxYear: string): string {
  // For 25-26 the start year is 2025, below the Northern Ireland item's since of 2026, so both of
  // its elements are left out even if the JSON holds amounts. Items without since fall back to 0
  // and apply in each year.
  const items = RECOVERABLE.filter(({ since = 0 }) => startYearOf(taxYear) >= since);
  // All recovered amounts come before all compensation, and the CIS deductions come last; putting
  // each type's two amounts side by side would break that sequence.
  return element(
    "RecoverableAmountsYTD",
    optionalText("TaxMonth", amounts.taxMonth) +
      items.map((item) => optionalMoney(item.recovered, amounts.recovered[item.type])).join("") +
      items
        .map((item) => optionalMoney(item.compensation, amounts.compensation[item.type]))
        .join("") +
      optionalMoney("CISDeductionsSuffered", amounts.cisSuffered),
  );
}

/**
 * Both amounts use money and not optionalMoney, so neither element is left out once there is a
 * levy group.
 */
function levyXml(levy: NonNullable<EpsJson["levy"]>): string {
  return element(
    "ApprenticeshipLevy",
    money("LevyDueYTD", levy.levyDueYTD) +
      textElement("TaxMonth", levy.taxMonth) +
      money("AnnualAllce", levy.annualAllce),
  );
}

function accountXml(account: NonNullable<EpsJson["account"]>): string {
  return element(
    "Account",
    optionalText("AccountHoldersName", account.holder) +
      optionalText("AccountNo", account.accountNo) +
      optionalText("SortCode", account.sortCode) +
      optionalText("BuildingSocRef", account.buildingSocRef),
  );
}

function finalXml(final: NonNullable<EpsJson["finalSubmission"]>): string {
  return element(
    "FinalSubmission",
    flag("BecauseSchemeCeased", final.becauseSchemeCeased) +
      optionalText("DateSchemeCeased", final.dateSchemeCeased) +
      flag("ForYear", final.forYear),
  );
}

function stateAidXml({ deMinimis }: EpsJson, taxYear: TaxYearLabel): string {
  // The JSON may still hold sectors for a later year, so the year is checked here too: 2026 is
  // above the last state aid year, 2025, and gives nothing.
  if (!deMinimis || startYearOf(taxYear) > LAST_STATE_AID_YEAR) return "";
  // Walks STATE_AID_SECTORS and not the object, so the elements keep a fixed order whatever the
  // order of the keys.
  const sectors = STATE_AID_SECTORS.map((sector) => flag(sector, deMinimis[sector]));
  return element("DeMinimisStateAid", sectors.join(""));
}

/** The summary alone, with its items in the order of HMRC's schema. */
export function buildEpsBody(data: EpsJson, taxYear: TaxYearLabel): string {
  const { employerData, noPayment, inactivity, recoverable, levy, account, finalSubmission } = data;
  const refs =
    textElement("OfficeNo", employerData.taxOfficeNumber) +
    textElement("PayeRef", employerData.taxOfficeReference) +
    textElement("AORef", employerData.accountsOfficeReference) +
    optionalText("COTAXRef", employerData.COTAXRef);
  // A missing group leaves undefined or an empty string in the list, and the filter below drops
  // both. The plus binds tighter than &&, so NoPaymentForPeriod and its dates come and go
  // together.
  const items = [
    element("EmpRefs", refs),
    noPayment && flag("NoPaymentForPeriod", true) + datesXml("NoPaymentDates", noPayment),
    inactivity && datesXml("PeriodOfInactivity", inactivity),
    optionalText("EmpAllceInd", data.empAllceInd),
    stateAidXml(data, taxYear),
    recoverable && recoverableXml(recoverable, taxYear),
    levy && levyXml(levy),
    account && accountXml(account),
    textElement("RelatedTaxYear", taxYear),
    finalSubmission && finalXml(finalSubmission),
  ];
  return element("EmployerPaymentSummary", items.filter(Boolean).join(""));
}

function agentXml({ sender, agent }: EpsJson): string {
  // Both conditions matter: an agent's company may have no agent data, and agent data is ignored
  // when the employer is the sender.
  if (sender !== "Agent" || !agent) return "";
  const { name, email, telephone } = agent.contact;
  // Type and preference are fixed values added here; the JSON holds only the address and the
  // number.
  const contact = {
    name,
    email: { ...email, type: "work", preferred: true },
    telephone: { ...telephone, type: "work", mobile: false, preferred: true },
  };
  return buildAgentXML({ ...agent, contact });
}

/** Throws for a tax year with no known schema. */
export function buildEPSXML(data: EpsJson, { timestamp }: { timestamp?: Date } = {}): string {
  // The version is looked up before the body is built, so an unsupported year throws first.
  // Envelope and body get their year from the same field, so the two can't disagree.
  const { taxYear, employerData, sender } = data;
  const message = {
    kind: "EPS",
    taxYear,
    schemaVersion: versionOf(taxYear),
    taxOfficeNumber: employerData.taxOfficeNumber,
    taxOfficeReference: employerData.taxOfficeReference,
    parties: agentXml(data),
    sender,
    submission: buildEpsBody(data, taxYear),
  } as const;
  return govTalkMessage(message, timestamp);
}
