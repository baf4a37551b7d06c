/** The processes of the system on this machine. */
import { LOGIN, PHONE_LOGINS } from "@quorvex/demo";
import { pushSettings } from "@quorvex/push-stand-in";

export const DATA = ".data";
export const PORTS = {
  database: 27_117,
  redis: 6_479,
  smtp: 2_525,
  mail: 8_025,
  hmrc: 5_600,
  objects: 9_100,
  push: 5_700,
  apns: 5_701,
  api: 5_001,
  adminApi: 5_002,
  mobileApi: 5_005,
  adminPanel: 5_174,
  desktop: 5_173,
  site: 3_000,
  phone: 8_081,
};
const HMRC = `http://127.0.0.1:${PORTS.hmrc}`;

export interface Service {
  name: string;
  /** The service is ready once this port accepts connections. */
  port?: number;
  /** For a service without a port: it is ready once its log contains this text. */
  ready?: string;
  /** For a service that people open in a browser: its row in the table that `./dev start` prints. */
  opens?: { what: string; signIn?: string };
  command: readonly string[];
  /** Variables that replace those of `ENVIRONMENT` for this service. */
  env?: Readonly<Record<string, string>>;
}

/** The secrets here only ever protect made-up local data. */
export const ENVIRONMENT = {
  TZ: "Europe/London",
  MONGODB_URI: `mongodb://127.0.0.1:${PORTS.database}/quorvex`,
  REDIS_URL: `redis://127.0.0.1:${PORTS.redis}`,
  PORT: String(PORTS.api),
  JWT_SECRET: "only-for-this-machine",
  JWT_EXPIRES_IN: "12h",
  SECRETS_ENCRYPTION_KEY: "5eed".repeat(16),
  MOBILE_HMAC_KEY: "only-for-this-machine",
  PUBLIC_VIEWER_SECRET: "only-for-the-local-site",
  MOBILE_INTERNAL_SECRET: "only-for-the-local-mobile-api",
  ADMIN_INTERNAL_SECRET: "only-for-the-local-admin-api",
  TRANSFER_DIRECTOR_APPROVAL: "on",
  ADMIN_ALERT_EMAIL: "admins@quorvex.example",
  EMAIL_PROVIDER: "smtp",
  SMTP_HOST: "127.0.0.1",
  SMTP_PORT: String(PORTS.smtp),
  EMAIL_FROM: "no-reply@quorvex.example",
  R2_ENDPOINT: `http://127.0.0.1:${PORTS.objects}`,
  R2_ACCESS_KEY_ID: "stand-in",
  R2_SECRET_ACCESS_KEY: "stand-in",
  HMRC_TEST_TOKEN_URL: `${HMRC}/oauth/token`,
  HMRC_TEST_API_URL: `${HMRC}/submission`,
  HMRC_TEST_POLL_URL: `${HMRC}/poll`,
  HMRC_TEST_CLIENT_ID: "stand-in",
  HMRC_TEST_CLIENT_SECRET: "stand-in",
  HMRC_TEST_SENDER_ID: "STANDIN",
  HMRC_TEST_PASSWORD: "stand-in",
  HMRC_POLL_WAIT_MS: "1000",
  REALTIME_DEV_ORIGINS: "1",
};

const MOBILE_DB_PASSWORD = "only-for-this-machine";

/** The phone's processes get the restricted database user, and not the main API's connection. */
const MOBILE_ENVIRONMENT = {
  MONGODB_URI: "",
  MOBILE_MONGODB_URI: `mongodb://quorvex_mobile:${MOBILE_DB_PASSWORD}@127.0.0.1:${PORTS.database}/quorvex?authSource=quorvex`,
  MOBILE_PORT: String(PORTS.mobileApi),
  MOBILE_JWT_SECRET: "only-for-the-local-phones",
  MAIN_API_INTERNAL_URL: `http://127.0.0.1:${PORTS.api}`,
  ...pushSettings({ dir: `${DATA}/push`, port: PORTS.push, apnsPort: PORTS.apns }),
};

const ADMIN_ENVIRONMENT = {
  PORT: String(PORTS.adminApi),
  JWT_ACCESS_SECRET: "only-for-the-local-admin-panel",
  JWT_REFRESH_SECRET: "only-for-the-local-admin-cookie",
  ADMIN_FRONTEND_ORIGIN: `http://127.0.0.1:${PORTS.adminPanel}`,
  MAIN_API_INTERNAL_URL: `http://127.0.0.1:${PORTS.api}`,
  SEED_ADMIN_EMAIL: "admin@quorvex.example",
  SEED_ADMIN_PASSWORD: "only-for-this-machine",
};

export function ourProgram(file: string): string[] {
  return ["node", "--conditions=quorvex", file];
}

/** Local replacements for the outside services. They start first. */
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
    opens: { what: "Mail that was sent" },
    command: [
      ...ourProgram("local/mailCatcher/src/main.ts"),
      "--smtp-port",
      String(PORTS.smtp),
      "--web-port",
      String(PORTS.mail),
    ],
  },
  {
    name: "objects",
    port: PORTS.objects,
    command: [
      ...ourProgram("local/objectStore/src/main.ts"),
      "--port",
      String(PORTS.objects),
      "--dir",
      `${DATA}/objects`,
    ],
  },
  {
    name: "push",
    port: PORTS.push,
    opens: { what: "Pushes that were sent" },
    command: [
      ...ourProgram("local/push/src/main.ts"),
      ...`--port ${PORTS.push} --apns-port ${PORTS.apns} --dir ${DATA}/push`.split(" "),
    ],
  },
  {
    name: "hmrc",
    port: PORTS.hmrc,
    opens: { what: "What HMRC received" },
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
  {
    name: "desktop",
    port: PORTS.desktop,
    opens: { what: "Desktop client", signIn: `${LOGIN.email} / ${LOGIN.password}` },
    command: [
      ..."node node_modules/vite/bin/vite.js apps/desktop --mode browser".split(" "),
      ...`--host 127.0.0.1 --port ${PORTS.desktop} --strictPort`.split(" "),
    ],
    env: { QUORVEX_API_URL: `http://127.0.0.1:${PORTS.api}` },
  },
  {
    name: "api",
    port: PORTS.api,
    opens: { what: "Main API" },
    command: ourProgram("apps/server/src/processes/api.ts"),
  },
  { name: "worker", ready: "hazır", command: ourProgram("apps/server/src/processes/worker.ts") },
  {
    name: "site",
    port: PORTS.site,
    opens: { what: "Document site" },
    command: ourProgram("scripts/dev/site.ts"),
    env: {
      HOSTNAME: "127.0.0.1",
      PORT: String(PORTS.site),
      QUORVEX_API_URL: `http://127.0.0.1:${PORTS.api}`,
    },
  },
  {
    name: "mobileApi",
    port: PORTS.mobileApi,
    opens: { what: "Mobile API" },
    command: ourProgram("apps/server/src/processes/mobileApi.ts"),
    // All phones have one address here, and a developer signs in as the same person again and again.
    env: { ...MOBILE_ENVIRONMENT, NODE_ENV: "test", MOBILE_RATE_DISABLE: "1" },
  },
  {
    name: "mobileWorker",
    ready: "hazır",
    command: ourProgram("apps/server/src/processes/mobileWorker.ts"),
    env: MOBILE_ENVIRONMENT,
  },
  {
    name: "phone",
    port: PORTS.phone,
    opens: {
      what: "Phone app",
      signIn: `${PHONE_LOGINS.employee.email} / ${PHONE_LOGINS.employee.password}`,
    },
    command: [
      ...ourProgram("apps/phone/scripts/serve.ts"),
      ...`--port ${PORTS.phone} --mobile-api http://127.0.0.1:${PORTS.mobileApi}`.split(" "),
    ],
  },
  {
    name: "adminApi",
    port: PORTS.adminApi,
    command: ourProgram("apps/server/src/processes/adminApi.ts"),
    env: ADMIN_ENVIRONMENT,
  },
  {
    name: "adminPanel",
    port: PORTS.adminPanel,
    opens: {
      what: "Admin panel",
      signIn: `${ADMIN_ENVIRONMENT.SEED_ADMIN_EMAIL} / ${ADMIN_ENVIRONMENT.SEED_ADMIN_PASSWORD}`,
    },
    command: `node node_modules/vite/bin/vite.js apps/admin-panel --port ${PORTS.adminPanel}`.split(
      " ",
    ),
    env: { QUORVEX_ADMIN_API_URL: `http://127.0.0.1:${PORTS.adminApi}/api/v1` },
  },
];

/** Writes what a fresh database needs. Idempotent. */
export const SEED: Service = {
  name: "seed",
  command: ourProgram("apps/server/src/processes/seed.ts"),
};

/** Creates the first super admin and the tax-year documents. Idempotent. */
export const ADMIN_SEED: Service = {
  name: "adminSeed",
  command: ourProgram("apps/server/src/processes/adminSeed.ts"),
  env: ADMIN_ENVIRONMENT,
};

/** Creates the restricted database user of the phone's processes. Idempotent. */
export const MOBILE_USER: Service = {
  name: "mobileUser",
  command: [
    ...ourProgram("apps/server/src/processes/operation.ts"),
    "p47-mongo-mobile-user",
    "--apply",
  ],
  env: { MOBILE_DB_PASSWORD },
};

/** The demonstration's news, poll and announcements, which no route of the main API writes. */
export const PLATFORM_CONTENT: Service = {
  name: "content",
  command: ourProgram("scripts/dev/platformContent.ts"),
};

/** No route can make a phone link older. Idempotent. */
export const BACKDATE_OWNER: Service = {
  name: "owner",
  command: ourProgram("scripts/dev/backdateOwner.ts"),
};

/** Creates the demonstration bureau through the API. Idempotent: existing data is kept. */
export const DEMONSTRATION: Service = {
  name: "demo",
  command: [
    ...ourProgram("local/demo/src/main.ts"),
    "--api",
    `http://127.0.0.1:${PORTS.api}`,
    "--mobile-api",
    `http://127.0.0.1:${PORTS.mobileApi}`,
    "--phone",
    `http://127.0.0.1:${PORTS.phone}`,
    "--mail",
    `http://127.0.0.1:${PORTS.mail}`,
    "--hmrc",
    `http://127.0.0.1:${PORTS.hmrc}`,
  ],
};
