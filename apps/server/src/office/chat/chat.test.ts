/*
 * Exercises the office chat over HTTP and live sockets. Before each test a new bureau with an
 * owner, Ann, Ben and their team chat is put into the shared variables, so numbers and limits
 * start afresh. The API runs in the same process, which lets a test stop its clock, make a chosen
 * query fail, or run a rival request just before a query. That is how races are replayed in a
 * fixed order, without depending on timing.
 */
import type { ChatMessagePage, ChatMessageView } from "@quorvex/contracts/chat";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { type Bureau, makeBureau, type Person, personAt } from "../../../test/bureau.ts";
import { DUPLICATE_KEY, failNext } from "../../../test/failPoint.ts";
import {
  markRead,
  numbersUpTo,
  openDirect,
  overviewOf,
  say,
  seedMessages,
  teamChatOf,
  trySend,
} from "../../../test/chat.ts";
import { connect, type LiveApi, startLiveApi } from "../../../test/live.ts";
import { signedIn } from "../../../test/people.ts";
import { countQueries } from "../../../test/queryCount.ts";
import { beforeNext } from "../../../test/races.ts";
import { localServer } from "../../core/realtime/toRooms.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { ChatConversations } from "../../records/office/chatConversations.ts";
import { ChatMessageLogs } from "../../records/office/chatMessageLogs.ts";
import { ChatMessages } from "../../records/office/chatMessages.ts";
import { ChatReads } from "../../records/office/chatReads.ts";
import type { LiveSocket } from "../live/liveSocket.ts";
import { EDIT_LIMIT, editAllowed, SEND_LIMIT } from "./chatLimits.ts";
import { onTyping } from "./typing.ts";

let api: LiveApi;
/**
 * The empty object only gives the three variables their types. They hold nobody until `beforeEach`
 * has run.
 */
let { owner, ann, ben } = {} as Bureau;
let team: string;
beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(api));
  team = await teamChatOf(owner);
});
// Also runs after a failed test, so a stopped clock doesn't carry over into the next one.
afterEach(() => {
  vi.useRealTimers();
});
afterAll(() => api.stop());

const storedIn = (conversationId: string) => ChatMessages.countDocuments({ conversationId });
const page = (person: Person, id: string, query = "") =>
  person.call("GET", `/chat/conversations/${id}/messages?${query}`);

/** Stops the clock of the API, which runs in this process. Timers go on. */
const freezeClock = () => vi.useFakeTimers({ toFake: ["Date"] });

describe("conversations", () => {
  test("an employer's tenant has no chat", async () => {
    const employer = await signedIn("employer");
    const member = await signedIn("team", { agentId: employer.user._id });
    // The member's `agentId` is the employer, so both belong to the same tenant and are turned
    // away alike.
    for (const person of [personAt(api, employer), personAt(api, member)]) {
      expect(await overviewOf(person)).toMatchObject({ canChat: false, conversations: [] });
      expect((await page(person, team)).body.code).toBe("CHAT_NOT_AVAILABLE");
    }
  });

  test("two people have one direct conversation, which nobody else reaches", async () => {
    // The first write fails as if another request had just created the same conversation. Opening
    // it has to succeed all the same.
    await failNext(ChatConversations, "findAndModify", { errorCode: DUPLICATE_KEY });
    const direct = await openDirect(ann, ben);
    // Opened from the other side and with the id in capitals, which is the same id in hexadecimal.
    // Neither may lead to a second conversation.
    expect(await openDirect(ben, { id: ann.id.toUpperCase() })).toBe(direct);
    const { id } = await say(ann, direct, "Between us");

    expect((await overviewOf(owner)).conversations).toHaveLength(1);
    expect((await page(owner, direct)).body.code).toBe("CHAT_NOT_FOUND");
    expect((await trySend(owner, direct, { text: "Hi" })).status).toBe(404);
    expect((await owner.call("GET", `/chat/messages/${id}`)).body.code).toBe(
      "CHAT_MESSAGE_NOT_FOUND",
    );
    // Naming the conversation in the query must not open it to somebody who isn't a member, not
    // even to the owner of the tenant.
    for (const query of ["q=between", `q=between&conversationId=${direct}`]) {
      expect((await owner.call("GET", `/chat/search?${query}`)).body.data.results).toEqual([]);
    }
  });

  test("a client chat is not reached through the team chat's routes", async () => {
    const fields = {
      tenantId: owner.id,
      kind: "client_employer",
      key: `client-co:${owner.id}`,
    } as const;
    // The conversation belongs to the owner's own tenant, so it is the kind that has to cause the
    // 404.
    expect((await page(owner, (await ChatConversations.create(fields)).id)).status).toBe(404);
  });

  test("somebody who left the team stays listed, but can't be written to", async () => {
    const direct = await openDirect(ann, ben);
    await say(ben, team, "Goodbye");
    await Teams.updateOne({ _id: ben.id }, { status: "inactive" });
    // Ben drops out of the contacts, but his direct conversation stays in the list with
    // `peerActive` false, so its messages can still be found.
    expect(await overviewOf(ann)).toMatchObject({
      contacts: [{ id: owner.id, role: "agent", name: "Olive Owner" }],
      conversations: [
        { peerId: null, peerActive: true },
        { peerId: ben.id, peerActive: false },
      ],
    });
    expect((await trySend(ann, direct, { text: "Hi" })).body.code).toBe("CHAT_PEER_INACTIVE");
    expect((await page(ann, team)).body.data.reads).toEqual([]);
    // Somebody who left, Ann herself and somebody from outside the team all get the same code.
    for (const userId of [ben.id, ann.id, (await signedIn("team")).user.id]) {
      const { body } = await ann.call("POST", "/chat/direct", { userId });
      expect(body.code).toBe("CHAT_PEER_NOT_FOUND");
    }
  });
});

test("the list takes as many queries for many conversations as for one", async () => {
  await seedMessages(ann, team, [1, 2]);
  const few = await countQueries(() => overviewOf(owner));
  const directs = [await openDirect(ann, owner), await openDirect(ben, owner)];
  for (const id of directs) await seedMessages(ann, id, [1, 3]);
  // Two more conversations must not add a single query. A lookup for each conversation would show
  // up here as a higher count.
  expect(await countQueries(() => overviewOf(owner))).toEqual(few);
  expect(await overviewOf(owner)).toMatchObject({
    totalUnread: 6,
    conversations: [
      { unread: 2 },
      { unread: 2 },
      { unread: 2, lastMessage: { text: "Message 3" } },
    ],
  });
  // A send that was repeated takes a number and leaves it unused.
  await ChatConversations.updateOne({ _id: directs[0] }, { $inc: { lastSeq: 1 } });
  // `lastSeq` of the first direct conversation now names a number without a message. The list must
  // still show the newest message that is stored, "Message 3", and not an empty one.
  expect((await overviewOf(owner)).conversations.map((one) => one.lastMessage?.text)).toEqual([
    "Message 2",
    "Message 3",
    "Message 3",
  ]);
});

describe("paging through numbers with gaps", () => {
  beforeEach(() => seedMessages(ann, team, [3, 4, 7, 8, 12]));

  // The last value is `hasMoreBefore`. `before` and `after` leave out the number they name, and an
  // empty `after` counts as none, which gives the newest page. `after=12` finds nothing but still
  // reports older messages, while nothing comes before 3. `around=6` names a gap and settles on 4.
  test.each([
    ["", [3, 4, 7, 8, 12], false],
    ["limit=2&after=", [8, 12], true],
    ["limit=2&before=7", [3, 4], false],
    ["before=3", [], false],
    ["limit=2&after=4", [7, 8], true],
    ["after=12", [], true],
    ["limit=3&around=7", [4, 7, 8], true],
    ["limit=1&around=6", [4], true],
  ])("?%s gives %j", async (query, seqs, hasMoreBefore) => {
    const data = (await page(ben, team, query)).body.data as ChatMessagePage;
    expect([data.messages.map(({ seq }) => seq), data.hasMoreBefore]).toEqual([
      seqs,
      hasMoreBefore,
    ]);
  });

  test("a malformed query is refused", async () => {
    // An empty `limit` is refused, unlike the empty `after` above. `before` and `after` are each
    // valid alone but not together.
    const queries = ["limit=0", "limit=51", "limit=", "before=-1", "after=1.5", "before=5&after=1"];
    for (const query of queries) {
      expect((await page(ben, team, query)).body.code).toBe("CHAT_BAD_QUERY");
    }
  });
});

describe("sending", () => {
  // A NUL character between spaces counts as no text at all, so it gets the same answer as an
  // empty message.
  test.each([
    [{ text: 5 }, "CHAT_TEXT_INVALID"],
    [{ text: " \0 " }, "CHAT_TEXT_REQUIRED"],
    [{ text: "x".repeat(4_001) }, "CHAT_TEXT_TOO_LONG"],
    [{ text: "Hi", refs: "all" }, "CHAT_REFS_INVALID"],
  ])("case %#: a bad message is refused", async (body, code) => {
    expect(await trySend(ann, team, body)).toMatchObject({ status: 400, body: { code } });
    expect(await storedIn(team)).toBe(0);
  });

  test("a send id belongs to one sender and one conversation; messages without one never collide", async () => {
    const body = { text: "Hi", clientId: "send1" };
    await say(ann, team, "Hi", body);
    // Ben may use Ann's send id, because it only has to be unique for one sender. The malformed id
    // below is treated as absent, so sending it twice isn't taken for a retry.
    await say(ben, team, "Hi", body);
    await say(ann, team, "Hi", { clientId: "not an id" });
    await say(ann, team, "Hi", { clientId: "not an id" });
    // The id already belongs to Ann's message in the team chat. Answering with that message would
    // hide that nothing was sent here.
    const elsewhere = await trySend(ann, await openDirect(ann, ben), body);
    expect(elsewhere.body.code).toBe("CHAT_CLIENT_ID_USED");
  });

  test("a retry that overtakes its first attempt is stored and announced once", async () => {
    const live = await connect(api.url, ben.token);
    const body = { text: "Once", clientId: "send1" };
    // The second request runs from start to end just before the first one updates the
    // conversation. The first then finds its message already stored and has to answer with that
    // one, number 1, instead of adding another.
    beforeNext(ChatConversations, "findOneAndUpdate", () => trySend(ann, team, body));
    const overtaken = await trySend(ann, team, body);
    expect(overtaken).toMatchObject({ status: 200, body: { data: { message: { seq: 1 } } } });
    expect(await storedIn(team)).toBe(1);
    await live.flush();
    expect(live.events("chat:message")).toHaveLength(1);
  });

  test("the send limit takes back a message that passed the first count, but answers a retry", async () => {
    // With the clock stopped, all messages fall into one window, however long the seeding takes.
    freezeClock();
    await seedMessages(ann, team, numbersUpTo(SEND_LIMIT.messages - 1));
    const last = { text: "The last one", clientId: "last" };
    // One place is left. "One more" passes the first count, then this message takes the place
    // before "One more" is stored. A second count has to notice that and remove the message again,
    // so exactly the permitted number stays.
    beforeNext(ChatConversations, "findOneAndUpdate", () => trySend(ann, team, last));
    expect((await trySend(ann, team, { text: "One more" })).body.code).toBe("CHAT_RATE_LIMITED");
    expect(await storedIn(team)).toBe(SEND_LIMIT.messages);
    // The limit is used up, but this send id is already stored, so the retry gets its message back
    // and uses no place.
    expect((await trySend(ann, team, last)).status).toBe(200);
    await say(ben, team, "I still can");
    // One millisecond past the window, so that the earlier messages no longer count.
    vi.setSystemTime(Date.now() + SEND_LIMIT.windowMs + 1);
    await say(ann, team, "Later");
  });
});

describe("unread messages", () => {
  test("they are counted, not derived from numbers, and only up to 100", async () => {
    await seedMessages(ann, team, [2, 9]);
    await seedMessages(ben, team, [5]);
    await seedMessages(ann, team, [11], { deletedAt: new Date() });
    const direct = await openDirect(ann, ben);
    await seedMessages(ann, direct, numbersUpTo(150), { text: "x".repeat(200) });
    // In the team chat Ben has Ann's 2 and 9 unread: his own 5 and the deleted 11 don't count,
    // though 11 is still the last message. The direct chat stops at 100 of 150, which makes 102 in
    // total. The preview is cut to 140 of its 200 characters.
    expect(await overviewOf(ben)).toMatchObject({
      totalUnread: 102,
      conversations: [
        { lastSeq: 11, unread: 2, lastMessage: { text: "", deleted: true } },
        { unread: 100, lastMessage: { text: "x".repeat(140) } },
      ],
    });
  });

  test("a read position only rises, and only a rise is announced", async () => {
    const live = await connect(api.url, ann.token);
    await seedMessages(ann, team, [1, 2, 3]);
    // Acts like a second request that creates the same read record at that moment. The mark must
    // still be stored.
    await failNext(ChatReads, "findAndModify", { errorCode: DUPLICATE_KEY });
    expect((await markRead(ben, team, 2)).body.data).toMatchObject({ readSeq: 2, totalUnread: 1 });
    expect((await markRead(ben, team, 1)).body.data).toMatchObject({ readSeq: 2 });
    // A position beyond the end is lowered to the last message, 3, and a number sent as text is
    // accepted.
    expect((await markRead(ben, team, "99")).body.data).toMatchObject({
      readSeq: 3,
      totalUnread: 0,
    });
    await markRead(ben, team, 3);
    expect((await markRead(ben, team, -1)).body.code).toBe("CHAT_BAD_SEQ");
    await live.flush();
    // Four marks were accepted, but only those to 2 and 3 raised the position. The lower one and
    // the repeated one stay silent.
    expect(live.events("chat:read").map(({ seq }) => seq)).toEqual([2, 3]);
  });
});

describe("changing a message", () => {
  const edit = (person: Person, { id }: ChatMessageView, text: unknown) =>
    person.call("PATCH", `/chat/messages/${id}`, { text });
  const remove = (person: Person, { id }: ChatMessageView) =>
    person.call("DELETE", `/chat/messages/${id}`);

  test("only the sender edits and deletes, and the log keeps every replaced text", async () => {
    const refs = [{ kind: "company", id: ann.company.id }];
    const message = await say(ann, team, "Frist", { refs });
    expect((await edit(owner, message, "Mine")).body.code).toBe("CHAT_NOT_OWN");
    expect((await remove(owner, message)).body.code).toBe("CHAT_NOT_OWN");
    expect((await edit(ann, message, undefined)).body.code).toBe("CHAT_TEXT_INVALID");
    // Without the outer spaces the text is the same, so the message comes back unchanged, with no
    // edit time, and the log below has no entry for it.
    expect((await edit(ann, message, " Frist ")).body.data.message).toEqual(message);
    expect((await edit(ann, message, "First")).body.data.message).toMatchObject({
      text: "First",
      refs,
      editedAt: expect.any(String),
    });
    await remove(ann, message);
    expect((await remove(ann, message)).body.code).toBe("CHAT_MESSAGE_DELETED");
    // A deletion keeps the record and empties it. The text that was removed is still in the log,
    // as `before`.
    expect(await ChatMessages.findById(message.id).lean()).toMatchObject({ text: "", refs: [] });
    expect(
      await ChatMessageLogs.find({ messageId: message.id }).sort({ _id: 1 }).lean(),
    ).toMatchObject([
      { action: "edit", before: "Frist", after: "First" },
      { action: "delete", before: "First", after: "" },
    ]);
  });

  test.each([
    ["is deleted", { deletedAt: new Date(), text: "" }],
    ["grows too old", { createdAt: new Date(Date.now() - 901_000) }],
  ])("an edit is not written when the message %s meanwhile", async (_what, change) => {
    const message = await say(ann, team, "Old");
    // The message changes after the edit has read it and before it is written. The write must
    // therefore carry the conditions itself; a check on reading alone would let "New" through.
    beforeNext(ChatMessages, "findOneAndUpdate", () =>
      ChatMessages.updateOne({ _id: message.id }, change),
    );
    expect((await edit(ann, message, "New")).body.code).toBe("CHAT_EDIT_WINDOW_PASSED");
    expect(await ChatMessages.exists({ conversationId: team, text: "New" })).toBeNull();
  });

  test("edits and deletions share one limit", async () => {
    freezeClock();
    const message = await say(ann, team, "Old");
    // Uses up all but one of Ann's changes, directly in the limiter that the API shares with this
    // process. The edit takes the last one, which leaves none for the deletion.
    for (let used = 1; used < EDIT_LIMIT.changes; used += 1) editAllowed(ann.id);
    expect((await edit(ann, message, "New")).status).toBe(200);
    expect((await remove(ann, message)).body.code).toBe("CHAT_RATE_LIMITED");
  });
});

test("the search is literal, skips deleted messages, and gives up when it is slow", async () => {
  const search = async (term: string) => (await ben.call("GET", `/chat/search?q=${term}`)).body;
  await say(ann, team, "See A.B", { refs: [{ kind: "company", id: ann.company.id }] });
  // Would be found if the dot in "a.b" were read as a pattern for any character.
  await say(ann, team, "See axb");
  // This message keeps its text, unlike one deleted through the API, so only `deletedAt` can keep
  // it out of the results.
  await seedMessages(ann, team, [3], { text: "a.b", deletedAt: new Date() });
  expect((await search("a.b")).data.results).toMatchObject([{ text: "See A.B", refs: [] }]);
  expect((await search("%20a%20")).code).toBe("CHAT_SEARCH_TERM");
  // Stands in for a search that takes too long, so the test doesn't have to wait for a slow one.
  await failNext(ChatMessages, "find", { errorCode: 50 });
  expect((await search("a.b")).code).toBe("CHAT_SEARCH_SLOW");
});

test("only an accepted typing signal starts the gap, and access is checked again after a minute", async () => {
  const [{ socket }, direct] = [await connect(api.url, ann.token), await openDirect(owner, ben)];
  // Called directly: the client would take the clock's jumps for missed heartbeats and disconnect.
  const onServer = localServer()?.sockets.sockets.get(socket.id ?? "") as LiveSocket;
  const type = (conversationId: string) => onTyping(onServer, { conversationId });
  freezeClock();
  expect(await type("abc")).toEqual({ ok: false, code: "BAD_REQUEST" });
  // Neither of the two refusals starts the gap, or the next signal, sent at the same instant,
  // would be turned down.
  expect(await type(direct)).toEqual({ ok: false, code: "CHAT_NOT_FOUND" });
  expect(await type(team)).toEqual({ ok: true });
  vi.setSystemTime(Date.now() + 2_499);
  // The gap started in the team chat and holds for the direct one too. It is checked before the
  // access, or the code would be `CHAT_NOT_FOUND`.
  expect(await type(direct)).toEqual({ ok: false, code: "RATE_LIMITED" });

  await ChatConversations.updateOne({ _id: direct }, { $push: { members: ann.id } });
  vi.setSystemTime(Date.now() + 1);
  // The gap of 2,500 ms is over and Ann is a member by now, but the earlier refusal is still
  // remembered. Only after another minute is her membership looked up again.
  expect(await type(direct)).toEqual({ ok: false, code: "CHAT_NOT_FOUND" });
  vi.setSystemTime(Date.now() + 60_000);
  expect(await type(direct)).toEqual({ ok: true });
});
