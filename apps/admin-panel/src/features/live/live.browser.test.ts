/*
 * Runs the Live page in a browser against a running API and Redis. The tests share one panel and
 * depend on their order: the first needs a system where nobody has been active, the second adds
 * demo content, and the third takes Redis away.
 */
import type { LiveHistory } from "@quorvex/contracts/api/admin/live";
import { screenshot } from "@quorvex/test-kit/tour";
import { eventually } from "@quorvex/server/test/eventually";
import { connect } from "@quorvex/server/test/live";
import { expect, test } from "vitest";
import { addDemoContent } from "../../../test/content.ts";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel();

test("a desktop appears on the Live page and leaves it, while its account's row stays open", async () => {
  const tab = await panel.open("/live", { as: "viewer" });
  await tab.sees("Nobody was active in the last 24 hours");
  // Matches the tile's label, value and hint run together, as in "Agents1Owners". A number or a
  // dash is accepted, so one locator serves while the count changes.
  const agents = tab.page.getByText(/^Agents(\d+|—)Owners/u);

  // Connects only after the empty text was seen, because the connection itself makes the account
  // active.
  const desktop = await connect(panel.system.apiUrl, (await panel.system.signIn()).token);
  await tab.button("Hill Payroll Bureau").click();
  const owner = tab.page.getByRole("listitem").filter({ hasText: "Agent (owner)" });
  await owner.getByText("Online · 1 connection").waitFor();
  await agents.getByText("1", { exact: true }).waitFor();

  desktop.socket.disconnect();
  // Minutes are accepted too, so a slow run does not fail.
  await owner.getByText(/^Last seen (just now|\d+ min ago)$/u).waitFor();
  await agents.getByText("0", { exact: true }).waitFor();
  // The polls since the click have brought new rows, and the account must still be open.
  expect(await tab.button("Hill Payroll Bureau").getAttribute("aria-expanded")).toBe("true");
});

test("hovering over the chart shows the nearest point", async () => {
  await addDemoContent(panel);
  const tab = await panel.open("/live");
  const chart = tab.page.getByRole("img", { name: "Concurrent users" });
  const box = tab.page.getByRole("tooltip");
  const { width = 0 } = (await chart.boundingBox()) ?? {};

  // One pixel inside the right edge, where the live point is the nearest.
  await chart.hover({ position: { x: width - 1, y: 100 } });
  await box.getByText(/^Now \(live\) · /u).waitFor();
  await chart.hover({ position: { x: width / 2, y: 100 } });
  const { points }: LiveHistory = await panel.admins.call("GET", "/live/history");
  const middle = Math.floor(points.length / 2);
  // The middle of the chart need not be exactly the middle sample, so 24 neighbours are accepted;
  // of 288 points these would be indexes 132 to 155. Locale and time zone must equal those the
  // page formats with.
  const nearTheMiddle = points
    .slice(middle - 12, middle + 12)
    .map(({ at }) => new Date(at).toLocaleString("en-GB", { timeZone: "Europe/London" }));
  // Waits for a title that starts with a date, so that the text read next is not still the one of
  // the live point.
  await box.getByText(/^\d\d\/\d\d\//u).waitFor();
  expect(nearTheMiddle).toContain(await box.locator("p").first().innerText());
  await tab.page.mouse.move(0, 0);
  await box.waitFor({ state: "detached" });
});

// Last, because Redis stays stopped.
test("without Redis the pages say so, and the administrator stays signed in", async () => {
  await panel.system.redis.stop();
  // Retried because the API may take a moment to notice that Redis is gone.
  await eventually(async () =>
    expect(await panel.admins.call("GET", "/live/summary")).toMatchObject({
      error: "Redis is not reachable",
    }),
  );
  // The summary reports the outage inside a normal answer, while the accounts request fails with
  // 503, which has to be allowed here.
  const tab = await panel.open("/live", { allow: [/503 GET .*\/live\/tenants/u] });
  await tab.sees("Live data unavailable: Redis is not reachable");
  await tab.page.getByText("Not reachable", { exact: true }).waitFor();
  await tab.sees(/^Agents—Owners/u);
  await screenshot(tab.page, "admin-panel", "live-withoutRedis");

  // Sending an announcement needs a signed-in administrator, so its success shows that the session
  // outlives Redis.
  await tab.menu("Announcements");
  await tab.enter({ Title: "Back soon" });
  await tab.button("Send announcement").click();
  await tab.button("Send").click();
  await tab.sees(/^Saved — desktops show it on their next refresh/u);
});
