import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { type Bureau, makeBureau } from "../../../test/bureau.ts";

let api: TestApi;
let bureau: Bureau;
beforeAll(async () => {
  api = await startTestApi();
  bureau = await makeBureau(api);
});
afterAll(() => api.stop());

async function send(by: keyof Bureau, path: string, content: object) {
  const { status, body } = await bureau[by].call("POST", path, { ...content, clientId: "send-1" });
  expect(status).toBeLessThan(300);
  return body.data as { _id: string; comments: unknown[]; replies: unknown[] };
}

const TICKET = { subject: "Login", description: "It fails" };

test.each([
  ["/notes", { title: "Call HMRC" }],
  ["/tasks", { title: "Call HMRC" }],
  ["/events", { title: "Call HMRC", startDate: "2026-10-26T09:00:00Z" }],
  ["/support/tickets", TICKET],
])(
  "%s: a repeated send gets the first record, and another person's send its own",
  async (path, content) => {
    const first = await send("ann", path, content);
    expect((await send("ann", path, content))._id).toBe(first._id);
    expect((await send("owner", path, content))._id).not.toBe(first._id);
  },
);

test("a repeated comment or reply is added once, also at the same moment", async () => {
  const task = await send("owner", "/tasks", { title: "Call HMRC" });
  const ticket = await send("owner", "/support/tickets", TICKET);
  async function twice(path: string, content: object) {
    await Promise.all([1, 2, 3].map(() => send("owner", path, content)));
    return send("owner", path, content);
  }
  expect((await twice(`/tasks/${task._id}/comments`, { text: "Done" })).comments).toHaveLength(1);
  const replied = await twice(`/support/tickets/${ticket._id}/reply`, { message: "Still" });
  expect(replied.replies).toHaveLength(1);
});
