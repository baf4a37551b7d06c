/** The processes of the system on this machine. */
export const DATA = ".data";
export const PORTS = {
  database: 27_117,
  redis: 6_479,
  smtp: 2_525,
  mail: 8_025,
  hmrc: 5_600,
  api: 5_001,
};
const HMRC = `http://127.0.0.1:${PORTS.hmrc}`;

export interface Service {
  name: string;
  /** It is ready once it answers here, or else once it has said `ready`. */
  port?: number;
  ready?: string;
  command: readonly string[];
}

/** Secrets of this machine's made-up data only. */
export const ENVIRONMENT = {
  TZ: "Europe/London",
  MONGODB_URI: `mongodb://127.0.0.1:${PORTS.database}/quorvex`,
  REDIS_URL: `redis://127.0.0.1:${PORTS.redis}`,
  PORT: String(PORTS.api),
  JWT_SECRET: "only-for-this-machine",
  JWT_EXPIRES_IN: "12h",
  SECRETS_ENCRYPTION_KEY: "5eed".repeat(16),
  MOBILE_HMAC_KEY: "only-for-this-machine",
  SMTP_HOST: "127.0.0.1",
  SMTP_PORT: String(PORTS.smtp),
  EMAIL_FROM: "no-reply@quorvex.example",
  HMRC_TEST_TOKEN_URL: `${HMRC}/oauth/token`,
  HMRC_TEST_API_URL: `${HMRC}/submission`,
  HMRC_TEST_POLL_URL: `${HMRC}/poll`,
  HMRC_TEST_CLIENT_ID: "stand-in",
  HMRC_TEST_CLIENT_SECRET: "stand-in",
  HMRC_TEST_SENDER_ID: "STANDIN",
  HMRC_TEST_PASSWORD: "stand-in",
  HMRC_POLL_WAIT_MS: "1000",
};

export function ourProgram(file: string): string[] {
  return ["node", "--conditions=quorvex", "--import", "tsx", file];
}

/** What our own processes lean on. */
export const STAND_INS: readonly Service[] = [
  {
    name: "database",
    port: PORTS.database,
    command: [
      ...ourProgram("local/docdb/src/main.ts"),
      "--port",
      String(PORTS.database),
      "--dir",
      `${DATA}/docdb`,
    ],
  },
  {
    name: "redis",
    port: PORTS.redis,
    command: [
      "redis-server",
      `--port ${PORTS.redis} --bind 127.0.0.1 --loglevel warning --dir ${DATA}`,
      "--appendonly yes --maxmemory-policy noeviction",
    ].flatMap((words) => words.split(" ")),
  },
  {
    name: "mail",
    port: PORTS.mail,
    command: [
      ...ourProgram("local/mailCatcher/src/main.ts"),
      "--smtp-port",
      String(PORTS.smtp),
      "--web-port",
      String(PORTS.mail),
    ],
  },
  {
    name: "hmrc",
    port: PORTS.hmrc,
    command: [
      ...ourProgram("local/hmrc/src/main.ts"),
      "--port",
      String(PORTS.hmrc),
      "--poll-interval",
      "1",
      ...(process.env["QUORVEX_TODAY"] ? ["--today", process.env["QUORVEX_TODAY"]] : []),
    ],
  },
];

export const PROCESSES: readonly Service[] = [
  { name: "api", port: PORTS.api, command: ourProgram("apps/server/src/processes/api.ts") },
  { name: "worker", ready: "hazır", command: ourProgram("apps/server/src/processes/worker.ts") },
];

/** Writes what a fresh database must hold; doing it again changes nothing. */
export const SEED: Service = {
  name: "seed",
  command: ourProgram("apps/server/src/processes/seed.ts"),
};

/** Plays a bureau's year up to now, and tells how to go on; what is there already stays. */
export const DEMONSTRATION: Service = {
  name: "demo",
  command: [
    ...ourProgram("local/demo/src/main.ts"),
    "--api",
    `http://127.0.0.1:${PORTS.api}`,
    "--mail",
    `http://127.0.0.1:${PORTS.mail}`,
  ],
};
