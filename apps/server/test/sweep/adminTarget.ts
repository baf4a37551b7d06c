/** The admin API as a target of the sweep: a super admin, who works on the accounts of `mainTarget`. */
import { fileURLToPath } from "node:url";
import { ADMIN_API } from "@quorvex/contracts/api/adminApi";
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { createAdminApi } from "../../src/admin/app.ts";
import * as redis from "../../src/admin/pipeline/redis.ts";
import { seedTaxYearConfigs } from "../../src/admin/seed/seedTaxYears.ts";
import { PRESENCE_KEYS } from "../../src/office/live/presence/presenceStore.ts";
import { listen } from "../../src/platform/requests/httpServer.ts";
import { Users } from "../../src/records/accounts/users.ts";
import { TaxYearConfigs } from "../../src/records/admin/taxYearConfigs.ts";
import { Companies } from "../../src/records/workforce/companies.ts";
import { makeSignedInAdmin } from "../adminApi.ts";
import { ADMIN_PASSWORD, ADMIN_TEST_VALUES } from "../adminProcess.ts";
import { callerAt } from "../httpCaller.ts";
import { makeCompany } from "../people.ts";
import { makeLink, makePhoneAccount } from "../phone.ts";
import { loadTestSettings } from "../settings.ts";
import { answeredTicket } from "../supportTickets.ts";
import { TRANSFER_SETTINGS } from "../transfers.ts";
import { ADMIN_SAMPLES, makeCases } from "./adminCases.ts";
import { allDocumentIds } from "./databaseWatch.ts";
import { copyRecords, lengthenTexts } from "./growth.ts";
import { type MainSetup, startMain } from "./mainTarget.ts";
import { type Ids, sweptRoutes } from "./requests.ts";
import type { SweepSetup, SweepTarget } from "./sweep.ts";

/**
 * The source text of the route table, found relative to this module. The sweep needs it beside the
 * imported `ADMIN_API`, because the field names of a route exist only as types.
 */
const TABLE_FILE = new URL("../../../../packages/contracts/src/api/adminApi.ts", import.meta.url);

/** What only administrators look at, for the account that owns this company. */
async function makeAccountRecords(clientId: string | undefined): Promise<Ids> {
  // Without an id, or with one that no company has, `orFail` rejects and the start fails here.
  const { _id: companyId, agentId } = await Companies.findById(clientId).orFail();
  // A second company of the same agent, made with `owner: true`. It becomes `companies.id`, while
  // the phone link below belongs to the company that was passed in.
  const ownCompany = await makeCompany({ agentId, owner: true });
  // More than one page of them, once there are copies.
  await Promise.all(Array.from({ length: 5 }, () => answeredTicket(agentId, [])));
  const { _id: accountId, email = "" } = await makePhoneAccount();
  const link = await makeLink({ companyId, accountId, status: "pending_admin" });
  return {
    "companies.id": ownCompany.id,
    "live.id": String(agentId),
    "mobileAccess.email": email,
    "mobileAccess.linkId": String(link._id),
    "mobileAccess.accountId": String(accountId),
  };
}

/** Everybody who has an account was active just now. */
async function showEverybodyOnline(): Promise<void> {
  const people = await Users.find().select("_id").lean();
  // `zadd` takes a flat list with each score before its member, so two users give [now, "a", now,
  // "b"].
  const scores = people.flatMap(({ _id }) => [Date.now(), String(_id)]);
  // Does nothing if there is no Redis client.
  await (await redis.ready())?.zadd(PRESENCE_KEYS.role("agent"), ...scores);
}

export interface AdminSetup extends SweepSetup {
  main: MainSetup;
  /** What the admin API was started with. */
  settings: Readonly<Record<string, string>>;
  /** Adds copies of an account with all its records, which hold long texts. */
  addAccounts(times: number): Promise<void>;
}

/**
 * Starts the main API first, because the admin API needs its address and works on its records. The
 * ids it returns don't include those of `makeCases`, which only `adminTarget` adds.
 */
export async function startAdmin(): Promise<AdminSetup> {
  const main = await startMain();
  // Later entries win: where both have a key, the admin test values replace those of the main API.
  const settings = {
    ...main.settings,
    ...ADMIN_TEST_VALUES,
    ...TRANSFER_SETTINGS,
    MAIN_API_INTERNAL_URL: main.url,
  };
  loadTestSettings(settings);
  // Port 0 lets the system pick a free one, so the caller below has to read `server.port`.
  const server = await listen(createAdminApi(), 0, "127.0.0.1");
  await seedTaxYearConfigs();
  const admin = await makeSignedInAdmin();

  // Taken after the seeding and the sign-in, so that neither counts as added. If the database held
  // a and b before `makeAccountRecords` and holds a, b and c after it, only c is copied later.
  const earlier = await allDocumentIds();
  const records = await makeAccountRecords(main.owner.ids["companyId"]);
  const added = [...(await allDocumentIds())].filter((id) => !earlier.has(id));
  const ofAccount = main.strangers["another account"]?.protected.documentIds ?? [];
  // The records of the main owner's account together with what was just added for it;
  // `addAccounts` copies them as one group.
  const copied = new Set([...ofAccount, ...added]);
  const taxYear = await TaxYearConfigs.findOne({ taxYear: "26-27" }).orFail();
  const ids: Ids = {
    ...records,
    "auth.email": admin.email,
    "auth.password": ADMIN_PASSWORD,
    "auth.currentPassword": ADMIN_PASSWORD,
    "support.id": main.owner.ids["/support/tickets/:id"] ?? "",
    "transfers.id": main.owner.ids["/company-transfers/:id"] ?? "",
    "taxYears.id": taxYear.id,
  };
  return {
    main,
    settings,
    call: callerAt(`http://127.0.0.1:${server.port}${ADMIN_API_PREFIX}`),
    owner: { token: admin.token, ids },
    strangers: {},
    async addAccounts(times) {
      // The order matters: texts are lengthened first so that the copies are long too, and
      // presence comes last so that it includes the copied users.
      await lengthenTexts(copied);
      // No id is shared, so the copies don't stay attached to the original agent or company.
      await copyRecords(copied, { times, shared: [] });
      await showEverybodyOnline();
    },
    async stop() {
      // The admin server stops before the Redis connection and the main API that it uses.
      await server.stop();
      await redis.close();
      await main.stop();
    },
  };
}

export const adminTarget: SweepTarget = {
  routes: sweptRoutes(ADMIN_API, { file: fileURLToPath(TABLE_FILE), name: "ADMIN_API" }),
  samples: ADMIN_SAMPLES,
  ignoresForeignIds: [],
  async start() {
    const setup = await startAdmin();
    const { token, ids } = setup.owner;
    // The cases are spread last and replace entries of the same name, such as `transfers.id` and
    // `mobileAccess.linkId`.
    return { ...setup, owner: { token, ids: { ...ids, ...(await makeCases(setup.main)) } } };
  },
};
