/** Reading and writing the messages of HMRC's transaction engine, as far as a stand-in needs it. */

export interface HmrcError {
  /**
   * Written as "Department" if absent.
   */
  raisedBy?: string;
  number: string;
  /** "fatal", "recoverable", "business" or "schema". */
  type?: string;
  text: string;
  location?: string;
}

export interface Message {
  /** For example "HMRC-PAYE-RTI-FPS". */
  messageClass: string;
  qualifier: string;
  /** "submit" or "delete". */
  action: string;
  correlationId: string;
  senderId: string;
  password: string;
}

const ENTITIES: Readonly<Record<string, string>> = {
  amp: "&",
  lt: "<",
  gt: ">",
  quot: '"',
  apos: "'",
};

/** The text of the first element of that name. */
export function textOf(xml: string, name: string): string {
  // Accepts a namespace prefix and attributes: for IRmark, `<IRmark Type="generic">abc</IRmark>`
  // gives "abc". The result is empty if the element is missing or starts with a child element. The
  // name becomes part of the pattern as it is, so it must not contain special characters.
  const [, text = ""] =
    new RegExp(`<(?:[\\w.-]+:)?${name}(?:\\s[^<>]*)?>([^<]*)<`, "u").exec(xml) ?? [];
  // Decodes in a single pass, so `&amp;lt;` becomes `&lt;` and not `<`. Unknown names and numeric
  // references stay as they are.
  return text.trim().replaceAll(/&(\w+);/gu, (entity, mark: string) => ENTITIES[mark] ?? entity);
}

/**
 * A missing element gives an empty text, not an error. Since the first match counts, the
 * envelope's header has to come before any element of the same name in the Body.
 */
export function readMessage(xml: string): Message {
  return {
    messageClass: textOf(xml, "Class"),
    qualifier: textOf(xml, "Qualifier"),
    action: textOf(xml, "Function"),
    correlationId: textOf(xml, "CorrelationID"),
    senderId: textOf(xml, "SenderID"),
    password: textOf(xml, "Value"),
  };
}

/**
 * Masks the text of every Value element, not just the first, and keeps the tags, so the message
 * can still be parsed.
 */
export function withoutPassword(xml: string): string {
  return xml.replaceAll(/(<(?:[\w.-]+:)?Value(?:\s[^<>]*)?>)[^<]*/gu, "$1****");
}

function escape(text: string): string {
  // The ampersand has to be first; otherwise the `&lt;` made from `<` would turn into `&amp;lt;`.
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;");
}

function errorXml({ raisedBy, number, type, text, location }: HmrcError): string {
  return `<Error>
      <RaisedBy>${escape(raisedBy ?? "Department")}</RaisedBy>
      <Number>${escape(number)}</Number>
      <Type>${escape(type ?? "business")}</Type>
      <Text>${escape(text)}</Text>
      <Location>${escape(location ?? "")}</Location>
    </Error>`;
}

export interface Answer {
  qualifier: "acknowledgement" | "response" | "error";
  messageClass: string;
  /**
   * Written as "submit" if absent.
   */
  action?: string;
  correlationId?: string;
  endPoint: string;
  pollInterval: number;
  errors?: readonly HmrcError[];
  /** HMRC's receipt. */
  receipt?: string;
}

/** The engine's generic error. The department's specific errors are in the Body. */
const IN_THE_BODY: HmrcError = {
  number: "3001",
  text: "The submission of this document has failed due to departmental specific business logic in the Body tag.",
};

/**
 * An error without a type counts as the department's, in line with the default "business" in
 * errorXml.
 */
function isOfTheEngine({ type }: HmrcError): boolean {
  return type === "fatal" || type === "recoverable";
}

/**
 * Splits the errors between two places. A single error 7801 without a type is written to the Body
 * with a MessageCount of 1, while GovTalkErrors gets the generic 3001. A fatal error such as 1046
 * appears in GovTalkErrors alone, and the Body stays empty unless there is a receipt.
 */
export function answerXml(answer: Answer): string {
  const { errors = [], receipt, correlationId = "", endPoint, pollInterval } = answer;
  const ofTheEngine = errors.filter(isOfTheEngine);
  const ofTheBody = errors.filter((error) => !isOfTheEngine(error));
  // The generic error is added once, however many errors the Body has.
  const engineErrors = [...ofTheEngine, ...(ofTheBody.length > 0 ? [IN_THE_BODY] : [])];
  const refusal = `<GovTalkErrors>${engineErrors.map(errorXml).join("")}</GovTalkErrors>`;
  // Errors take precedence: a receipt is left out if the Body has any.
  const body =
    ofTheBody.length > 0
      ? `<ErrorResponse xmlns="http://www.govtalk.gov.uk/CM/errorresponse" SchemaVersion="2.0">
      <Application><MessageCount>${ofTheBody.length}</MessageCount></Application>
      ${ofTheBody.map(errorXml).join("")}
    </ErrorResponse>`
      : receipt &&
        `<SuccessResponse xmlns="http://www.inlandrevenue.gov.uk/SuccessResponse">
      <Message code="0000">${escape(receipt)}</Message>
    </SuccessResponse>`;
  return `<?xml version="1.0" encoding="UTF-8"?>
<GovTalkMessage xmlns="http://www.govtalk.gov.uk/CM/envelope">
  <EnvelopeVersion>2.0</EnvelopeVersion>
  <Header>
    <MessageDetails>
      <Class>${escape(answer.messageClass)}</Class>
      <Qualifier>${answer.qualifier}</Qualifier>
      <Function>${answer.action ?? "submit"}</Function>
      <CorrelationID>${escape(correlationId)}</CorrelationID>
      <ResponseEndPoint PollInterval="${pollInterval}">${escape(endPoint)}</ResponseEndPoint>
      <GatewayTimestamp>${new Date().toISOString().slice(0, 23)}</GatewayTimestamp>
    </MessageDetails>
    <SenderDetails/>
  </Header>
  <GovTalkDetails><Keys/>${errors.length > 0 ? refusal : ""}</GovTalkDetails>
  <Body>${body ?? ""}</Body>
</GovTalkMessage>
`;
}
