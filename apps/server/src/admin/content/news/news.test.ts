/*
 * Exercises the news endpoints through a running test API: refusals, the order and states of the
 * list, partial edits, clashing edits and archiving. One admin makes all requests, with `add` and
 * `edit` as shorthands, and the audit rows are compared to show which requests really wrote
 * something. A clash is staged by slipping a second save in just before the database write of the
 * first.
 */
import { digestOf } from "@quorvex/rules/editing/digest";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { beforeAll, expect, test } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
} from "../../../../test/adminApi.ts";
import { beforeNext } from "../../../../test/races.ts";
import { DashboardNews } from "../../../records/office/dashboardNews.ts";

let admin: TestAdmin;
beforeAll(async () => {
  const api = await startTestAdminApi();
  admin = await api.addAdmin("admin");
  return () => api.stop();
});

const inDays = (days: number) => new Date(Date.now() + days * DAY_MS).toISOString();
const add = (fields: object = {}) =>
  admin.call("POST", "/news", { title: "News", category: "HMRC", body: "Text", ...fields });
const edit = (id: string, fields: object) => admin.call("PATCH", `/news/${id}`, fields);

const NO_SCRIPTS = "Text: scripts and event handlers are not allowed";

// The blank text is refused because a non-breaking space in the HTML doesn't count as text, even
// with its entity in capitals. The script cases have spaces in odd places, which the pattern must
// see through. The last case gives no publish date, so the end date is compared with the present
// moment.
test.each([
  [{ category: "hmrc" }, "VALIDATION_ERROR", "Category: one of HMRC, Update, Finance, Duyuru"],
  [{ body: " ", bodyHtml: "<p>&NBSP;</p>" }, "VALIDATION_ERROR", "Text: 1–2000 characters"],
  [{ bodyHtml: "< SCRIPT>x" }, "VALIDATION_ERROR", NO_SCRIPTS],
  [{ bodyHtml: '<p onclick ="x">a</p>' }, "VALIDATION_ERROR", NO_SCRIPTS],
  [{ bodyHtml: '<a href="javascript :x">a</a>' }, "VALIDATION_ERROR", NO_SCRIPTS],
  [{ active: "yes" }, "VALIDATION_ERROR", "Active: true or false"],
  [{ coverImageUrl: "/logo.png" }, "INVALID_IMAGE_URL", "Cover image: an https:// address"],
  [{ link: "https://user@example.com" }, "INVALID_LINK", "Link: an in-app path"],
  [{ publishedAt: inDays(366) }, "INVALID_PUBLISH_DATE", "Publish date: at most a year ahead"],
  [{ expiresAt: inDays(366) }, "INVALID_EXPIRY", "End date: at most a year ahead"],
  [{ expiresAt: inDays(-1) }, "INVALID_EXPIRY", "End date: after the publish date"],
])("refusal %#", async (fields, code, message) => {
  const { status, body } = await add(fields);
  expect([status, body.error.code]).toEqual([400, code]);
  expect(body.error.details?.[0].message ?? body.error.message).toContain(message);
});

test("the list is in the order of the publish dates, with each item's state", async () => {
  await DashboardNews.deleteMany();
  await add({ publishedAt: inDays(-3), expiresAt: inDays(-2) });
  await add({ publishedAt: inDays(364) });
  // A null for `active` is stored as false. This item's end date has passed as well, so it also
  // shows that archived takes precedence over ended.
  await add({ publishedAt: inDays(-5), expiresAt: inDays(-4), active: null });
  // The tag begins with the letters of a forbidden one, but the pattern asks for a word boundary
  // after the name, so it is accepted.
  await add({ active: "1", body: null, bodyHtml: "<formula>x</formula>" });
  const { data } = (await admin.call("GET", "/news")).body;
  expect(data).toMatchObject(
    ["scheduled", "open", "ended", "archived"].map((state) => ({ state })),
  );
});

test("an edit changes only the given fields, and checks the dates against the stored ones", async () => {
  const dates = { publishedAt: inDays(-3), expiresAt: inDays(-2) };
  const item = (await add({ ...dates, link: "/a", coverImageUrl: "https://example.com/a" })).body
    .data;
  // Each date is sent alone and clashes with the stored other one: an end four days ago lies
  // before the publish date of three days ago, and a null publish date means now, which is after
  // the stored end.
  expect(outcomeOf(await edit(item._id, { expiresAt: inDays(-4) }))).toBe("400 INVALID_EXPIRY");
  expect(outcomeOf(await edit(item._id, { publishedAt: null }))).toBe("400 INVALID_EXPIRY");
  expect(outcomeOf(await edit(item._id, { title: null }))).toBe("400 VALIDATION_ERROR");
  // An edit without fields still has to find its item.
  expect(outcomeOf(await edit("a".repeat(24), {}))).toBe("404 NOT_FOUND");
  // An unknown field is dropped, which leaves nothing to write, so even the update time stays the
  // same.
  expect((await edit(item._id, { unknown: 1 })).body.data).toEqual(item);

  // An edit may empty the text, which a new item may not lack, and an empty cover address is
  // stored as null.
  const { data } = (await edit(item._id, { title: "Edited", body: "", coverImageUrl: "" })).body;
  const changed = { title: "Edited", body: "", coverImageUrl: null, updatedAt: data.updatedAt };
  expect(data).toEqual({ ...item, ...changed });
  // The refused edits and the one without effect have left no rows.
  expect(await auditRowsOf(item._id)).toMatchObject([
    { action: "create", entity: "DashboardNews" },
    { action: "update", before: { title: "News" }, after: { title: "Edited", link: "/a" } },
  ]);
});

test("a text that somebody has changed meanwhile isn't replaced unseen", async () => {
  const { _id } = (await add({ bodyHtml: "<p>First</p>" })).body.data;
  const loadedDigest = digestOf("<p>First</p>");
  const save = (bodyHtml: string) => edit(_id, { bodyHtml, loadedDigest });
  // The other save lands after the first request has compared the digests, so only the filter of
  // its database write can notice it. The second attempt is already refused by the digest, since
  // the stored text now differs from the loaded one.
  beforeNext(DashboardNews, "findOneAndUpdate", () => save("<p>Theirs</p>"));
  expect(outcomeOf(await save("<p>Mine</p>"))).toBe("409 CHANGED_MEANWHILE");
  expect(outcomeOf(await save("<p>Mine</p>"))).toBe("409 CHANGED_MEANWHILE");
  // The digest is out of date here too, but without a text in the request it isn't compared.
  const { data } = (await edit(_id, { title: "Edited", loadedDigest })).body;
  expect(data).toMatchObject({ title: "Edited", bodyHtml: "<p>Theirs</p>" });
});

test("archiving twice leaves one audit row, and an edit brings the item back", async () => {
  const { _id } = (await add()).body.data;
  const archive = async () => (await admin.call("POST", `/news/${_id}/archive`)).body.data;
  const first = await archive();
  // The second call returns an identical item, update time included, because it writes nothing.
  expect([first.active, await archive()]).toEqual([false, first]);
  expect((await edit(_id, { active: true })).body.data.active).toBe(true);
  const actions = (await auditRowsOf(_id)).map(({ action }) => action);
  expect(actions).toEqual(["create", "cancel", "update"]);
});
