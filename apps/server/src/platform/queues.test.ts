import { afterAll, beforeAll, expect, test } from "vitest";
import { loadTestSettings } from "../../test/settings.ts";
import { addWithTimeout, closeQueues, producerQueue } from "./queues.ts";

beforeAll(() => void loadTestSettings({ REDIS_URL: "redis://127.0.0.1:1" }));
afterAll(closeQueues);

test("while the server is away, an add fails in time", async () => {
  const queue = producerQueue("nowhere", {});
  const add = addWithTimeout(queue, "job", {}, {}, 50);
  await expect(add).rejects.toThrow("queue add timed out after 50 ms");
});
