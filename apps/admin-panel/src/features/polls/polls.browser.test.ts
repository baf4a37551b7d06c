/*
 * Follows polls through the whole system: an administrator opens one in the panel, a signed-in
 * user votes through the dashboard API, and a second poll replaces the first before being closed
 * by hand. The steps depend on each other, since each poll builds on the state that the previous
 * steps left.
 */
import type { PollView } from "@quorvex/contracts/api/dashboard";
import type { Success } from "@quorvex/contracts/api/route";
import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel();

test("a poll reaches the dashboard, its vote comes back, and the next poll replaces it", async () => {
  // One rejected POST is part of the test, so status 400 is allowed here.
  const tab = await panel.open("/polls", { as: "admin", allow: [/400 POST/u] });
  const card = (name: string) => tab.page.getByRole("region", { name });
  // Fills the form, submits it, then confirms in the dialog that asks first.
  async function open(fields: Record<string, string>) {
    await tab.enter(fields);
    await tab.button("Open poll").click();
    await tab.button("Open").click();
  }
  const { api } = await panel.system.signIn();
  const onDashboard = async () =>
    (await api.call<Success<{ poll: PollView }>>("GET", "/dashboard/poll")).data.poll;

  // Option 2 stays blank and is dropped, so "Yes" and "yes!" are the two options sent.
  await tab.button("Add option").click();
  await open({ Question: "Useful?", "Option 1": "Yes", "Option 3": "yes!" });
  await tab.sees('Two options share the key "yes"');
  // Only the third field is entered again: the rejected form has kept the rest.
  await open({ "Option 3": "Hayır" });
  await tab.sees("Poll opened. Dashboards show it on their next opening.");
  await card("Useful?").getByText("0 votes").waitFor();

  const poll = await onDashboard();
  // The keys derive from the labels: "Hayır" becomes "hayir", which the vote below uses.
  expect(poll).toMatchObject({ multi: false, options: [{ key: "yes" }, { key: "hayir" }] });
  await api.call("POST", `/dashboard/poll/${poll.id}/vote`, { optionKeys: ["hayir"] });

  await tab.page.getByRole("radio", { name: "Multiple choice" }).check();
  await open({ Question: "Which days?", "Option 1": "Monday", "Option 2": "Friday" });
  await tab.sees("Poll opened — the poll that was running has been closed.");
  // Exact matching keeps "closed" from also matching the line of facts, which contains "closed"
  // and a date.
  for (const text of ["closed", "1 · 100%", "1 vote"]) {
    await card("Useful?").getByText(text, { exact: true }).waitFor();
  }
  expect(await onDashboard()).toMatchObject({ question: "Which days?", multi: true });

  await tab.button("Close poll").click();
  // The card and the dialog both have a "Close poll" button, so this one is looked up inside the
  // dialog.
  await tab.page.getByRole("dialog").getByRole("button", { name: "Close poll" }).click();
  await card("Which days?").getByText("closed", { exact: true }).waitFor();
  expect(await onDashboard()).toBeNull();
});
