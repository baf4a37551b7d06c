import { setTimeout as delay } from "node:timers/promises";
import { start } from "@quorvex/docdb";
import mongoose from "mongoose";
import { expect, test, vi } from "vitest";
import { startLine } from "../testing/line.ts";
import { closeDatabase, connectDatabase } from "./database.ts";

test("a process whose connections all break at the same moment finds its database again", async () => {
  const server = await start();
  const line = await startLine(server.port);
  await connectDatabase(`mongodb://127.0.0.1:${line.port}/quorvex-test`);
  const ask = () => mongoose.connection.collection("any").countDocuments();
  await Promise.all([ask(), ask(), ask()]);
  // The driver looks after its server as soon as something fails, unless it has just done so.
  await delay(600);
  line.slow(5_000);
  const asked = Promise.allSettled([ask(), ask(), ask()].map((answer) => answer.catch(ask)));
  await delay(50);
  line.cut();
  line.mend();
  await asked;
  await vi.waitFor(ask, { timeout: 8_000, interval: 50 });
  expect(await ask()).toBe(0);
  await closeDatabase();
  line.stop();
  await server.close();
});
