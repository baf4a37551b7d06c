import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { loadTestSettings } from "../../test/settings.ts";
import { addWithTimeout, closeQueues, connectionOf, producerQueue } from "./queues.ts";

beforeAll(() => void loadTestSettings({ REDIS_URL: "redis://127.0.0.1:1" }));
afterAll(closeQueues);

test("while Redis is down, the log has one line a connection, not one a retry", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const queue = producerQueue("quiet", {});
  let retries = 0;
  connectionOf(queue).on("reconnecting", () => (retries += 1));
  await vi.waitFor(() => expect(retries).toBeGreaterThan(2), { timeout: 30_000 });
  expect(log.mock.calls).toEqual([["[redis:queue] error: connect ECONNREFUSED 127.0.0.1:1"]]);
  log.mockRestore();
});

test("while Redis is down, adding a job fails within the timeout", async () => {
  const queue = producerQueue("nowhere", {});
  const add = addWithTimeout(queue, "job", {}, {}, 50);
  await expect(add).rejects.toThrow("queue add timed out after 50 ms");
});
