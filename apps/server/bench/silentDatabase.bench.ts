/** How soon the API refuses requests when the database stops responding. */
import { startApiProcess } from "../test/apiProcess.ts";
import { startTestDatabase } from "../test/database.ts";
import { startDatabaseLine } from "../test/line.ts";
import { PASSWORD, signedIn } from "../test/people.ts";
import { loadTestSettings } from "../test/settings.ts";
import { inMs, type Report } from "./report.ts";
import { elapsedMs } from "./timing.ts";

export default async function benchSilentDatabase(report: Report): Promise<void> {
  loadTestSettings();
  const database = await startTestDatabase();
  const line = await startDatabaseLine(database.uri);
  const api = await startApiProcess(line.uri);
  try {
    const { token, user } = await signedIn("agent");
    const body = { email: user.email, password: PASSWORD };
    line.silence();
    const [signIn, list] = await Promise.all([
      elapsedMs(() => api.call("POST", "/auth/login", { body })),
      elapsedMs(() => api.call("GET", "/companies", { token })),
    ]);
    report("a sign-in fails after", inMs(signIn));
    report("a signed-in request fails after", inMs(list));
  } finally {
    await api.kill();
    line.stop();
    await database.stop();
  }
}
