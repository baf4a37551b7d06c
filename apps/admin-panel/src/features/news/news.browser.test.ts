import type { NewsItemDetail } from "@quorvex/contracts/api/dashboard";
import type { Success } from "@quorvex/contracts/api/route";
import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";
import type { Tab } from "../../../test/tab.ts";

const panel = setUpPanel();

async function save(tab: Tab): Promise<void> {
  await tab.button("Save changes").click();
  await tab.button("Save").click();
  await tab.sees("Saved — dashboards show the change on their next refresh.");
  await tab.settle();
}

test("whatever the toolbar writes reaches the dashboard unchanged, until the item is archived", async () => {
  const tab = await panel.open("/news", { as: "admin" });
  const { keyboard } = tab.page;
  await tab.enter({ Title: "Formats", "Cover image": "https://EXAMPLE.com/a.png" });
  await tab.choose("Category", "Update");
  await tab.field("Text").click();
  for (const tool of ["Bold", "Italic", "Underline", "Strikethrough"]) {
    await tab.button(tool).click();
    await keyboard.type(tool);
    await tab.button(tool).click();
  }
  for (const tool of ["Heading", "Bulleted list", "Numbered list", "Quote"]) {
    await keyboard.press("Enter");
    await tab.button(tool).click();
    await keyboard.type(tool);
    // A second Enter leaves a list or a quote.
    if (tool !== "Heading") await keyboard.press("Enter");
  }
  await keyboard.press("Enter");
  await tab.button("Insert link").click();
  await tab.enter({ Address: "http://example.com" });
  await tab.button("Apply").click();
  await tab.sees("Start with https:// or mailto:.");
  await tab.enter({ Address: "https://example.com/rates" });
  await tab.button("Apply").click();
  await tab.button("Publish item").click();
  await tab.button("Publish").click();
  await tab.sees("Published — dashboards show it on their next refresh.");
  expect((await tab.field("Text").innerText()).trim()).toBe("");

  const [stored] = await panel.admins.call("GET", "/news");
  const { api } = await panel.system.signIn();
  const { item } = (
    await api.call<Success<{ item: NewsItemDetail }>>("GET", `/dashboard/news/${stored._id}`)
  ).data;
  expect(item).toMatchObject({ category: "Update", coverImageUrl: "https://example.com/a.png" });
  for (const tag of ["strong", "em", "u", "s", "h2", "ul", "ol", "blockquote"]) {
    expect(item.bodyHtml).toContain(`<${tag}>`);
  }
  // The sanitiser writes a link's `target` and `rel` itself.
  const comparable = (html: string) => html.replaceAll(/ (?:target|rel)="[^"]*"/gu, "");
  expect(comparable(item.bodyHtml)).toBe(comparable(stored.bodyHtml));
  expect(item.bodyHtml).toContain('href="https://example.com/rates"');
  const dashboard = async () =>
    (await api.call<Success<{ items: object[] }>>("GET", "/dashboard/news")).data.items;
  expect(await dashboard()).toMatchObject([{ title: "Formats" }]);

  await tab.button("Archive Formats").click();
  await tab.button("Archive").click();
  await tab.row("Formats").getByText("archived").waitFor();
  expect(await dashboard()).toEqual([]);
});

test("editing loads each item's own text, and keeps local times right across summer time", async () => {
  const add = (fields: object) =>
    panel.admins.call("POST", "/news", { category: "HMRC", ...fields });
  await add({ title: "Rich", bodyHtml: "<p>Rich text</p>" });
  // 01:30 happens twice in London that night; this is the second time.
  const publishedAt = "2025-10-26T01:30:45.678Z";
  const { _id } = await add({ title: "Plain", body: "A < B\n\nSecond", publishedAt });
  const stored = async () =>
    (await panel.admins.call("GET", "/news")).find((item: { _id: string }) => item._id === _id);
  const tab = await panel.open("/news", { timezoneId: "Europe/London" });

  await tab.button("Edit Rich").click();
  await tab.field("Text").getByText("Rich text").waitFor();
  await tab.button("Edit Plain").click();
  await tab.field("Text").getByText("A < B").waitFor();
  expect(await tab.field("Publish date").inputValue()).toBe("2025-10-26T01:30");
  await save(tab);
  expect(await stored()).toMatchObject({ publishedAt, bodyHtml: "<p>A &lt; B</p><p>Second</p>" });

  await tab.button("Edit Plain").click();
  await tab.enter({ "Publish date": "2025-07-01T09:00", "End date": "2025-12-01T09:00" });
  await save(tab);
  expect(await stored()).toMatchObject({
    publishedAt: "2025-07-01T08:00:00.000Z",
    expiresAt: "2025-12-01T09:00:00.000Z",
    state: "ended",
  });
  await tab.row("Plain").getByText("ended", { exact: true }).waitFor();
  await tab.button("Edit Plain").click();
  expect(await tab.field("Publish date").inputValue()).toBe("2025-07-01T09:00");
  await tab.enter({ "End date": "" });
  await save(tab);
  expect(await stored()).toMatchObject({ expiresAt: null, state: "open" });
});

test("Edit asks before it replaces a text, which a look at another page doesn't lose", async () => {
  await panel.admins.call("POST", "/news", { category: "HMRC", title: "First", body: "One" });
  await panel.admins.call("POST", "/news", { category: "HMRC", title: "Second", body: "Two" });
  const tab = await panel.open("/news");
  const title = () => tab.field("Title").inputValue();
  const mayClose = () =>
    tab.page.evaluate(() => window.dispatchEvent(new Event("beforeunload", { cancelable: true })));
  await tab.button("Edit First").click();
  await tab.field("Text").getByText("One").click();
  await tab.page.keyboard.type("!");
  await tab.button("Edit Second").click();
  await tab.button("Keep my text").click();
  expect([await title(), await mayClose()]).toEqual(["First", false]);

  await tab.menu("Polls");
  await tab.menu("News");
  await tab.sees("Edit item");
  expect([await title(), await tab.field("Text").innerText()]).toEqual(["First", "One!"]);
  await tab.button("Edit Second").click();
  await tab.button("Discard and edit").click();
  await tab.field("Text").getByText("Two").waitFor();
  await tab.button("Edit First").click();
  await tab.field("Text").getByText("One").waitFor();
  expect([await tab.field("Text").innerText(), await mayClose()]).toEqual(["One", true]);
});

test("Edit opens what was just saved, even before the list has been read again", async () => {
  await panel.admins.call("POST", "/news", { category: "HMRC", title: "Rates", body: "Old" });
  const tab = await panel.open("/news");
  let release = (): void => undefined;
  const released = new Promise<void>((resolve) => (release = resolve));
  await tab.page.route("**/news", async (route) => {
    if (route.request().method() === "GET") await released;
    await route.continue();
  });
  await tab.button("Edit Rates").click();
  await tab.enter({ Title: "New rates" });
  await tab.button("Save changes").click();
  await tab.button("Save").click();
  await tab.sees("Saved — dashboards show the change on their next refresh.");
  await tab.button("Edit New rates").click();
  expect(await tab.field("Title").inputValue()).toBe("New rates");
  release();
  await tab.settle();
});
