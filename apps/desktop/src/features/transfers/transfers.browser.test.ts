/*
 * Walks company transfers between two offices through the real screens, with `from` as the window
 * of the agent giving a company away and `to` as that of the agent receiving it. Steps that aren't
 * being tested are done through the API, and the windows then pick up from there. The tests cover
 * a request and its reversal, a claim by code, work that blocks completion or submission, and a
 * reversal overtaken by a payroll submission. Each test uses its own company name and PAYE
 * reference. `waitFor` and `expect.poll` are used where a window has to catch up with the server;
 * a bare `count()` reads the screen as it is at that moment.
 */
import {
  addCompany,
  addEmployee,
  createPayRun,
  openSecondBureau,
  SECOND_LOGIN,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

/**
 * Leaves `from` with the chosen menu item's dialog open and `to` signed in to the second office on
 * its transfer list. The second office must exist before anyone can sign in with `SECOND_LOGIN`.
 */
async function openOffices(companyName: string, payeReference2: string, menuItem: string) {
  const { system } = desktop;
  const { agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { api } = await desktop.session();
  const { companyId: company } = await addCompany(api, { companyName, payeReference2 });
  // The first test relies on there being exactly two documents with these titles: it ticks "Copy
  // all 2" and then unticks "Copy Fees".
  for (const title of ["Engagement letter", "Fees"])
    await api.call("POST", "/documents", { title, company, html: "<p>Dear client</p>" });
  // A 404 is expected here because the first test looks up a code that no agent has.
  const from = await desktop.open("/companies", { allow: [/404 GET/u] });
  const to = await desktop.open("/transfers", { as: await system.signIn(SECOND_LOGIN) });
  await from.button(new RegExp(`Actions.*${companyName}`, "u")).click();
  await from.page.getByRole("menuitem", { name: menuItem }).click();
  return { from, to, agentCode };
}

/** Only the agent that gives the company away reads it. */
const WARNING =
  "Afterwards you can't open this client's payroll or uploads. Save what you need first.";

/**
 * The button is pressed twice: the first press brings up the reason field, the second sends it.
 * Both sides use the same steps, one to ask for the reversal and the other to agree to it.
 */
async function askForReversal(app: ClientWindow): Promise<void> {
  await app.button("Reverse the transfer").click();
  await app.page.getByRole("textbox", { name: "Reason" }).fill("The client changed its mind");
  await app.button("Reverse the transfer").click();
}

test("a company moves by request, and both agents reverse the move", async () => {
  const { from, to, agentCode } = await openOffices(
    "Aire Bakery Ltd",
    "AB7001",
    "Transfer to another agent",
  );
  // An unknown code must keep the dialog on this step, so that the right code can be entered in
  // the same field.
  await from.enter({ "The new agent's code": "QV-AAAA-AAAA" });
  await from.button("Next").click();
  await from.page.getByText("No agent has this code").waitFor();
  await from.enter({ "The new agent's code": agentCode });
  await from.button("Next").click();
  await from.page.getByText(/Dale Accountancy/u).waitFor();
  // Ticking both and then unticking one leaves only the engagement letter, which is what the
  // second office's documents are compared with below.
  await from.page.getByRole("checkbox", { name: "Copy all 2" }).check();
  await from.page.getByRole("checkbox", { name: "Copy Fees" }).uncheck();
  await from.button("Next").click();
  await from.page.getByText(WARNING).waitFor();
  await from.page.getByRole("checkbox", { name: /instructed/u }).check();
  await from.button("Send").click();
  await from.toast("Transfer request sent");

  await to.page.getByRole("cell", { name: "Aire Bakery Ltd" }).click();
  expect(await to.button("Accept").isDisabled()).toBe(true);
  // Reading the Accept button first has made sure that the dialog is there, so a count of zero
  // means that the warning is left out, not that nothing has rendered yet.
  expect(await to.page.getByText(WARNING).count()).toBe(0);
  await to.page.getByRole("checkbox", { name: /authorised/u }).check();
  await to.button("Accept").click();
  await to.page.getByText("After the move").waitFor();
  const { api } = await desktop.system.signIn(SECOND_LOGIN);
  const copied = async () =>
    (await api.call<{ data: { title: string }[] }>("GET", "/documents?scope=tenant-all")).data.map(
      ({ title }) => title,
    );
  // Polled because the copy may reach the document list later than the dialog reports the move.
  await expect.poll(copied).toEqual(["Engagement letter"]);

  await askForReversal(to);
  await to.toast("Reversal requested");
  // The path of the other window carries the transfer's id, so this opens the same transfer in the
  // giving agent's window.
  await from.goto(to.path());
  await from.page.getByRole("dialog").getByText("The other agent has asked").waitFor();
  // The dialog has to be closed before the tabs behind it can be used.
  await from.page.keyboard.press("Escape");
  await from.page.getByRole("tab", { name: "History" }).click();
  await from.page.getByText("Answer the reversal request").click();
  await askForReversal(from);
  // This window is neither reloaded nor navigated after its own request, so the outcome has to
  // reach its open dialog by itself.
  await to.page.getByRole("dialog").getByText("Reversed", { exact: true }).waitFor();
});

test("a company is claimed with its one-time code", async () => {
  const { from, to } = await openOffices("Wharfe Cycles Ltd", "WC7002", "Transfer code");
  await from.button("Make a code").click();
  const code = await from.page.locator("code").innerText();
  await to.button("Claim a company").click();
  // Lower case and surrounding spaces check that a code copied carelessly is still accepted.
  await to.enter({ "Transfer code": ` ${code.toLowerCase()} ` });
  await to.page.getByRole("checkbox", { name: /authorised/u }).check();
  await to.button("Send").click();
  await to.page.getByText(/Claim TR-.* sent/u).waitFor();

  await from.goto("/transfers");

  // The claim is found in the incoming box, the one shown first, because here it is the giving
  // agent who has to answer.
  await from.page.getByRole("cell", { name: "Wharfe Cycles Ltd" }).click();
  await from.page.getByText(WARNING).waitFor();
  await from.button("Approve").click();
  await from.page.getByText("After the move").waitFor();
  await expect.poll(() => from.page.getByRole("dialog").getByRole("checkbox").count()).toBe(1);
});

// Two things stand in the way of this move: the new office has its own company under the same PAYE
// reference, and that company has an unfinished pay run.
test("the new agent settles what only it can, and the move completes", async () => {
  const { system } = desktop;
  const { bureau, agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { api } = await desktop.session();
  const client = { companyName: "Nidd Florists Ltd", payeReference2: "NF7003" };
  const { companyId } = await addCompany(api, client);
  await api.call("POST", "/company-transfers", { companyId, agentCode, clientInstruction: true });
  // The spread keeps the PAYE reference and changes only the name, which is what makes the two
  // companies collide.
  const own = await addCompany(bureau, { ...client, companyName: "Nidd Florists (new)" });
  await addEmployee(own, personOf(3, { firstName: "Finn", lastName: "Rose" }));
  const payday = system.today();
  await createPayRun(own, payday, await workOut(own, payday));
  // The first attempt to complete is refused on purpose, so its 409 must not fail the test.
  const to = await desktop.open("/transfers", {
    as: await system.signIn(SECOND_LOGIN),
    allow: [/^409 POST .*complete/u],
  });
  await to.page.getByRole("cell", { name: "Nidd Florists Ltd" }).click();
  await to.page.getByRole("checkbox", { name: /authorised/u }).check();
  await to.button("Accept").click();
  // In the list behind the dialog.
  await to.page.getByText("See what is open").waitFor();

  await to.button("Try to complete").click();
  await to.toast("Open payroll work must be settled first.");
  expect(await to.page.getByText(/must deactivate its own company/u).count()).toBe(1);
  // Kept because the test leaves for the company's own pages and returns to this transfer at the
  // end.
  const transfer = to.path();
  await to.goto(`/company-details/${own.companyId}`);
  await to.button("Deactivate").click();
  // A locator is looked up again at each use, so this one also serves the second dialog, opened
  // after the pay run is gone.
  const dialog = to.page.getByRole("dialog");
  await dialog.getByText(/on its way to this office/u).waitFor();
  expect(await dialog.getByText(/send HMRC any pay run/u).count()).toBe(0);
  await dialog.getByRole("button", { name: "Cancel" }).click();
  // The pay run is discarded before the company is deactivated, so that neither obstacle is left
  // when completion is tried again.
  await to.goto(`/payroll/${own.companyId}`);
  await to.button("More actions").click();
  await to.page.getByRole("menuitem", { name: "Discard pay run" }).click();
  await to.button("Discard pay run").click();
  await to.page.getByText("No pay runs yet").waitFor();
  await to.goto(`/company-details/${own.companyId}`);
  await to.button("Deactivate").click();
  await dialog.getByRole("button", { name: "Deactivate" }).click();
  await to.toast("Company deactivated");
  await to.goto(transfer);
  await to.button("Try to complete").click();
  await to.page.getByText("After the move").waitFor();
  // The list behind the dialog must drop the hint too, once the transfer is no longer approved
  // with open work.
  await expect.poll(() => to.page.getByText("See what is open").count()).toBe(0);
});

// The member's request omits `clientInstruction`, and the owner declares it with the checkbox
// before submitting.
test("an owner who submits a draft too early reads in the dialog what must be settled first", async () => {
  const { system } = desktop;
  const { bureau, agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const client = { companyName: "Ure Joiners Ltd", payeReference2: "UJ7004" };
  const { companyId } = await addCompany((await desktop.session()).api, client);
  const member = await desktop.activate(await desktop.addMember("Nora", "Pike", companyId));
  const { data } = await member.api.call<{ data: { transfer: { id: string } } }>(
    "POST",
    "/company-transfers",
    { companyId, agentCode },
  );
  // The same PAYE reference in the second office is what gets the first submission refused.
  const own = await addCompany(bureau, client);

  const owner = await desktop.open(`/transfers?id=${data.transfer.id}`, {
    allow: [/^\d+ POST .*submit/u],
  });
  await owner.page.getByRole("checkbox", { name: /instructed/u }).check();
  await owner.button("Submit").click();
  const advice = owner.page.getByText(/must deactivate its own company/u);
  await advice.waitFor();
  // Settles the obstacle from the other office while the owner's dialog stays open, so the second
  // submission runs from the same screen.
  await bureau.call("PUT", `/companies/${own.companyId}/status`, { status: "inactive" });
  await owner.button("Submit").click();
  await owner.toast("Transfer request sent");
  // The advice from the refused attempt must not outlive the successful one.
  await expect.poll(() => advice.count()).toBe(0);
});

test("an FPS that overtakes a reversal takes its notice away, and the transfer says why", async () => {
  const { system } = desktop;
  const { bureau, agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, {
    companyName: "Swale Potters Ltd",
    payeReference2: "SP7005",
  });
  await addEmployee(
    { bureau: api, companyId },
    personOf(5, { firstName: "Ida", lastName: "Pott" }),
  );
  const { data } = await api.call<{ data: { transfer: { id: string } } }>(
    "POST",
    "/company-transfers",
    { companyId, agentCode, clientInstruction: true },
  );
  const path = `/company-transfers/${data.transfer.id}`;
  // The move has to be accepted before its reversal can be asked for; the request then gives the
  // first office the notice that this test follows.
  await bureau.call("POST", `${path}/accept`, { hmrcAuthorisedDeclared: true });
  await bureau.call("POST", `${path}/revert`, { reason: "The client changed its mind" });

  const from = await desktop.open("/transfers");
  await from.button(/^Notifications/u).click();
  const notice = from.page.getByRole("dialog").getByText("asks to undo a transfer");
  await notice.waitFor();
  // The company keeps its id when it moves, so the second office's session runs payroll on the
  // same `companyId`.
  const client = { bureau, companyId };
  const payday = system.today();
  const runId = await createPayRun(client, payday, await workOut(client, payday));
  expect(await sendPayRun(client, runId)).toBe("accepted");
  await from.goto(`/transfers?id=${data.transfer.id}`);
  await from.page.getByText(/an FPS or EPS has been sent since the move/u).waitFor();
  await from.goto("/transfers");
  await from.page.reload();
  await from.button(/^Notifications/u).click();
  // Waiting for this notice first proves that the list has loaded. Without it, the zero below
  // could come from a drawer that is still empty.
  await from.page.getByText("Swale Potters Ltd has moved").waitFor();
  expect(await notice.count()).toBe(0);
});
