/** The admin validator on a large FPS: its time against the pay run's own FPS check, and its effect on other requests. */
import { setTimeout as delay } from "node:timers/promises";
import { validateFps } from "../src/hmrc/govtalk/gate.ts";
import {
  ADMIN_PASSWORD,
  ADMIN_TEST_VALUES,
  runAdminSeed,
  startAdminProcess,
} from "../test/adminProcess.ts";
import { startTestDatabase } from "../test/database.ts";
import { type Caller, callerAt } from "../test/httpCaller.ts";
import { largeFpsMessage } from "../test/rtiMessages.ts";
import { loadTestSettings } from "../test/settings.ts";
import { compared, median, type Report } from "./report.ts";
import { elapsedMs } from "./timing.ts";

const ROUNDS = 5;

/** The median time of `/health` until `work` has ended. */
async function healthDuring(call: Caller, work: Promise<unknown>): Promise<number> {
  const ended = work.then(() => true);
  const times: number[] = [];
  do times.push(await elapsedMs(() => call("GET", "/health")));
  while (!(await Promise.race([ended, delay(10, false)])));
  return median(times);
}

async function measure(call: Caller, report: Report): Promise<void> {
  const login = { email: ADMIN_TEST_VALUES.SEED_ADMIN_EMAIL, password: ADMIN_PASSWORD };
  const token = (await call("POST", "/auth/login", { body: login })).body.data.accessToken;
  const xml = largeFpsMessage(1_000);
  const body = JSON.stringify({ xml, taxYear: "26-27" });
  async function validate(): Promise<void> {
    const answer = await call("POST", "/fps-validator", { token, body });
    if (!answer.body.data?.valid) throw new Error(`the FPS did not pass: ${answer.status}`);
  }

  const gate: number[] = [];
  const validator: number[] = [];
  // Alternating, so that a change in the machine's load affects both alike.
  for (let round = 0; round < ROUNDS; round += 1) {
    gate.push(await elapsedMs(() => validateFps(xml)));
    validator.push(await elapsedMs(validate));
  }
  report(
    "an FPS of 1,000: in the gate, and in the validator",
    ...compared(median(gate), median(validator), 1.5),
  );

  const idle = await healthDuring(call, delay(2_000));
  const busy = await healthDuring(call, Promise.all([validate(), validate(), validate()]));
  report("/health when idle, and during three validations", ...compared(idle, busy, 3));
}

export default async function benchmark(report: Report): Promise<void> {
  loadTestSettings();
  const database = await startTestDatabase();
  const settings = { MONGODB_URI: database.uri, RATE_LIMIT_MAX: "1000000" };
  const [server] = await Promise.all([startAdminProcess(settings), runAdminSeed(settings)]);
  try {
    await measure(callerAt(server.url), report);
  } finally {
    await server.stop();
    await database.stop();
  }
}
