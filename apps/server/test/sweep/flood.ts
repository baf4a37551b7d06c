/** Sends a server process the worst bodies that its routes take, while another office works. */
import { once } from "node:events";
import { Agent, request } from "node:http";
import { createRequire } from "node:module";
import { basename } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { gzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { chunksOf } from "../../src/platform/chunks.ts";
import { peakMemoryOf } from "../apiProcess.ts";
import { callerAt } from "../httpCaller.ts";
import { type ServerProcess, spawnServer, untilReady } from "../serverProcess.ts";
import { ALL_ROUTES } from "../settings.ts";
import type { WorstBody } from "./worstBodies.ts";

const AT_ONCE = 100;
const READS_AT_ONCE = 60;
/** After so many answers and so much time, the rest of them would show nothing new. */
const READS_ANSWERED = 10;
const READS_MS = 5_000;
/** Of each small body that a route reads, so that a hundred of ten routes arrive together. */
const COPIES = 10;
const SMALL_BYTES = 1024 * 1024;
/** Bodies that no route reads differ only in their path, and needn't come alone. */
const IGNORED_AT_ONCE = 10;
/** A process that runs from source takes more memory than a built one, and on a busy machine collects garbage later. */
const FROM_SOURCE = 1.25;
/** Only ends a test that hangs: a busy machine needs much longer than an idle one. */
const TIMEOUT_MS = 15 * 60_000;
const PORT = /listening on port (\d+)|listening on :(\d+)|servis [\d.]+:(\d+) dinliyor/u;

interface App {
  name: string;
  script: string;
  node_args: string[];
  env: Record<string, string>;
  /** Such as "500M". */
  max_memory_restart: string;
}

const { apps } = createRequire(import.meta.url)("../../ecosystem.config.cjs") as {
  apps: App[];
};

export interface Flood {
  /** The process's name in `ecosystem.config.cjs`, which has its memory limit. */
  app: string;
  settings: Readonly<Record<string, string>>;
  bodies: readonly WorstBody[];
  /** Their requests must succeed: a refused one may cost nothing. */
  accepted?: readonly WorstBody[];
  /** They have a body too, by which nobody may get past the limit of reads. */
  longReads: readonly WorstBody[];
  /** No route may read any of these. */
  longTexts: readonly (() => WorstBody)[];
  /** These end the session, or remove what the others need. */
  lastBodies: readonly WorstBody[];
  token: string | undefined;
  /** Takes a body from anybody. */
  signIn: string;
  /** What the other office reads, and whose token it has. */
  small: { path: string; token: string | undefined };
  stop(): Promise<void>;
}

interface Sent {
  token?: string;
  isCompressed?: boolean;
  /** Holds the last byte back until this resolves. */
  until?: Promise<unknown>;
  address?: string;
  /** Hangs up when aborted. */
  signal?: AbortSignal;
}

/** The body is sent as it is: a copy of each would fill this process's memory. Resolves with 0 if nobody answers. */
function senderTo(url: string) {
  const agent = new Agent({ keepAlive: true });
  return async ({ method, url: path, json }: WorstBody, sent: Sent = {}) => {
    const { token, isCompressed, until, address, signal } = sent;
    const body = isCompressed ? gzipSync(json) : json;
    const headers = {
      "content-type": "application/json",
      "content-length": body.length,
      ...(isCompressed && { "content-encoding": "gzip" }),
      "x-client-rev": "9999",
      ...(address && { "x-forwarded-for": address }),
      ...(token && { authorization: `Bearer ${token}` }),
    };
    const req = request(url + path, { agent, method, headers, ...(signal && { signal }) });
    const answered = new Promise<number>((resolve) => {
      req.once("error", () => resolve(0));
      req.once("response", (res) => {
        res.resume().once("close", () => resolve(res.complete ? (res.statusCode ?? 0) : 0));
      });
    });
    req.write(body.subarray(0, -1));
    await until;
    req.end(body.subarray(-1));
    return answered;
  };
}

const portOf = (server: ServerProcess) =>
  untilReady(server, () => PORT.exec(server.printed())?.slice(1).find(Boolean));

export function floodWithWorstBodies(prepare: () => Promise<Flood>): void {
  let flood: Flood;
  let app: App;
  let server: ServerProcess;
  let url: string;
  beforeAll(async () => {
    flood = await prepare();
    const found = apps.find(({ name }) => name === flood.app);
    if (!found) throw new Error(`${flood.app} isn't in ecosystem.config.cjs`);
    app = found;
    const { MALLOC_MMAP_THRESHOLD_ = "" } = app.env;
    const settings = { ...flood.settings, ...ALL_ROUTES, MALLOC_MMAP_THRESHOLD_ };
    server = spawnServer(basename(app.script, ".js"), settings, app.node_args);
    url = `http://127.0.0.1:${await portOf(server)}`;
    while ((await readSmall()) !== 200) await delay(50);
  });
  afterAll(async () => {
    if (server?.child.kill("SIGKILL")) await once(server.child, "exit");
    await flood?.stop();
  });

  async function readSmall(): Promise<number> {
    const { path, token } = flood.small;
    return (await callerAt(url)("GET", path, { token })).status;
  }

  /** The other office goes on working until `work` is done. Each of its requests must be answered. */
  async function whileOthersWork<Result>(work: Promise<Result>): Promise<Result> {
    const state = { isDone: false };
    const done = work.finally(() => (state.isDone = true));
    const answers: number[] = [];
    while (!state.isDone) {
      answers.push(await readSmall().catch(() => 0));
      await delay(20);
    }
    const { exitCode, signalCode } = server.child;
    expect(exitCode ?? signalCode ?? "running").toBe("running");
    expect(new Set(answers)).toEqual(new Set([200]));
    return done;
  }

  test("a hundred strangers who finish their bodies together", async () => {
    const send = senderTo(url);
    const json = Buffer.from(`{"a":[${"{},".repeat(33_000)}{}]}`);
    const body = { name: "sign-in", method: "POST", url: flood.signIn, json, isIgnored: false };
    const until = delay(1_000);
    const all = Array.from({ length: AT_ONCE }, (_, index) =>
      send(body, { until, address: `203.0.113.${index}` }),
    );
    expect(new Set(await whileOthersWork(Promise.all(all)))).toEqual(new Set([413]));
  });

  test(
    "one text as long as each body may be, plain and compressed",
    async () => {
      const send = senderTo(url);
      const taken: string[] = [];
      const sendAll = async () => {
        for (const makeBody of flood.longTexts) {
          const body = makeBody();
          for (const isCompressed of [false, true]) {
            const status = await send(body, { token: flood.token, isCompressed });
            if (status !== 400) taken.push(`${body.name}: ${status}`);
          }
        }
      };
      await whileOthersWork(sendAll());
      expect(taken).toEqual([]);
    },
    TIMEOUT_MS,
  );

  test(
    "sixty copies of each long read at once, with a body",
    async () => {
      const send = senderTo(url);
      const unanswered: string[] = [];
      const sendCopies = async (read: WorstBody) => {
        const startedAt = Date.now();
        const rest = new AbortController();
        let answered = 0;
        const sendCopy = async () => {
          if ((await send(read, { token: flood.token, signal: rest.signal })) > 0) answered += 1;
          if (answered >= READS_ANSWERED && Date.now() - startedAt > READS_MS) rest.abort();
        };
        await Promise.all(Array.from({ length: READS_AT_ONCE }, sendCopy));
        if (answered < READS_ANSWERED) unanswered.push(read.name);
      };
      const sendAll = async () => {
        for (const read of flood.longReads) await sendCopies(read);
      };
      await whileOthersWork(sendAll());
      expect(unanswered).toEqual([]);
    },
    TIMEOUT_MS,
  );

  test(
    "each body alone",
    async () => {
      const send = senderTo(url);
      const statuses: Record<string, number> = {};
      const sendOne = async (body: WorstBody) => {
        statuses[body.name] = await send(body, { token: flood.token });
      };
      const ignored = flood.bodies.filter(({ isIgnored }) => isIgnored);
      const sendAll = async () => {
        for (const body of flood.accepted ?? []) await sendOne(body);
        for (const body of flood.bodies) if (!body.isIgnored) await sendOne(body);
        for (const bodies of chunksOf(ignored, IGNORED_AT_ONCE)) {
          await Promise.all(bodies.map(sendOne));
        }
      };
      await whileOthersWork(sendAll());
      const namesWith = (status: number) =>
        Object.keys(statuses).filter((name) => statuses[name] === status);
      expect(namesWith(0)).toEqual([]);
      const accepted = flood.accepted?.map(({ name }) => [name, statuses[name]]) ?? [];
      expect(accepted.filter(([, status = 0]) => Number(status) >= 300)).toEqual([]);
      // Otherwise the bodies would all be refused as a stranger's, and prove nothing.
      expect(namesWith(401).length).toBeLessThan(flood.bodies.length / 2);
    },
    TIMEOUT_MS,
  );

  test(
    "a hundred at once",
    async () => {
      const send = senderTo(url);
      const { bodies, accepted = [], lastBodies } = flood;
      const copies = [...accepted, ...bodies, ...lastBodies].flatMap((body) => {
        const isRepeated = !body.isIgnored && body.json.length <= SMALL_BYTES;
        return Array.from({ length: isRepeated ? COPIES : 1 }, () => body);
      });
      const unanswered: string[] = [];
      const sendAll = async () => {
        for (const wave of chunksOf(copies, AT_ONCE)) {
          const sent = wave.map(async (body) => {
            if ((await send(body, { token: flood.token })) === 0) unanswered.push(body.name);
          });
          await Promise.all(sent);
        }
      };
      await whileOthersWork(sendAll());
      expect(unanswered).toEqual([]);
    },
    TIMEOUT_MS,
  );

  test("after all that, its memory never passed the process manager's limit", () => {
    const limitMb = Number.parseInt(app.max_memory_restart, 10) * FROM_SOURCE;
    expect((peakMemoryOf(server.child.pid) ?? 0) / 1024 ** 2).toBeLessThan(limitMb);
  });
}
