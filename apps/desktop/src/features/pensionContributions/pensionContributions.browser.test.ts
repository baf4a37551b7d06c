import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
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
