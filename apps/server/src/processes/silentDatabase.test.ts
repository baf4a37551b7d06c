/*
 * Puts a line that can be silenced between the main API and its database, and watches the same
 * four requests before, during and after the silence. The API runs in this process and is called
 * over HTTP. The steps build on each other: requests must first work, or their failure during the
 * silence would prove nothing.
 */
import { expect, test, vi } from "vitest";
import {
  closeDatabase,
  connectDatabase,
  pingDatabase,
  prepareCollections,
} from "../platform/database/connection.ts";
import { listen } from "../platform/requests/httpServer.ts";
import { openEmptyDatabase } from "../../test/database.ts";
import { startDatabaseLine } from "../../test/line.ts";
import { PASSWORD, signedIn } from "../../test/people.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { eventually } from "../../test/eventually.ts";
import { createMainApi } from "./mainApi.ts";

test("requests fail while the database doesn't respond, and work again afterwards", async () => {
  loadTestSettings();
  const database = await openEmptyDatabase();
  const line = await startDatabaseLine(database.uri);
  // Connects through the line, not to the database itself, so that silencing it cuts off the API.
  await connectDatabase(line.uri);
  await prepareCollections();
  const server = await listen(await createMainApi(), 0, "127.0.0.1");
  const { token, user } = await signedIn("agent");
  const ask = async (method: string, path: string, body?: object) => {
    const answer = await fetch(`http://127.0.0.1:${server.port}${path}`, {
      method,
      headers: {
        authorization: `Bearer ${token}`,
        "content-type": "application/json",
        "x-forwarded-for": "203.0.113.5",
      },
      ...(body && { body: JSON.stringify(body) }),
    });
    // Reads the body to its end, which frees the connection.
    await answer.text();
    return answer;
  };
  const askAll = () =>
    Promise.all([
      ask("POST", "/auth/login", { email: user.email, password: PASSWORD }),
      ask("GET", "/auth/me"),
      ask("GET", "/companies"),
      ask("POST", "/auth/password/reset/check", { token: "x".repeat(43) }),
    ]);
  // A refusal such as 400 still counts as a response; only 500 and above mean a failure.
  for (const { status } of await askAll()) expect(status).toBeLessThan(500);

  // The failures provoked below would otherwise fill the test's output.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  line.silence();
  // Our own short limit ends the wait, not one of the driver's longer ones.
  await expect(pingDatabase()).rejects.toMatchObject({ code: "TIMED_OUT" });
  // The second round starts after the first has ended, so this also covers requests that arrive
  // well into the silence.
  for (const { status } of [...(await askAll()), ...(await askAll())]) {
    expect(status).toBeGreaterThanOrEqual(500);
  }
  line.mend();
  // Tries again until it succeeds, as the connection may need a while to recover.
  await eventually(async () => {
    for (const { status } of await askAll()) expect(status).toBeLessThan(500);
  });
  log.mockRestore();
  // Taken down from the outside in: the connection closes while the line and the database behind
  // it still work.
  await server.stop();
  await closeDatabase();
  line.stop();
  await database.close();
});
