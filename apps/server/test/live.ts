/** The live channel for tests: an API with its socket server, and clients that record what they receive. */
import {
  type ClientToServer,
  LIVE_PATH,
  type LiveEvent,
  type LiveEvents,
  type ServerToClient,
} from "@quorvex/contracts/live";
import { io, type Socket } from "socket.io-client";
import { listen } from "../src/platform/requests/httpServer.ts";
import { closeLocks } from "../src/platform/redis/lock.ts";
import { closeQueues } from "../src/platform/redis/queues.ts";
import type { LiveChannel } from "../src/office/live/liveServer.ts";
import { syncsFinished } from "../src/office/inbox/reminders/planReminder.ts";
import { attachLiveChannel } from "../src/processes/liveChannel.ts";
import { createMainApi } from "../src/processes/mainApi.ts";
import { connectionsTo, type TestApi } from "./api.ts";
import { startTestDatabase } from "./database.ts";
import { callerAt } from "./httpCaller.ts";
import { startTestRedis, type TestRedis } from "./redis.ts";
import { loadTestSettings } from "./settings.ts";

export interface LiveApi extends TestApi {
  live: LiveChannel;
  redis: TestRedis;
}

/** Like `startTestApi`, plus the socket server and a new Redis. */
export async function startLiveApi(
  settings: Readonly<Record<string, string>> = {},
): Promise<LiveApi> {
  const redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url, ...settings });
  const database = await startTestDatabase();
  const app = await createMainApi();
  const server = await listen(app, 0, "127.0.0.1");
  const live = attachLiveChannel(server.server, app);
  const url = `http://127.0.0.1:${server.port}`;
  async function stop(): Promise<void> {
    disconnectAll();
    await live.close();
    await server.stop();
    await syncsFinished();
    await closeQueues();
    closeLocks();
    await Promise.all([database.stop(), redis.stop()]);
  }
  const connections = connectionsTo(server);
  return { url, database, call: callerAt(url), connections, live, redis, stop };
}

export interface LiveClient {
  socket: Socket<ServerToClient, ClientToServer>;
  /** The payloads of this event so far. Use it with `expect.poll`. */
  events<Event extends LiveEvent>(event: Event): LiveEvents[Event][];
  /** Makes a round trip, after which every event that this API process sent earlier has arrived. */
  flush(): Promise<void>;
}

export interface ConnectOptions {
  rev?: unknown;
  headers?: Record<string, string>;
}

const open = new Set<LiveClient["socket"]>();

/** Rejects with the connect error, whose message is the refusal's code. The client never reconnects. */
export async function connect(
  url: string,
  token: unknown,
  { rev, headers }: ConnectOptions = {},
): Promise<LiveClient> {
  const socket: LiveClient["socket"] = io(url, {
    path: LIVE_PATH,
    transports: ["websocket"],
    auth: { token, rev },
    extraHeaders: { origin: "file://", ...headers },
    reconnection: false,
    forceNew: true,
  });
  open.add(socket);
  const received: [event: string, payload: unknown][] = [];
  socket.onAny((event: string, payload: unknown) => received.push([event, payload]));
  await new Promise<void>((resolve, reject) => {
    socket.once("connect", resolve).once("connect_error", reject);
  });
  return {
    socket,
    events: <Event extends LiveEvent>(event: Event) =>
      received.filter(([name]) => name === event).map(([, data]) => data as LiveEvents[Event]),
    flush: () =>
      new Promise((resolve) => {
        socket.emit("notification:ack", { id: "" }, () => resolve());
      }),
  };
}

export function disconnectAll(): void {
  for (const socket of open) socket.disconnect();
  open.clear();
}
