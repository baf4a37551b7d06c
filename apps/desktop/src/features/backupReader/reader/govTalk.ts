/** The GovTalk messages that a backup stores, found in its text. */
import {
  extractPayrollDataFromFPS,
  parseCompleteEPS,
  parseCompleteFPS,
  parseEmployeesFromFPS,
} from "./rtiBodies.ts";
import { all, fieldsAt, first, parseXml, recordAt, textAt, textsOf } from "./xml.ts";

const DECLARATION = "<?xml";
const MESSAGE_END = "</GovTalkMessage>";
/** The backup writes this inside stored messages; it isn't part of them. */
const MARKER = "~~~03";

/** From an XML declaration to the next end of a message. A regular expression would be quadratic. */
export function* messageBlocks(text: string): Generator<string> {
  let start = text.indexOf(DECLARATION);
  while (start !== -1) {
    let next = text.indexOf(">", start);
    if (next === -1) return;
    // A declaration whose first ">" doesn't follow a "?" is damaged. It is skipped, and the search
    // goes on from that ">".
    if (text[next - 1] === "?") {
      const end = text.indexOf(MESSAGE_END, next);
      // If no end follows this declaration, none follows a later one either, so stopping loses
      // nothing and spares repeated scans to the end of the text.
      if (end === -1) return;
      next = end + MESSAGE_END.length;
      yield text.slice(start, next);
    }
    // The search resumes behind the block, so blocks never overlap. A further declaration inside a
    // block belongs to that block: a cut-off message takes in the one after it.
    start = text.indexOf(DECLARATION, next);
  }
}

function keysOf(parent: Element) {
  return all(first(parent, "Keys"), "Key").map((key) => ({
    type: key.getAttribute("Type") ?? "",
    value: key.textContent,
  }));
}

function agentOf(agent: Element) {
  return {
    company: textAt(agent, "Company"),
    address: {
      lines: textsOf(first(agent, "Address"), "Line"),
      postCode: textAt(agent, "Address/PostCode"),
    },
    contact: {
      name: fieldsAt(first(agent, "Contact/Name"), { fore: "Fore", sur: "Sur" }),
      ...fieldsAt(first(agent, "Contact"), { email: "Email", telephone: "Telephone/Number" }),
    },
  };
}

/**
 * Header fields lie at the top level, while the nested parts are built by their callbacks. Of the
 * sender's authentication only the ID is read, not the value.
 */
function envelopeOf(message: Element) {
  return {
    ...fieldsAt(first(message, "Header/MessageDetails"), {
      class: "Class",
      qualifier: "Qualifier",
      function: "Function",
      correlationID: "CorrelationID",
      transformation: "Transformation",
      gatewayTest: "GatewayTest",
    }),
    sender: recordAt(message, "Header/SenderDetails", (sender) =>
      fieldsAt(sender, { id: "IDAuthentication/SenderID", email: "EmailAddress" }),
    ),
    govTalkDetails: recordAt(message, "GovTalkDetails", (details) => ({
      keys: keysOf(details),
      targetDetails: { organisation: textAt(details, "TargetDetails/Organisation") },
      channelRouting: fieldsAt(first(details, "ChannelRouting/Channel"), {
        uri: "URI",
        product: "Product",
        version: "Version",
      }),
    })),
    irHeader: recordAt(message, "Body/IRenvelope/IRheader", (header) => ({
      keys: keysOf(header),
      ...fieldsAt(header, {
        periodEnd: "PeriodEnd",
        defaultCurrency: "DefaultCurrency",
        irmark: "IRmark",
        sender: "Sender",
      }),
    })),
    agent: recordAt(message, "Body/IRenvelope/IRheader/Agent", agentOf),
  };
}

/**
 * Works on a deep copy, because the message itself is still read for the complete structure
 * afterwards. The parsererror elements are put in by the browser and aren't part of the stored
 * message, so they are left out.
 */
function redactedXml(message: Element): string {
  const copy = message.cloneNode(true) as Element;
  for (const report of all(copy, "parsererror")) report.remove();
  // The value is replaced whatever it holds, so this doesn't depend on the masking of the bytes.
  // Value elements outside IDAuthentication stay as they are.
  for (const value of all(copy, "IDAuthentication").flatMap((block) => all(block, "Value"))) {
    value.textContent = "[redacted]";
  }
  return new XMLSerializer().serializeToString(copy);
}

/**
 * Expects a zero-based index, so index 0 becomes submission_1. A message with neither body still
 * gives a submission, with empty lists and an empty structure.
 */
export function parseGovTalkMessage(message: Element, index: number) {
  const body = first(message, "Body/IRenvelope");
  const fps = first(body, "FullPaymentSubmission");
  // An FPS takes precedence: with one present, an EPS in the same envelope isn't looked for.
  const eps = fps ? undefined : first(body, "EmployerPaymentSummary");
  return {
    id: `submission_${index + 1}`,
    type: (fps && ("FPS" as const)) ?? (eps && ("EPS" as const)) ?? ("HMRC_PAYE_RTI" as const),
    /** The XML was malformed, so only the part before the fault was read. */
    isPartial: first(message, "parsererror") !== undefined,
    metadata: { ...envelopeOf(message), empAllceInd: eps && textAt(eps, "EmpAllceInd") },
    employees: fps ? parseEmployeesFromFPS(fps) : [],
    payrollData: fps ? extractPayrollDataFromFPS(fps) : [],
    rawXML: redactedXml(message),
    completeStructure: (fps && parseCompleteFPS(fps)) ?? (eps && parseCompleteEPS(eps)) ?? {},
  };
}

export type Submission = ReturnType<typeof parseGovTalkMessage>;

/**
 * Returns a list of one or none, so that a block that can't be read drops out when the lists are
 * flattened and the other blocks are still read.
 */
function readBlock(block: string, index: number): Submission[] {
  try {
    // The markers can stand in the middle of a tag, so they have to go before parsing. The trim
    // matters because XML allows nothing in front of its declaration.
    const message = first(parseXml(block.replaceAll(MARKER, "").trim()), "GovTalkMessage");
    return message ? [parseGovTalkMessage(message, index)] : [];
  } catch (error) {
    console.error("❌ XML Parse Hatası:", error);
    return [];
  }
}

export function extractXMLData(text: string) {
  // Array.from passes the position of the block, not of the result. If the first block is
  // unreadable, the second is still submission_2.
  const submissions = Array.from(messageBlocks(text), readBlock).flat();
  return {
    submissions,
    employees: submissions.flatMap(({ employees }) => employees),
    payrollRecords: submissions.flatMap(({ payrollData }) => payrollData),
  };
}
