/*
 * Drives the phone's chat in a browser while the office's side is played through its API. A test
 * opens a page in some role, and deskOf takes the conversation from that page's address, so both
 * sides write to the same thread. Lost, late and refused answers are made by intercepting the
 * page's own requests. The app, the office and their data are shared by the whole run, and only
 * the pages are closed between tests. A test that switches a setting off therefore restores it,
 * and the order of the tests matters.
 */
import type { ClientMessagePage } from "@quorvex/contracts/chat";
import type {
  AcceptedInvite,
  CompanyPhoneAccess,
  InviteGroupView,
} from "@quorvex/contracts/phoneAccess";
import { addCompany, PHONE_LOGINS } from "@quorvex/demo";
import { screenshot } from "@quorvex/test-kit/tour";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from "vitest";
import {
  button,
  type DemoRole,
  field,
  type PhoneApp,
  setVisible,
  shown,
  startPhoneApp,
} from "./app.ts";
import { moveToNextAgent, openMessageMenu, restrictViewer } from "./conversations.ts";
import { type Office, officeOf } from "./office.ts";
import { reaches } from "./steps.ts";

let app: PhoneApp;
let office: Office;
beforeAll(async () => {
  app = await startPhoneApp();
  office = await officeOf(app);
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

const bubble = (page: Page, text: string | RegExp) =>
  page.getByTestId("chat.bubble").filter({ hasText: text });
const input = (page: Page) => field(page, "Write a message");

/** The list is inverted: 0 is the newest message. */
const scrollBack = (page: Page, offset: number) =>
  page.getByTestId("chat.thread").evaluate((list, top) => {
    list.scrollTop = top;
  }, offset);

/**
 * Returns once Send is clicked, not once the message is stored, so callers wait for a bubble or
 * poll the desk. What the box held before is replaced.
 */
async function write(page: Page, text: string): Promise<void> {
  await input(page).fill(text);
  await button(page, "Send").click();
}

/** The office's side of the conversation that the page shows. */
async function deskOf(page: Page) {
  // The page starts at /chat and gets the conversation's id into its address later. Read too
  // early, the path would lack the 24 hex digits that the office's calls need: /chat/ID becomes
  // /chat/clients/ID.
  await page.waitForURL(/\/chat\/[\da-f]{24}/u);
  await input(page).waitFor();
  const path = new URL(page.url()).pathname.replace("/chat", "/chat/clients");
  return {
    write: (text: string) => office.data("POST", `${path}/messages`, { text }),
    markRead: (seq: number) => office.data("POST", `${path}/read`, { seq }),
    read: () => office.data<ClientMessagePage>("GET", `${path}/messages`),
  };
}

/** The next matching request reaches the server, but the page gets its answer only when the returned function is called. */
async function holdAnswer(page: Page, url: RegExp): Promise<() => void> {
  // A promise runs its callback at once, so this is set before the function returns. The compiler
  // can't see that, hence the optional call at the end.
  let release: (() => void) | undefined;
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(
    url,
    async (route) => {
      // The request goes out immediately and the page's answer waits for both promises, so it
      // doesn't matter whether the release comes before or after the server's response. Later
      // requests pass untouched, because the route serves one time.
      const [response] = await Promise.all([route.fetch(), released]);
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  return () => release?.();
}

async function openChat(role: DemoRole) {
  const watched = await app.openAs(role, { path: "/chat" });
  return { ...watched, desk: await deskOf(watched.page) };
}

// Expects the employee's conversation to hold nothing but its own messages, so it has to run
// before the other tests that write there.
test("chat runs both ways, with read marks, an edit and a deletion", async () => {
  const { page } = await app.openAs("employee");
  await button(page, "Chat").click();
  const desk = await deskOf(page);
  await write(page, "When is pay day?");
  await expect
    .poll(async () => (await desk.read()).messages.map(({ text }) => text))
    .toEqual(["When is pay day?"]);
  expect(await bubble(page, "✓✓").count()).toBe(0);
  await desk.markRead(1);
  await bubble(page, "✓✓").waitFor();
  await desk.write("On the 28th.");
  await bubble(page, "On the 28th.").waitFor();
  // The question has seq 1 and the office's answer seq 2. The open page marks the answer as read
  // by itself, which the desk then sees as 2.
  await expect.poll(async () => (await desk.read()).readSeqOther).toBe(2);

  // An edit borrows the same text box. The draft is typed first to show that it comes back once
  // the edited text is sent.
  await input(page).fill("An unsent draft");
  await openMessageMenu(page, "When is pay day?");
  await button(page, "Edit").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await write(page, "When is the next pay day?");
  await bubble(page, /next pay day.*edited/u).waitFor();
  expect(await input(page).inputValue()).toBe("An unsent draft");
  await openMessageMenu(page, "next pay day");
  await button(page, "Delete").click();
  await bubble(page, "Message deleted").waitFor();
  // A deleted message keeps its place with an empty text, so the list still has two entries.
  expect((await desk.read()).messages.map(({ text }) => text)).toEqual(["", "On the 28th."]);

  await button(page, "Back").click();
  await reaches(page, "/employee");
});

test("a send shows once, whether it is retried, answered late or refused as too fast", async () => {
  const watched = await openChat("owner");
  const { page, desk } = watched;
  watched.allowProblem(/messages|ERR_FAILED|429/u);
  // Matches an address that ends in /messages, while READ below needs a query after it, so each
  // can be blocked without the other.
  const SEND = /\/messages$/u;
  const clientIds: unknown[] = [];
  // This event also fires for requests that a route aborts or answers itself, so failed attempts
  // are recorded along with the stored ones.
  page.on("request", (request) => {
    if (SEND.test(request.url()))
      clientIds.push((request.postDataJSON() as { clientId: string }).clientId);
  });

  // Until the conversation can be read again, nobody knows.
  const READ = /\/messages\?/u;
  await page.route(READ, (route) => route.abort());
  await page.route(SEND, (route) => route.abort(), { times: 1 });
  await write(page, "Hours are in.");
  await bubble(page, "May have arrived").waitFor();
  // Reading works again from here. Leaving and reopening the chat fetches the conversation, the
  // message isn't in it, and the doubt turns into "Not sent". The draft "And" has to survive the
  // same trip.
  await page.unroute(READ);
  await input(page).fill("And");
  const path = new URL(page.url()).pathname;
  await button(page, "Back").click();
  await page.waitForURL((url) => url.pathname !== path);
  await button(page, /^Messages/u).click();
  await bubble(page, "Not sent").waitFor();
  expect(await input(page).inputValue()).toBe("And");
  await button(page, "Retry").click();
  await button(page, /^Hours are in/u).waitFor();
  expect(clientIds).toEqual([clientIds[0], clientIds[0]]);

  const answer = await holdAnswer(page, SEND);
  await write(page, "And the bonus.");
  // Only a stored message is a button, so this one has come through the live event.
  await button(page, /^And the bonus/u).waitFor();
  // The answer to the send is still held here, so a count of 1 means that the live event took the
  // place of the waiting bubble instead of adding a second one.
  expect(await bubble(page, "And the bonus.").count()).toBe(1);
  answer();

  // The real limit counts by the clock, which a busy machine would not reach.
  const refuseNext = () =>
    page.route(
      SEND,
      (route) =>
        route.fulfill({ status: 429, json: { success: false, code: "MOBILE_RATE_LIMITED" } }),
      { times: 1 },
    );
  // The route answers in the server's place, so nothing is stored. A first attempt that is refused
  // puts its text back into the box.
  await refuseNext();
  await write(page, "One more.");
  await shown(page, /^Too many messages\. Wait [1-8] s\.$/u).waitFor();
  expect(await input(page).inputValue()).toBe("One more.");
  await button(page, "Send").click();
  await button(page, /^One more/u).waitFor();
  const texts = (await desk.read()).messages.map(({ text }) => text);
  expect(texts.slice(-3)).toEqual(["Hours are in.", "And the bonus.", "One more."]);

  // A slow one may still be stored, so its retry must keep the id.
  await page.route(SEND, (route) => route.abort(), { times: 1 });
  await write(page, "That is all.");
  await bubble(page, "Not sent").waitFor();
  await refuseNext();
  await button(page, "Retry").click();
  await shown(page, /^Too many messages/u).waitFor();
  // The box stays empty this time: the text remains in its bubble with Retry, since sending it
  // anew from the box could store it twice.
  expect(await input(page).inputValue()).toBe("");
  await button(page, "Retry").click();
  await button(page, /^That is all/u).waitFor();
  // The last three sends are the lost one, the refused retry and the retry that got through. One
  // distinct id among them lets the server recognise a repeat.
  expect(new Set(clientIds.slice(-3)).size).toBe(1);
});

test("an older page loads without moving the text, and missed messages are fetched", async () => {
  // Opened only to learn the conversation's address. The desk works without the page, and closing
  // it makes the second page load the 40 notes afresh.
  const first = await openChat("owner");
  await first.page.close();
  for (let n = 1; n <= 40; n += 1) await first.desk.write(`Note ${n}.`);
  const { page, desk } = await openChat("owner");
  await bubble(page, "Note 40.").waitFor();
  expect(await bubble(page, "Note 10.").count()).toBe(0);

  const load = await holdAnswer(page, /before=/u);
  // Far beyond the height of the list, so the browser stops at its end, which is the oldest loaded
  // message.
  await scrollBack(page, 100_000);
  await page.getByRole("progressbar").waitFor();
  // Measured while the older page is held back. Note 12 came with the first load and Note 10
  // didn't, so the same box afterwards means that the rows added above didn't push the text.
  const before = await bubble(page, "Note 12.").boundingBox();
  load();
  await bubble(page, "Note 10.").waitFor({ state: "attached" });
  expect(await bubble(page, "Note 12.").boundingBox()).toEqual(before);

  await setVisible(page, false);
  await desk.write("While you were away.");
  await setVisible(page, true);
  // The list still stands at its oldest end, where the newest row need not be drawn.
  await scrollBack(page, 0);
  await bubble(page, "While you were away.").waitFor();
});

test("somebody who left more than 30 days ago sees no text box", async () => {
  const { page } = await app.openAs("leaver", { path: "/chat" });
  await shown(page, "This conversation is read-only. Send a request instead.").waitFor();
  await shown(page, "No conversation yet.").waitFor();
  // A count doesn't wait. The two texts are awaited first, or the box could be missing just
  // because the screen was still loading.
  expect(await input(page).count()).toBe(0);
  await screenshot(page, "phone", "chat of a leaver");
});

test("without the right, or with the chat switched off, the screen says so", async () => {
  await restrictViewer(office);
  const viewer = await app.openAs("viewer", { path: "/chat?pushed=1" });
  await shown(viewer.page, "Chat isn't in your access.").waitFor();
  expect(await viewer.page.getByTestId("shell.back").count()).toBe(1);

  const setChat = (chat: boolean) =>
    office.data("PUT", `/mobile-access/companies/${office.company._id}/settings`, { chat });
  await setChat(false);
  // The setting belongs to the company that the other tests use as well, so it is put back even
  // when this test fails.
  onTestFinished(async () => {
    await setChat(true);
  });
  // The chat is open when it is switched off, and what was typed can still be copied.
  await setChat(true);
  const open = await openChat("employee");
  open.allowProblem(/403/u);
  await setChat(false);
  await write(open.page, "I moved bank.");
  await shown(open.page, "Chat is off").waitFor();
  await bubble(open.page, /I moved bank\..*Not sent$/u).waitFor();
  await screenshot(open.page, "phone", "chat switched off with a text");

  const { page } = await app.openAs("employee", { path: "/chat" });
  await page.getByTestId("chat.offNewRequest").click();
  await reaches(page, "/requests/new");
});

test("the Owner of a deactivated company reads that the chat is off", async () => {
  const setStatus = (status: string) =>
    office.data("PUT", `/companies/${office.company._id}/status`, { status });
  await setStatus("inactive");
  onTestFinished(async () => {
    await setStatus("active");
  });
  const { page } = await app.openAs("owner", { path: "/chat" });
  await shown(page, "Chat is off").waitFor();
  await shown(page, "Send a request instead.").waitFor();
  expect(await input(page).count()).toBe(0);
  await screenshot(page, "phone", "chat of a deactivated company");
});

test("when access to the open company ends, the shared screens go on with the company that the home shows", async () => {
  const { email } = PHONE_LOGINS.viewer;
  const phone = await app.servers.phone(PHONE_LOGINS.viewer).signIn();
  async function accept(token: string, answers: object): Promise<string> {
    const { items } = await phone.data<InviteGroupView>(`GET /invites/${token}`);
    const item = `/invites/${token}/items/${items[0]?.inviteId}`;
    return (await phone.data<AcceptedInvite>(`POST ${item}/accept`, { answers })).link.id;
  }
  // The token goes into the address, and the rest of what the office returns is sent as the
  // answers that the acceptance asks for.
  const { token, ...answers } = await office.invite("Margaret");
  await accept(token, answers);
  const { page } = await app.openAs("viewer", { path: "/employer" });
  const company = page.getByTestId("shell.company").filter({ visible: true });
  await expect.poll(() => company.innerText()).toContain("Joinery");

  const mill = await addCompany(office.api, {
    companyName: "Baildon Mill Ltd",
    companyEmail: "office@baildon.example",
    payeReference2: "BM1234",
    utrNumber: "",
  });
  const ofMill = `/mobile-access/companies/${mill.companyId}`;
  const permissions = ["act.requests"];
  await office.data("PUT", `${ofMill}/settings`, { employerApp: true });
  // Sent to the email of the account that is already signed in, so accepting it gives that account
  // a second link, not a second account.
  await office.data("POST", `${ofMill}/contacts/invite`, { email, role: "viewer", permissions });
  const linkId = await accept(await phone.mailed(/\/invite\/([\w-]+)/u), {});
  const { contacts } = await office.data<CompanyPhoneAccess>(
    "GET",
    `/mobile-access/companies/${office.company._id}`,
  );
  const viewer = contacts.find(({ role }) => role === "viewer");
  // Removed only now that the link to the mill exists, so the account still has a company to go on
  // with.
  await office.data(
    "DELETE",
    `/mobile-access/links/${viewer && "linkId" in viewer && viewer.linkId}`,
  );
  // The phone is told of this change, and reads the account's links again.
  await office.data("PUT", `/mobile-access/links/${linkId}/permissions`, { permissions });
  await expect.poll(() => company.innerText()).toContain("Baildon Mill");

  await page.getByTestId("tab.more").click();
  await button(page, /^Requests/u).click();
  await shown(page, "No open requests").waitFor();
  await shown(page, "Baildon Mill Ltd").waitFor();
});

// Last, because the company leaves the office.
test("after a move to another agent the old conversation is listed, read-only", async () => {
  const { desk } = await openChat("employee");
  await desk.write("Goodbye from your old team.");
  await app.closePages();
  await moveToNextAgent(app, office);

  // Opening the chat waits for a text box, so getting past this line already shows that the
  // conversation with the new agent can be written in.
  const { page } = await openChat("employee");
  await shown(page, "Say hello to your payroll team.").waitFor();
  await button(page, "Earlier conversations").click();
  await shown(page, "Read only").waitFor();
  await screenshot(page, "phone", "chat-earlier-conversations.listed");
  await shown(page, "Read only").click();
  await bubble(page, "Goodbye from your old team.").waitFor();
  await shown(page, "This conversation is read-only.").waitFor();
  expect(await input(page).count()).toBe(0);
});
