/** The GovTalk message (envelope 2.0) in which every RTI submission travels to HMRC. */
import { randomBytes } from "node:crypto";
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import { settings } from "../../platform/settings.ts";
import { hmrcService, type MessageKind } from "./hmrcService.ts";
import { withIRmark } from "./irMark.ts";
import { element, textElement } from "./xml.ts";

export const ENVELOPE_NAMESPACE = "http://www.govtalk.gov.uk/CM/envelope";
const RTI_NAMESPACES = "http://www.govtalk.gov.uk/taxation/PAYE/RTI";

/** The submission's element name, which is also part of its namespace. */
export const SUBMISSION_ELEMENT = {
  FPS: "FullPaymentSubmission",
  EPS: "EmployerPaymentSummary",
} as const satisfies Record<MessageKind, string>;

export interface RtiMessage {
  kind: MessageKind;
  taxYear: TaxYearLabel;
  /** The version of the year's schema: the last part of its namespace. */
  schemaVersion: number;
  taxOfficeNumber: string;
  /** The employer's PAYE reference. */
  taxOfficeReference: string;
  /** The IRheader's Principal and Agent elements, as XML. */
  parties?: string;
  sender: "Employer" | "Agent";
  /** The FullPaymentSubmission or EmployerPaymentSummary element, as XML without a prefix. */
  submission: string;
}

export function rtiNamespace(kind: MessageKind, taxYear: TaxYearLabel, version: number): string {
  return `${RTI_NAMESPACES}/${SUBMISSION_ELEMENT[kind]}/${taxYear}/${version}`;
}

/** The 5 April that ends the tax year. */
export function periodEndOf(taxYear: TaxYearLabel): Day {
  return `20${taxYear.slice(-2)}-04-05`;
}

const LONDON_TIME = new Intl.DateTimeFormat("en-CA", {
  timeZone: "Europe/London",
  hourCycle: "h23",
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
});

/** London's wall clock, "YYYY-MM-DDThh:mm:ss". */
export function formatTimestamp(moment: Date): string {
  const parts = Object.fromEntries(
    LONDON_TIME.formatToParts(moment).map(({ type, value }) => [type, value]),
  );
  return `${parts.year}-${parts.month}-${parts.day}T${parts.hour}:${parts.minute}:${parts.second}`;
}

export function generateTransactionId(): string {
  return randomBytes(16).toString("hex").toUpperCase();
}

/** The SenderDetails of every message, polls and deletions included. It holds the Gateway password. */
export function senderDetails(): string {
  const { senderId, password } = hmrcService();
  const authentication =
    textElement("Method", "clear") +
    textElement("Role", "principal") +
    textElement("Value", password);
  return element(
    "SenderDetails",
    element(
      "IDAuthentication",
      textElement("SenderID", senderId) + element("Authentication", authentication),
    ),
  );
}

function messageDetails(kind: MessageKind): string {
  const { isLive, messageClass } = hmrcService();
  return element(
    "MessageDetails",
    textElement("Class", messageClass[kind]) +
      textElement("Qualifier", "request") +
      textElement("Function", "submit") +
      textElement("TransactionID", generateTransactionId()) +
      element("CorrelationID", "") +
      textElement("Transformation", "XML") +
      (isLive ? "" : textElement("GatewayTest", "1")),
  );
}

function employerKeys(message: RtiMessage): string {
  return element(
    "Keys",
    textElement("Key", message.taxOfficeNumber, { Type: "TaxOfficeNumber" }) +
      textElement("Key", message.taxOfficeReference, { Type: "TaxOfficeReference" }),
  );
}

function govTalkDetails(message: RtiMessage, builtAt: Date): string {
  const env = settings();
  const channel =
    textElement("URI", env.HMRC_VENDOR_ID) +
    textElement("Product", env.HMRC_PRODUCT_NAME) +
    textElement("Version", env.HMRC_PRODUCT_VERSION);
  return element(
    "GovTalkDetails",
    employerKeys(message) +
      element("TargetDetails", textElement("Organisation", "IR")) +
      element(
        "ChannelRouting",
        element("Channel", channel) + textElement("Timestamp", formatTimestamp(builtAt)),
      ),
  );
}

/** It holds neither time nor transaction id, so the same content always has the same IRmark. */
function bodyOf(message: RtiMessage): string {
  const header = element(
    "IRheader",
    employerKeys(message) +
      textElement("PeriodEnd", periodEndOf(message.taxYear)) +
      (message.parties ?? "") +
      textElement("DefaultCurrency", "GBP") +
      textElement("Sender", message.sender),
  );
  const xmlns = rtiNamespace(message.kind, message.taxYear, message.schemaVersion);
  const envelope = element("IRenvelope", header + message.submission, { xmlns });
  // The namespace is declared again, so that the Body is the same on its own and inside the message.
  return withIRmark(element("Body", envelope, { xmlns: ENVELOPE_NAMESPACE }));
}

/** The whole message, ready to be checked and sent; two builds differ in transaction id and time only. */
export function govTalkMessage(message: RtiMessage, builtAt: Date = new Date()): string {
  const content =
    textElement("EnvelopeVersion", "2.0") +
    element("Header", messageDetails(message.kind) + senderDetails()) +
    govTalkDetails(message, builtAt) +
    bodyOf(message);
  const xml = element("GovTalkMessage", content, { xmlns: ENVELOPE_NAMESPACE });
  return `<?xml version="1.0" encoding="UTF-8"?>${xml}`;
}
