/*
 * Runs whole data exports against a test phone API and checks what the person gets. The jobs are
 * handed straight to `processExport`, and the archive is then fetched through the link in the mail
 * and unzipped. One test feeds `jsonPieces` directly instead, to show that it writes while it
 * reads. The tests share one API, started before the first and stopped after the last, and each
 * signs in an account of its own. The last test points the storage at an address that fails, so it
 * has to stay at the end.
 */
import { unzipSync } from "fflate";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeLink, makeRequest, notifiedTypes } from "../../../../test/phone.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { listen } from "../../../platform/requests/httpServer.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { ChatMessages } from "../../../records/office/chatMessages.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { loadMobileConfig } from "../config.ts";
import { jsonPieces } from "./jsonPieces.ts";
import { processExport } from "./processExport.ts";

let api: TestMobileApi;
beforeAll(async () => {
  // One millisecond between tries, or the rate-limit test would sit through the real waits.
  api = await startTestMobileApi({ MOBILE_EXPORT_RETRY_MS: "1" });
});
afterAll(() => api.stop());

/**
 * The export id is derived from the account, so a second job for the same account is the same
 * export. `attemptsMade` counts the tries that came before this one, out of three.
 */
const jobOf = ({ _id }: { _id: Types.ObjectId }, attemptsMade = 0) => ({
  data: { accountId: String(_id), exportId: `of-${String(_id)}` },
  attemptsMade,
  opts: { attempts: 3 },
});

test("waits out the main API's rate limit, leaves out a PDF that fails, and mails once", async () => {
  // Used up in order, which works because PDFs are fetched one at a time. The first payslip takes
  // 429, 429 and 200, the second takes the 500, and the third finds the list empty and gets 200.
  const statuses = [429, 429, 200, 500];
  const mainApi = await listen(
    (_req, res) => res.writeHead(statuses.shift() ?? 200).end("%PDF"),
    0,
    "127.0.0.1",
  );
  loadMobileConfig({ ...api.env, MAIN_API_INTERNAL_URL: `http://127.0.0.1:${mainApi.port}` });
  const { account, phone } = await api.signedIn();
  const employment = { companyId: new Types.ObjectId(), employeeId: new Types.ObjectId() };
  await makeLink({ accountId: account._id, kind: "employee", role: undefined, ...employment });
  const published = { ...employment, batchId: account._id, publishedAt: new Date() };
  // The first and the third share a label, so the third has to fall back to a name with its id.
  const [, , third] = await PayslipPublications.insertMany(
    ["Month 1", "Month 2", "Month 1"].map((label) => ({
      ...published,
      payrollId: new Types.ObjectId(),
      period: { taxYear: "26-27", label },
    })),
  );

  await processExport(jobOf(account));
  const archive = await fetch(await phone.mailed(/(http\S+mobile-exports[^\s)]+)/u));
  // Compared as a list, so the order counts too: README first, then the JSON files, then the PDFs.
  // "Month 2" is missing because its fetch failed with 500.
  expect(Object.keys(unzipSync(new Uint8Array(await archive.arrayBuffer())))).toEqual([
    ..."README.txt account.json links.json requests.json chats.json documents.json".split(" "),
    "documents/payslip-26-27-Month1.pdf",
    `documents/payslip-${String(third?._id)}.pdf`,
  ]);
  // The same job once more, as a queue may deliver it twice. It must not send a second mail.
  await processExport(jobOf(account));
  expect(api.mail.messages().filter(({ to }) => to.includes(phone.login.email))).toHaveLength(1);
  await mainApi.stop();
});

test("holds requests and chats as indented JSON", async () => {
  const { account, phone } = await api.signedIn();
  const [companyId, agentId] = [new Types.ObjectId(), new Types.ObjectId()];
  await makeLink({ accountId: account._id, companyId });
  const { ref } = await makeRequest({ _id: companyId, agentId }, { accountId: account._id });
  const kind = "client_employer" as const;
  // The second chat gets no messages, to cover an empty list inside the written JSON.
  const [chat] = await ChatConversations.create(
    ["a", "b"].map((key) => ({ tenantId: agentId, companyId, kind, key })),
  );
  const message = { conversationId: chat?._id, tenantId: agentId, senderId: agentId };
  // Inserted with number 2 first, so the expected order can come only from sorting by `seq`. The
  // line break and the quotes check the escaping.
  await ChatMessages.insertMany([
    {
      ...message,
      seq: 2,
      text: 'Two\nlines, "quoted"',
      senderId: account._id,
      senderKind: "client",
    },
    { ...message, seq: 1, text: "Gone", deletedAt: new Date() },
  ]);

  await processExport(jobOf(account));
  const archive = await fetch(await phone.mailed(/(http\S+mobile-exports[^\s)]+)/u));
  const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
  const read = (name: string): unknown => {
    const text = Buffer.from(files[name] ?? []).toString();
    const content: unknown = JSON.parse(text);
    // Compares the text itself and not just its meaning: what is written in pieces must match the
    // indented form of `JSON.stringify` to the character, empty lists included.
    expect(text).toBe(JSON.stringify(content, null, 2));
    return content;
  };
  expect(read("requests.json")).toMatchObject([{ ref, status: "open", thread: [] }]);
  // The account has no employee link here, so there are no payslips to list.
  expect(read("documents.json")).toEqual([]);
  expect(read("chats.json")).toMatchObject([
    {
      kind,
      archived: false,
      messages: [
        { seq: 1, from: "agent", mine: false, text: "" },
        { seq: 2, from: "client", mine: true, text: 'Two\nlines, "quoted"' },
      ],
    },
    { messages: [] },
  ]);
});

test("a chat is written while it is read, however long it is", async () => {
  // Has no end, so a `jsonPieces` that collected the messages before writing would never give its
  // first piece.
  async function* endless() {
    for (let seq = 1; ; seq += 1) yield Promise.resolve({ seq });
  }
  let text = "";
  for await (const piece of jsonPieces({ messages: endless() })) {
    text += piece;
    // Leaving the loop also closes the generator.
    if (text.includes('"seq": 3')) break;
  }
  expect(text).toContain('"seq": 1');
});

test("only the last failed attempt tells the person, once; a locked account gets no export", async () => {
  // Uploads fail from here on, and nothing puts the address back.
  loadTestSettings({ ...api.env, R2_ENDPOINT: "http://127.0.0.1:9" });
  const { account } = await api.signedIn();
  const noticesAfter = async (attemptsMade: number) => {
    await expect(processExport(jobOf(account, attemptsMade))).rejects.toThrow("fetch failed");
    return notifiedTypes({ accountId: account._id });
  };
  // With three attempts allowed, one made before means this is the second, and the person hears
  // nothing. Two made before means the last, which sends the notice. Running the last one again
  // must not add another. The calls are awaited in order, so each list builds on the one before.
  expect([await noticesAfter(1), await noticesAfter(2), await noticesAfter(2)]).toEqual([
    [],
    ["export_failed"],
    ["export_failed"],
  ]);
  // Resolves although the storage is still out of reach, which shows that the job stops before it
  // uploads.
  expect(await processExport(jobOf((await api.signedIn({ status: "locked" })).account))).toEqual({
    ok: false,
    skipped: "account_gone",
  });
});
