/** A cluster of two processes. One is told to stop, and is handed a connection before it has closed its server. */
import cluster, { type Address } from "node:cluster";
import { once } from "node:events";
import { createServer } from "node:http";
import { runProcess } from "../src/processes/runProcess.ts";

function blockEventLoop(ms: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);
}

if (cluster.isPrimary) {
  const workers = [cluster.fork(), cluster.fork()];
  const listening = await Promise.all(workers.map((worker) => once(worker, "listening")));
  const [[{ port }]] = listening as [[Address]];
  workers[0]?.once("message", () => console.log(port));
  workers[0]?.process.kill("SIGINT");
} else {
  await runProcess(async () => {
    const server = createServer((_request, response) => response.end("served")).listen(0);
    return async () => {
      process.send?.("stopping");
      blockEventLoop(2_000);
      server.close();
    };
  });
}
