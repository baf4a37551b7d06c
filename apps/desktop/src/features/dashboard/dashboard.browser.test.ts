import { addCompany, addEmployee, createPayRun, workOut } from "@quorvex/demo";
import { announce } from "@quorvex/server/test/announce";
import { addNewsAndPoll } from "@quorvex/server/test/platformContent";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a vote is counted, and a news item opens", async () => {
  await inDatabase(desktop.system, addNewsAndPoll);
  const app = await desktop.open("/");
  await app.page.getByRole("radio").first().check();
  await app.button("Vote").click();
  await app.page.getByText("100% (1)").waitFor();
  expect(await app.button("Change vote").isDisabled()).toBe(true);
  await app
    .button(/^Read more/u)
    .first()
    .click();
  await app.page.getByRole("dialog").locator("p").first().waitFor();
});

test("the unread notifications are those of the bell, with the announcements", async () => {
  const { page } = await desktop.open("/", { today: "real" });
  const bell = page.getByRole("button", { name: /^Notifications/u });
  const tile = page.getByText("Unread notifications").locator("..");
  const counts = () =>
    Promise.all([bell, tile].map(async (place) => /\d+/u.exec(await place.innerText())?.[0]));
  const [before = 0] = await counts();
  await announce(desktop.system, { title: "Planned maintenance" });
  const after = String(Number(before) + 1);
  await expect.poll(counts).toEqual([after, after]);
});

test("the dashboard follows a pay run live", async () => {
  const { api } = await desktop.session();
  const client = await addCompany(api, {
    companyName: "Aire Bakery Ltd",
    payeReference2: "AB7001",
  });
  await addEmployee(
    client,
    personOf(1, { firstName: "Sam", lastName: "Hill", fixedSalary: 36_000 }),
  );
  const { page, connected } = await desktop.open("/");
  await connected();
  const pending = page.getByRole("region", { name: "Pay runs to do" }).getByText("Aire Bakery Ltd");
  await pending.waitFor();

  const payDay = desktop.system.today();
  await createPayRun(client, payDay, await workOut(client, payDay));
  await page
    .getByRole("region", { name: "Recent activity" })
    .getByText("£3,000.00")
    .first()
    .waitFor();
  await expect.poll(() => pending.count()).toBe(0);
});
