import { addCompany, openSecondBureau, SECOND_LOGIN } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

async function openOffices(companyName: string, payeReference2: string, menuItem: string) {
  const { system } = desktop;
  const { agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { api } = await desktop.session();
  const { companyId: company } = await addCompany(api, { companyName, payeReference2 });
  for (const title of ["Engagement letter", "Fees"])
    await api.call("POST", "/documents", { title, company, html: "<p>Dear client</p>" });
  const from = await desktop.open("/companies", { allow: [/404 GET/u] });
  const to = await desktop.open("/transfers", { as: await system.signIn(SECOND_LOGIN) });
  await from.button(new RegExp(`Actions.*${companyName}`, "u")).click();
  await from.page.getByRole("menuitem", { name: menuItem }).click();
  return { from, to, agentCode };
}

/** Only the agent that gives the company away reads it. */
const WARNING =
  "Afterwards you can't open this client's payroll or uploads. Save what you need first.";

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
  await from.enter({ "The new agent's code": "QV-AAAA-AAAA" });
  await from.button("Next").click();
  await from.page.getByText("No agent has this code").waitFor();
  await from.enter({ "The new agent's code": agentCode });
  await from.button("Next").click();
  await from.page.getByText(/Dale Accountancy/u).waitFor();
  await from.page.getByRole("checkbox", { name: "Copy all 2" }).check();
  await from.page.getByRole("checkbox", { name: "Copy Fees" }).uncheck();
  await from.button("Next").click();
  await from.page.getByText(WARNING).waitFor();
  await from.page.getByRole("checkbox", { name: /instructed/u }).check();
  await from.button("Send").click();
  await from.toast("Transfer request sent");

  await to.page.getByRole("cell", { name: "Aire Bakery Ltd" }).click();
  expect(await to.button("Accept").isDisabled()).toBe(true);
  expect(await to.page.getByText(WARNING).count()).toBe(0);
  await to.page.getByRole("checkbox", { name: /authorised/u }).check();
  await to.button("Accept").click();
  await to.page.getByText("After the move").waitFor();
  const { api } = await desktop.system.signIn(SECOND_LOGIN);
  const copied = async () =>
    (await api.call<{ data: { title: string }[] }>("GET", "/documents?scope=tenant-all")).data.map(
      ({ title }) => title,
    );
  await expect.poll(copied).toEqual(["Engagement letter"]);

  await askForReversal(to);
  await to.toast("Reversal requested");
  await from.goto(to.path());
  await askForReversal(from);
  await to.page.getByRole("dialog").getByText("Reversed", { exact: true }).waitFor();
});

test("a company is claimed with its one-time code", async () => {
  const { from, to } = await openOffices("Wharfe Cycles Ltd", "WC7002", "Transfer code");
  await from.button("Make a code").click();
  const code = await from.page.locator("code").innerText();
  await to.button("Claim a company").click();
  await to.enter({ "Transfer code": ` ${code.toLowerCase()} ` });
  await to.page.getByRole("checkbox", { name: /authorised/u }).check();
  await to.button("Send").click();
  await to.page.getByText(/Claim TR-.* sent/u).waitFor();

  await from.goto("/transfers");

  await from.page.getByRole("cell", { name: "Wharfe Cycles Ltd" }).click();
  await from.page.getByText(WARNING).waitFor();
  await from.button("Approve").click();
  await from.page.getByText("After the move").waitFor();
  await expect.poll(() => from.page.getByRole("dialog").getByRole("checkbox").count()).toBe(1);
});
