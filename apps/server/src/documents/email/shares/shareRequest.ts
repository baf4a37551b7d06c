/** Reads the fields that all shares have, and loads what is being shared. */
import type { Delivery, ShareMailRequest } from "@quorvex/contracts/api/emails";
import { EMAIL_TEMPLATE_LIMITS } from "@quorvex/contracts/mail";
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import type { Request } from "express";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { assertRecipients, type Recipients } from "../../../core/mail/recipients.ts";
import { CodedError } from "../../../platform/codedError.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import type { Untrusted } from "../../../platform/requests/routes.ts";
import { refuseLongText } from "../../../platform/limits/textLimits.ts";
import { loadShareTarget, type ShareTarget } from "../../publicLinks/shareTargets.ts";
import { Refused, refusedInWords } from "../../../platform/requests/refused.ts";
import { transportOverrideOf } from "../requestFields.ts";
import { textIn } from "../../../platform/requests/texts.ts";

export interface ShareRequest {
  req: Request;
  recipients: Recipients;
  subject: string;
  body: string;
  delivery: Delivery;
  /** The link and password services validate these two. */
  passwordMethod: unknown;
  protection: unknown;
  templateId: string | undefined;
  templateTitle: string;
  transportOverride: "system" | undefined;
}

/** The mail services throw their refusals, and `mailHandler` answers them. */
export function thrown({ status, body }: Refused): CodedError {
  return new CodedError(body.code ?? "", body.message ?? "", status);
}

/** Every list of mails shows it. */
function subjectIn(value: unknown): string {
  const subject = textIn(value);
  const tooLong = refuseLongText(EMAIL_TEMPLATE_LIMITS, { subject });
  if (tooLong) throw thrown(tooLong);
  return subject;
}

/** Call it first: it throws for a bad recipient or subject, before any link or PDF is made. */
export function readShareRequest(req: Request): ShareRequest {
  const body = req.body as Untrusted<ShareMailRequest>;
  return {
    req,
    recipients: assertRecipients(body),
    subject: subjectIn(body.subject),
    body: textIn(body.body),
    delivery: body.delivery === "attachment" ? "attachment" : "link",
    passwordMethod: body.passwordMethod,
    protection: body.protection,
    // Both are only recorded on the outbox row: a malformed id is dropped, and a long title cut.
    templateId: isRecordId(body.templateId) ? body.templateId : undefined,
    templateTitle: textIn(body.templateTitle).slice(0, EMAIL_TEMPLATE_LIMITS.title),
    transportOverride: transportOverrideOf(body.transportOverride),
  };
}

/** The 400 for the first missing field: the share's own, then subject, body and recipient. */
export function missingField(
  { subject, body, recipients }: ShareRequest,
  ownFields: Readonly<Record<string, unknown>>,
  noRecipient = "to zorunlu (boş array veya null)",
): Refused | undefined {
  const [missing] =
    Object.entries({ ...ownFields, subject, body }).find(([, value]) => !value) ?? [];
  if (missing) return refusedInWords(400, `${missing} zorunlu`);
  return recipients.to.length === 0 ? refusedInWords(400, noRecipient) : undefined;
}

/** Throws the refusal when the item doesn't exist or the caller may not share it. */
export async function loadTarget<Kind extends PublicLinkKind>(
  req: Request,
  kind: Kind,
  resourceId: unknown,
): Promise<ShareTarget<Kind>> {
  const target = await loadShareTarget({ kind, resourceId, userId: callerId(req) });
  if (target instanceof Refused) throw thrown(target);
  return target;
}
