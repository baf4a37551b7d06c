/**
 * The mobile API beside the main API, both in the test's own process. It has all database rights here, so that
 * the test can write its fixtures; `mobileProcesses.ts` starts it under the restricted user.
 */
import { createApp } from "../src/phone/api/app.ts";
import { loadMobileConfig } from "../src/phone/api/config.ts";
import { logger } from "../src/phone/api/frame/requestLog.ts";
import { attach } from "../src/phone/api/live/liveChannel.ts";
import { getOrCreateDevice, startSession } from "../src/phone/api/accounts/devices.ts";
import { closeKeyStore } from "../src/phone/push/keyStore.ts";
import { listen } from "../src/platform/requests/httpServer.ts";
import { hashPassword } from "../src/platform/passwordHash.ts";
import { closeQueues } from "../src/platform/redis/queues.ts";
import type { MobileAccount } from "../src/records/phone/mobileAccounts.ts";
import { startTestApi } from "./api.ts";
import { startTestMail } from "./mail.ts";
import { startTestStore } from "./objectStore.ts";
import { PASSWORD } from "./people.ts";
import { makePhoneAccount, LONG_QUEUE_TIMEOUT } from "./phone.ts";
import { startTestRedis } from "./redis.ts";
import { testEnvironment } from "./settings.ts";
import { TestPhone } from "./testPhone.ts";

/**
 * Spread first into the settings below, so a test can replace each of them through `changes`.
 */
export const MOBILE_TEST_VALUES = {
  MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
  MOBILE_MONGODB_URI: "mongodb://unused",
  MOBILE_RATE_DISABLE: "1",
};

/**
 * Derived from the function, so a member added to its result appears here too.
 */
export type TestMobileApi = Awaited<ReturnType<typeof startTestMobileApi>>;

export async function startTestMobileApi(changes: Readonly<Record<string, string>> = {}) {
  // These three come first because their addresses go into the settings of both APIs. None needs
  // another, so they start together.
  const [redis, mail, store] = await Promise.all([
    startTestRedis(),
    startTestMail(),
    startTestStore(),
  ]);
  const own = {
    ...MOBILE_TEST_VALUES,
    ...LONG_QUEUE_TIMEOUT,
    REDIS_URL: redis.url,
    ...mail.settings,
    ...store.settings,
    ...changes,
  };
  // The main API must be up before the mobile settings are built, as they contain its address.
  // Both get the same `own` values, and so share one Redis, mail catcher and store.
  const main = await startTestApi(own);
  const env = testEnvironment({ MAIN_API_INTERNAL_URL: main.url, ...own });
  logger.level = "silent";
  const app = createApp(loadMobileConfig(env));
  // Port 0 lets the system pick a free port, so `url` can be built only after this.
  const server = await listen(app, 0, "127.0.0.1");
  const closeSockets = attach(server.server, app);
  const url = `http://127.0.0.1:${server.port}`;
  const phoneOf = ({ email = "" }: Pick<MobileAccount, "email">) =>
    new TestPhone({ urls: [url], mail }, { email, password: PASSWORD });

  return {
    url,
    env,
    main,
    mail,
    redis,
    /** A new installation of the app, not signed in. */
    phoneOf,
    /** A new account, signed in on a trusted device. */
    async signedIn(fields: Partial<MobileAccount> = {}) {
      // `fields` comes last and can override the defaults, for example to get an account whose
      // email isn't verified. The hash matches the password that `phoneOf` gives the phone.
      const account = await makePhoneAccount({
        passwordHash: await hashPassword(PASSWORD),
        emailVerifiedAt: new Date(),
        lastLoginAt: new Date(),
        ...fields,
      });
      const phone = phoneOf(account);
      // The device is registered under the phone's own `installId`, so the phone has to exist
      // first. The session is then started directly, without a login request.
      const device = await getOrCreateDevice(account._id, { installId: phone.installId });
      phone.tokens = await startSession(account, device);
      return { account, device, phone };
    },
    // Takes things down in the reverse order of their use: sockets and server first, then the key
    // store, the queues and the main API. Redis, mail and store go last, because the parts before
    // them may still use them while closing.
    async stop() {
      closeSockets();
      await server.stop();
      closeKeyStore();
      await closeQueues();
      await main.stop();
      await Promise.all([redis.stop(), mail.stop(), store.stop()]);
    },
  };
}
