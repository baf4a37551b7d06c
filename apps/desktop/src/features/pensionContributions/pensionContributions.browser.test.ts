import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
import { expect, test } from "vitest";
import { createPayRun, workOut } from "@quorvex/demo";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith, sendReviewedRun } from "../../../test/payRun.ts";
import { formatMoney } from "../../shared/formats/money.ts";

const desktop = setUpDesktop();

test("the rest of a part-paid contribution is paid, and then only the ticked ones", async () => {
  const [{ api }, { companyId }] = await Promise.all([desktop.session(), desktop.demo()]);
  const pending = async () =>
    (
      await api.call<{ data: (PendingContribution & { _id: string })[] }>(
        "GET",
        `/api/pension-contributions/pending/${companyId}?taxYear=2026`,
      )
    ).data;
  const before = await pending();
  await api.call("POST", `/api/pension-contributions/${before[0]?._id}/mark-paid`, {
    paidAmount: 10,
  });

  const app = await desktop.open(`/pension-contributions/${companyId}`);
  await app.page
    .getByRole("row", { name: /Partly paid/u })
    .getByRole("button", { name: "Mark paid" })
    .click();
  await app.page
    .getByRole("dialog")
    .getByText(formatMoney((before[0]?.totalContribution ?? 0) - 10))
    .waitFor();
  await app.button("Record payment").click();
  await app.toast("1 payment recorded");
  await app.page.getByRole("dialog").waitFor({ state: "hidden" });

  const ticks = app.page.locator("tbody").getByRole("checkbox");
  await ticks.nth(0).check();
  await ticks.nth(1).check();
  await app.button("Mark selected paid (2)").click();
  await app.choose("Payment method", "Direct Debit");
  await app.button("Record payment").click();
  await app.toast("2 payments recorded");
  expect((await pending()).map(({ _id }) => _id)).toEqual(before.slice(3).map(({ _id }) => _id));
});

test("what was paid for a run isn't asked for again after the run is made again", async () => {
  const client = await companyWith(desktop, [
    {
      firstName: "Ivy",
      lastName: "Stone",
      workplacePension: "opt-in",
      pensionReliefMethod: "net_pay",
    },
  ]);
  const payday = "2026-10-26";
  await createPayRun(client, payday, await workOut(client, payday));
  const page = `/pension-contributions/${client.companyId}`;
  const app = await desktop.open(page);
  await app.button("Mark paid").click();
  await app.button("Record payment").click();
  await app.toast("1 payment recorded");

  await app.goto(`/payroll/${client.companyId}`);
  await app.button("More actions").click();
  await app.page.getByRole("menuitem", { name: "Make again" }).click();
  await app.button("Make again").last().click();
  await app.field("Salary, Ivy Stone").waitFor();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.goto(page);
  await app.page.getByText("Nothing to pay").waitFor();
  expect(await app.button("Mark paid").count()).toBe(0);
});
