/** What the list returns of a draft. The desktop's list shows no bodies, and the database leaves them out. */
import { EMAIL_TEMPLATE_LIMITS } from "@quorvex/contracts/mail";
import { VARIABLE } from "@quorvex/rules/mail/variables";
import { type Desktop, getsWholeRecords, needs } from "../../../core/access/clientRevision.ts";
import { EmailTemplates } from "../../../records/documents/emailTemplates.ts";

/** Older desktops get the bodies up to this length with the list: they read no draft by its id. */
const SHORT_BODY_LENGTH = 20_000;

const body = { $substrCP: ["$body", 0, EMAIL_TEMPLATE_LIMITS.body] };
const variables = {
  $regexFindAll: { input: { $concat: ["$subject", " ", body] }, regex: VARIABLE.source },
};

const { body: _whole, ...otherFields } = Object.fromEntries(
  Object.keys(EmailTemplates.schema.paths).map((path) => [path, 1]),
);
const SUMMARY = {
  ...otherFields,
  variableCount: { $size: { $setUnion: [{ $map: { input: variables, in: "$$this.match" } }] } },
};
const WITH_SHORT_BODY = {
  ...SUMMARY,
  body: { $cond: [{ $lte: [{ $strLenCP: body }, SHORT_BODY_LENGTH] }, "$body", ""] },
};

/** Undefined for whole records. */
export function listedFields(desktop: Desktop): Record<string, number | object> | undefined {
  if (getsWholeRecords(desktop)) return undefined;
  return needs(desktop, "editsFromList") ? WITH_SHORT_BODY : SUMMARY;
}

/** Whether this desktop shows an empty text in place of the draft's own. */
export function hidesBody(desktop: Desktop, stored: string): boolean {
  return needs(desktop, "editsFromList") && Array.from(stored).length > SHORT_BODY_LENGTH;
}
