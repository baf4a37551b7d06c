/** A user who sends mails, and the check that each mail that counts as sent has reached the mail server. */
import { randomUUID } from "node:crypto";
import { idText } from "@quorvex/rules/rti/fieldText";
import { ACTIONS } from "../../src/core/audit/auditLog.ts";
import { groupBy } from "../../src/platform/groupBy.ts";
import { EmailOutbox } from "../../src/records/core/emailOutbox.ts";
import { Logs } from "../../src/records/core/logs.ts";
import { EmailTemplates } from "../../src/records/documents/emailTemplates.ts";
import { eventually } from "../eventually.ts";
import type { Answer, Caller } from "../httpCaller.ts";
import { signedIn } from "../people.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

export type MailSender = Awaited<ReturnType<typeof makeMailSender>>;

export async function makeMailSender() {
  const { user, token } = await signedIn("agent");
  /** The outbox ids of the mails that an API has answered as sent. */
  const confirmed = new Set<string>();
  const unsent = { agentId: user._id, status: { $ne: "sent" } } as const;

  async function post(call: Caller, path: string): Promise<Answer> {
    const answer = await call("POST", path, { token, body: {} });
    if (answer.status === 200) confirmed.add(String(answer.body.outboxId));
    return answer;
  }

  async function retryUnsent(call: Caller): Promise<void> {
    const ids = await EmailOutbox.distinct("_id", unsent);
    await Promise.all(ids.map((id) => post(call, `/emails/${idText(id)}/retry`)));
  }

  return {
    confirmed,
    retryUnsent,

    async send(call: Caller, subject = `Mail ${randomUUID()}`): Promise<Answer> {
      const owner = { ownerId: user._id, ownerType: "agent", agentId: user._id } as const;
      const draft = { ...owner, title: subject, subject, body: "<p>Hello</p>" };
      return post(call, `/emails/template/${(await EmailTemplates.create(draft)).id}`);
    },

    /** Retries until the user's outbox has only sent mails. */
    sendTheRest: (call: Caller) =>
      eventually(async () => {
        // A mail that a crash left in "sending" can be retried once its attempt has timed out.
        await EmailOutbox.updateMany(unsent, { lastAttemptAt: new Date(0) });
        await retryUnsent(call);
        const left = await EmailOutbox.find(unsent).distinct("status");
        if (left.length > 0) throw new Error(`mails are still ${left.join(" or ")}`);
      }, 500),
  };
}

/** A mail counts as sent if the outbox, the audit log or a response says so. */
export async function mailFindings(
  system: Pick<TroubledSystem, "deliveredMails">,
  { confirmed }: MailSender,
): Promise<string[]> {
  const action = { $in: [ACTIONS.EMAIL_SENT, ACTIONS.EMAIL_RETRIED] };
  const audited = await Logs.distinct("entity.id", { action });
  const sent = await EmailOutbox.find({
    $or: [{ status: "sent" }, { _id: { $in: [...audited.map(String), ...confirmed] } }],
  }).lean();
  // Read last: a mail that is on its way now must arrive before it is reported.
  const delivered = groupBy(system.deliveredMails(), ({ to, subject }) => `${to[0]} "${subject}"`);
  const reported = groupBy(sent, ({ to, subject }) => `${to[0]?.email} "${subject}"`);
  return [
    ...(audited.length === 0 || confirmed.size === 0 ? ["no mail was reported as sent"] : []),
    ...[...reported].flatMap(([mail, { length }]) => {
      const arrived = delivered.get(mail)?.length ?? 0;
      return arrived < length ? [`${mail}: ${length} reported as sent, ${arrived} arrived`] : [];
    }),
  ];
}
