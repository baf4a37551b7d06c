/** Shares a P45 or a P60 by e-mail. Recipient, subject and body all have defaults. */
import type { emailsApi, ShareResponse } from "@quorvex/contracts/api/emails";
import type { OutboxMetadata } from "@quorvex/contracts/mail";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { assertRecipients, type Recipients } from "../../../core/mail/recipients.ts";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { type DocumentReference, pdfFor } from "../../pdf/documentPdf.ts";
import { Refused, refusedInWords } from "../../../platform/requests/refused.ts";
import type { FormSubject } from "../../taxForms/formSubject.ts";
import { ensureP45 } from "../../taxForms/p45Snapshots.ts";
import { ensureP60 } from "../../taxForms/p60Snapshots.ts";
import { yearOf } from "../../taxForms/taxFormHandlers.ts";
import { mailHandler } from "../mailHandler.ts";
import { sendShare } from "./sendShare.ts";
import { readShareRequest, type ShareRequest } from "./shareRequest.ts";

/**
 * Also forms the first half of the P60 refusal below, so a change here alters both answers.
 */
const NO_RECIPIENT = "Alıcı e-posta yok (to veya çalışan e-postası)";
/**
 * Spells the kind as the audit log does: `p60` gives the action key `P60_EMAIL_SHARED` and the
 * entity type `P60`. The key is built from this text, so both must change together.
 */
const FORM_NAMES = { p45: "P45", p60: "P60" } as const;

/**
 * What differs between the two forms. `sendTaxForm` derives the template, source, metadata key and
 * audit action from `form.kind`.
 */
interface TaxFormShare {
  form: Extract<DocumentReference, { kind: "p45" | "p60" }>;
  /** Also the default subject. */
  title: string;
  /** What the default body calls the form. */
  description: string;
  /** Added to both the outbox metadata and the audit entry. */
  details?: OutboxMetadata;
  noRecipient: string;
}

/** Without `to`, the mail goes to the employee's own address. */
function recipientsOf({ recipients }: ShareRequest, { employee }: FormSubject): Recipients {
  // Replaces only `to`, so the other recipients named in the request are kept. The result can
  // still have an empty `to`, which the caller has to check.
  return recipients.to.length > 0
    ? recipients
    : assertRecipients({ ...recipients, to: employee.email });
}

/**
 * Settles recipients and text, sends through `sendShare`, then writes the audit entry. A missing
 * recipient is returned as a `Refused` rather than thrown, so callers must tell the two results
 * apart before answering.
 */
async function sendTaxForm(
  request: ShareRequest,
  { employee, company }: FormSubject,
  { form, title, description, details, noRecipient }: TaxFormShare,
): Promise<ShareResponse | Refused> {
  const recipients = recipientsOf(request, { employee, company });
  // Stops before `sendShare`, so a refused share is neither sent nor audited.
  if (recipients.to.length === 0) return refusedInWords(400, noRecipient);
  const { kind, resource } = form;
  // Trimming first makes a subject of only spaces count as missing. `??` would not do here,
  // because the trimmed text is empty rather than null.
  const subject = request.subject.trim() || title;
  // Only `description` is filled in here. `{{employeeName}}` has no dollar sign, so it reaches
  // `sendShare` as literal text.
  const body =
    request.body.trim() ||
    `<p>Hello,</p><p>Here is the ${description} for <strong>{{employeeName}}</strong>.</p>`;
  const response = await sendShare(
    { ...request, recipients, subject, body },
    {
      target: { kind, viewType: kind, resource, agentId: company.agentId, company, employee },
      parties: { company, employee },
      document: { title, type: kind },
      template: `${kind}-share`,
      source: `${kind}.share`,
      metadata: { employeeId: employee.id, [`${kind}Id`]: String(resource._id), ...details },
      // Passed as a function because the account is known only to `sendShare`, which hands it over
      // when it wants the PDF.
      makePdf: (account) => pdfFor(form, account),
    },
  );

  const name = employeeName(employee);
  // Comes after the awaited send, so a send that throws leaves no entry claiming the form was
  // shared.
  await auditLog({
    req: request.req,
    action: ACTIONS[`${FORM_NAMES[kind]}_EMAIL_SHARED`],
    entity: { type: FORM_NAMES[kind], id: resource._id, name },
    companyId: company._id,
    meta: {
      employeeName: name,
      channel: "email",
      channelLabel: "Email",
      delivery: request.delivery,
      // The employee; copies aren't counted.
      recipientCount: 1,
      source: "employees",
      ...details,
    },
  });
  return response;
}

export const shareP45 = mailHandler<typeof emailsApi.sendP45Share>(
  "/emails p45-share",
  async (req, res) => {
    const request = readShareRequest(req);
    if (!req.body.employeeId) return refusedInWords(400, "employeeId zorunlu");
    const p45 = await ensureP45(req.body.employeeId, callerId(req));
    if (p45 instanceof Refused) return p45;
    const outcome = await sendTaxForm(request, p45, {
      form: { kind: "p45", resource: p45.doc },
      title: `P45 — ${p45.data.firstNames} ${p45.data.surname}`,
      description: "P45",
      noRecipient: NO_RECIPIENT,
    });
    // A `Refused` goes back to `mailHandler` as it is; `res.json` is only for a share that went
    // through.
    return outcome instanceof Refused ? outcome : res.json(outcome);
  },
);

export const shareP60 = mailHandler<typeof emailsApi.sendP60Share>(
  "/emails p60-share",
  async (req, res) => {
    const request = readShareRequest(req);
    if (!req.body.employeeId)
      return refusedInWords(400, "employeeId zorunlu / employeeId is required");
    const p60 = await ensureP60(req.body.employeeId, callerId(req), yearOf(req.body.taxYear));
    if (p60 instanceof Refused) return p60;
    // Takes the year from the P60 itself, not from the request, so subject, body and metadata name
    // the year of the attached form.
    const { taxYear, employee } = p60.data;
    const outcome = await sendTaxForm(request, p60, {
      form: { kind: "p60", resource: p60.doc },
      title: `P60 ${taxYear} — ${employee.forenames} ${employee.surname}`,
      description: `P60 end of year certificate for the tax year ${taxYear}`,
      details: { taxYear },
      noRecipient: `${NO_RECIPIENT} / No recipient (to or the employee e-mail)`,
    });
    return outcome instanceof Refused ? outcome : res.json(outcome);
  },
);
