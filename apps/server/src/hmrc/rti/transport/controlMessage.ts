/** The GovTalk messages that poll a submission, or delete HMRC's response once we have stored it. */
import { ENVELOPE_NAMESPACE, senderDetails } from "../../govtalk/envelope.ts";
import { hmrcService, type MessageKind } from "../../govtalk/hmrcService.ts";
import { element, textElement } from "../../govtalk/xml.ts";

/**
 * A poll keeps the function "submit" and differs by its qualifier, while a delete is an ordinary
 * request whose function is "delete".
 */
const DETAILS = {
  poll: { qualifier: "poll", function: "submit" },
  delete: { qualifier: "request", function: "delete" },
} as const;

export type ControlAction = keyof typeof DETAILS;

export function _controlXML(
  kind: MessageKind,
  action: ControlAction,
  correlationId: string,
): string {
  // The correlation ID is the only value here that ties the message to one submission. The class
  // comes from the settings for the kind, so both must belong to the submission that is polled or
  // deleted.
  const details =
    textElement("Class", hmrcService().messageClass[kind]) +
    textElement("Qualifier", DETAILS[action].qualifier) +
    textElement("Function", DETAILS[action].function) +
    textElement("CorrelationID", correlationId);
  const content =
    textElement("EnvelopeVersion", "2.0") +
    element("Header", element("MessageDetails", details) + senderDetails()) +
    element("GovTalkDetails", element("Keys", ""));
  const xml = element("GovTalkMessage", content, { xmlns: ENVELOPE_NAMESPACE });
  return `<?xml version="1.0" encoding="UTF-8"?>${xml}`;
}
