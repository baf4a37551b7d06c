/*
 * Checks how answers to support tickets reach the ticket's owner, as a notification and as a mail,
 * through deliverPending. Each test stores a ticket whose replies carry a chosen delivery state,
 * runs one or more passes, and reads back the ticket and the mails that the test server received.
 * The mail server has to start first, because its settings are loaded before the database starts.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import { makeTeamMember, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { answeredTicket } from "../../../test/supportTickets.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { SupportTickets } from "../../records/office/supportTickets.ts";
import { deliverPending } from "./supportDelivery.ts";

let mail: TestMail;
let database: TestDatabase;
beforeAll(async () => {
  mail = await startTestMail();
  loadTestSettings(mail.settings);
  database = await startTestDatabase();
});
beforeEach(() => database.clear());
afterAll(() => Promise.all([database.stop(), mail.stop()]));

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);
const mailsTo = (address?: string) =>
  mail.messages().filter(({ to }) => to.includes(address ?? ""));
const stored = ({ _id }: { _id: Types.ObjectId }) => SupportTickets.findById(_id).orFail().lean();

test("passes that run at once deliver each answer once, without touching the ticket's update time", async () => {
  const owner = await makeUser();
  // The first reply has no delivery record and must stay without one; only the two pending ones
  // are work.
  const ticket = await answeredTicket(owner._id, [
    undefined,
    { state: "pending" },
    { state: "pending" },
  ]);
  const passes = await Promise.all([deliverPending(), deliverPending(), deliverPending()]);
  // How the passes share the work is left open. Only the sum is fixed: two answers, with no answer
  // counted twice.
  expect(passes.reduce((sum, { delivered }) => sum + delivered, 0)).toBe(2);

  const { replies, updatedAt } = await stored(ticket);
  const done = { state: "done", notified: true, email: "sent" };
  expect(replies.map(({ delivery }) => delivery)).toMatchObject([undefined, done, done]);
  expect(updatedAt).toEqual(ticket.updatedAt);
  expect(mailsTo(owner.email)).toHaveLength(2);
  const item = {
    code: "supportReply",
    recipientId: owner._id,
    link: `/support?ticket=${ticket.id}`,
  };
  expect(await Notifications.find().lean()).toMatchObject([item, item]);
});

// A claim five minutes old is taken to be still at work. After eleven it is taken over, but a mail
// already marked as sent isn't sent again; only the rest is finished.
test.each([
  [5, undefined, "sending", 0],
  [11, undefined, "done", 1],
  [11, "sent", "done", 0],
] as const)(
  "an answer claimed %i minutes ago (mail: %s) ends %s with %i mails",
  async (minutes, email, state, mails) => {
    const owner = await makeUser();
    const ticket = await answeredTicket(owner._id, [
      { state: "sending", claimedAt: minutesAgo(minutes), email },
    ]);
    await deliverPending();
    expect((await stored(ticket)).replies[0]?.delivery?.state).toBe(state);
    expect(mailsTo(owner.email)).toHaveLength(mails);
  },
);

test("a removed member gets no mail; one whose record is gone is mailed at the ticket's address", async () => {
  const agentId = new Types.ObjectId();
  const removed = await makeTeamMember({ agentId, status: "removed" });
  const ofMember = (ownerId: Types.ObjectId, ownerEmail: string) =>
    answeredTicket(agentId, [{ state: "pending" }], { ownerId, ownerType: "team", ownerEmail });
  const skipped = await ofMember(removed._id, "removed@example.com");
  // No member exists with this new id, so the address can only come from the ticket itself.
  const sent = await ofMember(new Types.ObjectId(), "gone@example.com");
  // The limit leaves the second ticket to the next pass. Both passes count one delivery, so an
  // answer whose mail is skipped counts as delivered too.
  expect(await deliverPending({ limit: 1 })).toEqual({ delivered: 1, failed: 0 });
  expect(await deliverPending()).toEqual({ delivered: 1, failed: 0 });
  expect((await stored(skipped)).replies[0]?.delivery).toMatchObject({
    notified: true,
    email: "skipped",
  });
  expect((await mail.next("gone@example.com")).subject).toContain(sent.id.slice(-6));
});
