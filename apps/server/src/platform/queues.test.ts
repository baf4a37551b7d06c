import { afterAll, beforeAll, expect, test } from "vitest";
import { loadTestSettings } from "../../test/settings.ts";
import { addWithTimeout, closeQueues, producerQueue } from "./queues.ts";

beforeAll(() => void loadTestSettings({ REDIS_URL: "redis://127.0.0.1:1" }));
afterAll(closeQueues);

test("while Redis is down, adding a job fails within the timeout", async () => {
  const queue = producerQueue("nowhere", {});
  const add = addWithTimeout(queue, "job", {}, {}, 50);
  await expect(add).rejects.toThrow("queue add timed out after 50 ms");
});
