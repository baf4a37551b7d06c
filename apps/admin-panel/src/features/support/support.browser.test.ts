/*
 * Drives the support pages in a browser while a customer, signed in through the API, acts on the
 * same tickets. The tests open their own tickets and compare what the page shows with what the
 * server reports. They cover an answer and its delivery, the timed refresh, an answer that crosses
 * a customer's message, drafts that survive a change of page or session, and what a viewer is
 * offered.
 */
import { LOGIN } from "@quorvex/demo";
import { eventually } from "@quorvex/server/test/eventually";
import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel();

/**
 * Opens a ticket as the customer. The description contains markup on purpose: a test that sees it
 * literally on the page has shown that it was treated as text.
 */
async function openTicket(subject: string, priority = "medium") {
  const { api: customer } = await panel.system.signIn();
  const ticket = { subject, priority, description: "It shows <img src=x> and nothing else." };
  const { data } = await customer.call<{ data: { _id: string } }>(
    "POST",
    "/support/tickets",
    ticket,
  );
  return { id: data._id, customer };
}

/**
 * Asks the server through the API, because opening the ticket in the panel to look could itself
 * mark it as seen.
 */
const unread = async (id: string) =>
  (await panel.admins.call("GET", "/support/tickets?unread=1")).items.some(
    ({ _id }: { _id: string }) => _id === id,
  );

test("a ticket is answered, the customer gets notice and mail, and the page shows the delivery", async () => {
  const { id, customer } = await openTicket("A <b>blank</b> payslip");
  const tab = await panel.open("/support", { as: "admin" });
  await tab.row("A <b>blank</b> payslip").getByText("Unread").click();
  await tab.sees("It shows <img src=x> and nothing else.");
  await tab.choose("Assignee", "Adam Whitlock");
  await tab.enter({ "New note": "Seen before in September", Answer: "Please print it again." });
  await tab.button("Add note").click();
  await tab.button("Send answer").click();
  await tab.page.getByRole("listitem").filter({ hasText: "Please print it again." }).waitFor();

  expect((await panel.system.mail.next(LOGIN.email)).text).toContain("Please print it again.");
  // The notice may not be there at once, hence the polling. It has to lead to this very ticket.
  await expect
    .poll(async () => JSON.stringify(await customer.call("GET", "/notifications")))
    .toContain(`/support?ticket=${id}`);
  // The customer's copy of the ticket must give away neither the assignee, Adam, nor the internal
  // note, which mentions September.
  expect(JSON.stringify(await customer.call("GET", `/support/tickets/${id}`))).not.toMatch(
    /Adam|September/u,
  );
  // Delivery may still be running after the answer is listed, so the server is asked until the
  // state is done. The page is opened again only then, and can show the final wording straight
  // away.
  await eventually(async () => {
    const { ticket } = await panel.admins.call("GET", `/support/tickets/${id}`);
    expect(ticket).toMatchObject({
      status: "answered",
      assignedTo: { name: "Adam Whitlock" },
      replies: [{ delivery: { state: "done" } }],
    });
  }, 500);
  await tab.goto(`/support/${id}`);
  await tab.sees("Notified in the app · e-mail sent");
  await tab.sees("Seen before in September");
});

test("the refresh shows what the customer did, keeps the drafts and marks nothing as seen", async () => {
  const { id, customer } = await openTicket("Two questions");
  const tab = await panel.open("/support");
  // The clock is installed before the ticket page is opened, so that the page's polling timer runs
  // on it and can be moved forward.
  await tab.page.clock.install();
  const marks: string[] = [];
  // Listens from before the ticket is opened, so that the first mark is counted too.
  tab.page.on("request", (request) => {
    if (request.method() === "POST" && request.url().endsWith("/seen")) marks.push(request.url());
  });
  await tab.goto(`/support/${id}`);
  await eventually(async () => expect(await unread(id)).toBe(false), 500);
  await tab.enter({ Answer: "Half an ans", "New note": "Half a no" });

  await customer.call("POST", `/support/tickets/${id}/reply`, { message: "And a third one." });
  // One second more than the polling interval of 30 seconds, so a refresh falls due without a real
  // wait.
  await tab.page.clock.fastForward(31_000);
  await tab.sees("And a third one.");
  // The new message is on the screen and still counts as unread, because the mark goes out once a
  // visit.
  expect(await unread(id)).toBe(true);

  await customer.call("PATCH", `/support/tickets/${id}/status`, { status: "closed" });
  await tab.page.clock.fastForward(31_000);
  await tab.sees("The ticket is closed.");
  expect(await tab.button("Send answer").isDisabled()).toBe(true);
  await tab.choose("Status", /^Open/u);
  await tab.page.getByText("The ticket is closed.").waitFor({ state: "hidden" });
  // By now the page has gone through two timed refreshes, a closing and a reopening, and none of
  // them may reset the fields.
  expect(await tab.field("Answer").inputValue()).toBe("Half an ans");
  expect(await tab.field("New note").inputValue()).toBe("Half a no");
  expect(marks).toHaveLength(1);
});

test("an answer that would close a ticket isn't sent over a new message of the customer", async () => {
  const { id, customer } = await openTicket("One more thing");
  const tab = await panel.open(`/support/${id}`);
  await tab.enter({ Answer: "That is solved." });
  await tab.choose("Status after sending", /^Closed/u);
  // Sent without the page's knowledge: it still shows the ticket as it was when the answer was
  // written.
  await customer.call("POST", `/support/tickets/${id}/reply`, { message: "It is back again!" });
  await tab.button("Send answer").click();
  await tab.sees("The customer has written meanwhile.");
  await tab.sees("It is back again!");
  expect(await tab.field("Answer").inputValue()).toBe("That is solved.");
  const { ticket } = await panel.admins.call("GET", `/support/tickets/${id}`);
  // The one reply is the customer's own, so the answer wasn't stored.
  expect(ticket.replies).toHaveLength(1);
  // With the new message on the page, the same text goes through and closes the ticket.
  await tab.button("Send answer").click();
  await tab.sees("The ticket is closed.");
});

test("an answer outlives a look at the list and a session that ends, and only its writer sees it", async () => {
  await openTicket("A long answer");
  await openTicket("Another ticket");
  // allow names the 401 that this test brings about on purpose.
  const tab = await panel.open("/support", { as: "admin", allow: [/^401 /u] });
  async function answer(subject: string): Promise<string> {
    await tab.row(subject).click();
    return tab.field("Answer").inputValue();
  }
  expect(await answer("A long answer")).toBe("");
  await tab.enter({ Answer: "Half an answer", "New note": "Half a note" });
  await tab.button("Support").click();
  expect(await answer("Another ticket")).toBe("");
  await tab.button("Support").click();
  expect(await answer("A long answer")).toBe("Half an answer");
  expect(await tab.field("New note").inputValue()).toBe("Half a note");

  const signIn = async (role: "admin" | "super_admin") => {
    const { email, password } = await panel.admins.loginOf(role);
    await tab.enter({ Email: email, Password: password });
    await tab.button("Sign in").click();
    await tab.menu("Support");
  };
  // Neither the token nor the cookie is accepted any more.
  await tab.page.context().clearCookies();
  // Only requests to replies get the outdated token, so the session ends at the moment the answer
  // is sent.
  await tab.page.route("**/replies", (route) =>
    route.continue({ headers: { ...route.request().headers(), authorization: "Bearer old" } }),
  );
  await tab.button("Send answer").click();
  await tab.sees(
    "Your session has ended. Sign in again. What you were typing is still in its form.",
  );
  // Otherwise the answer sent at the end would carry the outdated token as well.
  await tab.page.unroute("**/replies");
  await signIn("super_admin");
  // The draft belongs to the person and not to the browser: another administrator finds an empty
  // field, and the writer has the text back after signing in again.
  expect(await answer("A long answer")).toBe("");
  await tab.button("Logout").click();
  await signIn("admin");
  expect(await answer("A long answer")).toBe("Half an answer");
  await tab.button("Send answer").click();
  await tab.page.getByRole("listitem").filter({ hasText: "Half an answer" }).waitFor();
  await tab.button("Support").click();
  // A sent answer must be gone from the kept drafts too, not just from the form.
  expect(await answer("A long answer")).toBe("");
});

test("a viewer filters and reads, is offered no change, and comes back to the same list", async () => {
  const { id } = await openTicket("Locked out on payday", "high");
  const tab = await panel.open("/support", { as: "viewer" });
  await tab.button(/^Unread/u).click();
  await tab.choose("Priority", "High");
  // The spaces around the words are deliberate; the address checked below holds "hill payroll"
  // without them.
  await tab.enter({ "Subject, number, person or account": " hill payroll " });
  await tab.page.waitForURL(/q=hill/u);
  await tab.settle();
  await tab.sees("1 total");
  await tab.row("Locked out on payday").getByText("High").click();
  await tab.sees("Internal notes");
  await tab.settle();
  // The way back is the only button or text area, so a viewer gets nothing for answering,
  // assigning, changing the status or adding a note.
  expect(await tab.page.getByRole("main").locator("button, textarea").allInnerTexts()).toEqual([
    "Support",
  ]);
  // A viewer's visit leaves the ticket unread for those who can answer it.
  expect(await unread(id)).toBe(true);

  await tab.button("Support").click();
  await tab.sees("1 total");
  expect(Object.fromEntries(new URL(tab.page.url()).searchParams)).toEqual({
    view: "unread",
    priority: "high",
    q: "hill payroll",
  });
  await tab.button("Clear filters").click();
  // This ticket wasn't the one match before, so its row shows that the filters no longer apply.
  await tab.row("Moving a client over").waitFor();
  expect(await tab.field("Subject, number, person or account").inputValue()).toBe("");
});
