/** The admin API beside the main API of `mainTarget`, on one database, with a super admin who calls it. */
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { createAdminApi } from "../../src/admin/app.ts";
import { signAccessToken } from "../../src/admin/auth/jwt.ts";
import * as redis from "../../src/admin/pipeline/redis.ts";
import { seedTaxYearConfigs } from "../../src/admin/seed/seedTaxYears.ts";
import { PRESENCE_KEYS } from "../../src/office/live/presence/presenceStore.ts";
import { listen } from "../../src/platform/httpServer.ts";
import { Users } from "../../src/records/accounts/users.ts";
import { TaxYearConfigs } from "../../src/records/admin/taxYearConfigs.ts";
import { Companies } from "../../src/records/workforce/companies.ts";
import { ADMIN_TEST_VALUES } from "../adminProcess.ts";
import { type Answer, callerAt } from "../httpCaller.ts";
import { makeCompany } from "../people.ts";
import { makeLink, makePhoneAccount } from "../phone.ts";
import { loadTestSettings } from "../settings.ts";
import { answeredTicket } from "../supportTickets.ts";
import { makeAdmin } from "../transfers.ts";
import { allDocumentIds } from "./databaseWatch.ts";
import { copyRecords, lengthenTexts } from "./growth.ts";
import { startMain } from "./mainTarget.ts";
import { UNKNOWN_ID } from "./requests.ts";

/** What only administrators look at, for the account that owns this company. */
async function makeAccountRecords(clientId: string | undefined) {
  const { _id: companyId, agentId } = await Companies.findById(clientId).orFail();
  const ownCompany = await makeCompany({ agentId, owner: true });
  // More than one page of them, once there are copies.
  await Promise.all(Array.from({ length: 5 }, () => answeredTicket(agentId, [])));
  const { _id: accountId, email = "" } = await makePhoneAccount();
  const link = await makeLink({ companyId, accountId, status: "pending_admin" });
  return {
    email,
    ids: {
      "/companies/:id": ownCompany.id,
      "/live/tenants/:id": String(agentId),
      "/mobile-access/pending-owners/:linkId": String(link._id),
    },
  };
}

/** Everybody who has an account was active just now. */
async function showEverybodyOnline(): Promise<void> {
  const people = await Users.find().select("_id").lean();
  const scores = people.flatMap(({ _id }) => [Date.now(), String(_id)]);
  await (await redis.ready())?.zadd(PRESENCE_KEYS.role("agent"), ...scores);
}

export async function startAdmin() {
  const main = await startMain();
  loadTestSettings({ ...main.settings, ...ADMIN_TEST_VALUES, MAIN_API_INTERNAL_URL: main.url });
  const server = await listen(createAdminApi(), 0, "127.0.0.1");
  await seedTaxYearConfigs();
  const token = await signAccessToken({ sub: (await makeAdmin(main)).id });
  const taxYear = await TaxYearConfigs.findOne().orFail();

  const earlier = await allDocumentIds();
  const own = await makeAccountRecords(main.owner.ids["companyId"]);
  const added = [...(await allDocumentIds())].filter((id) => !earlier.has(id));
  const ofAccount = main.strangers["another account"]?.protected.documentIds ?? [];
  const copied = new Set([...ofAccount, ...added]);
  await lengthenTexts(copied);
  const ids: Readonly<Record<string, string | undefined>> = {
    ...own.ids,
    "/support/tickets/:id": main.owner.ids["/support/tickets/:id"],
    "/transfers/:id": main.owner.ids["/company-transfers/:id"],
    "/tax-years/:id": taxYear.id,
  };
  const call = callerAt(`http://127.0.0.1:${server.port}${ADMIN_API_PREFIX}`);
  return {
    /** Reads a declared path of the admin API, with the ids of the account that is copied. */
    get(path: string): Promise<Answer> {
      const filled = path.replace(/^[^:]*:\w+/u, (start) =>
        start.replace(/:\w+/u, ids[start] ?? UNKNOWN_ID),
      );
      const query = path === "/mobile-access/accounts" ? `?email=${own.email}` : "";
      return call("GET", filled + query, { token });
    },
    /** Adds copies of an account with all its records, which hold long texts. */
    async addAccounts(times: number): Promise<void> {
      await copyRecords(copied, { times, shared: [] });
      await showEverybodyOnline();
    },
    async stop(): Promise<void> {
      await server.stop();
      await redis.close();
      await main.stop();
    },
  };
}
