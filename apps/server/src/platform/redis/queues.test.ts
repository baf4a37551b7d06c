import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { freePort, startTestRedis } from "../../../test/redis.ts";
import { loadTestSettings } from "../../../test/settings.ts";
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

test("a job that was refused while Redis was away isn't added when Redis is back", async () => {
  const port = await freePort();
  loadTestSettings({ REDIS_URL: `redis://127.0.0.1:${port}` });
  const queue = producerQueue("submissions", {});
  const add = (id: string) => addWithTimeout(queue, "job", {}, { jobId: id });
  // The first connection attempt is still under way, and then the next one.
  await expect(add("first")).rejects.toThrow(/ECONNREFUSED/u);
  await expect(add("second")).rejects.toThrow(/ECONNREFUSED|is away/u);

  const redis = await startTestRedis(port);
  onTestFinished(() => redis.stop());
  await vi.waitFor(() => add("third"), { timeout: 30_000 });
  expect((await queue.getJobs()).map(({ id }) => id)).toEqual(["third"]);
});

test("while Redis doesn't answer, adding a job fails within the timeout", async () => {
  const silent = createServer().listen(0, "127.0.0.1");
  await once(silent, "listening");
  onTestFinished(() => void silent.close());
  const { port } = silent.address() as AddressInfo;
  loadTestSettings({ REDIS_URL: `redis://127.0.0.1:${port}` });
  const add = addWithTimeout(producerQueue("silent", {}), "job", {}, {}, 50);
  await expect(add).rejects.toThrow("queue add timed out after 50 ms");
});
