/** A record in the right state for each route of the admin API that changes one, and the values that it needs. */
import { TaxYearConfigs } from "../../src/records/admin/taxYearConfigs.ts";
import { Announcements } from "../../src/records/office/announcements.ts";
import { DashboardNews } from "../../src/records/office/dashboardNews.ts";
import { DashboardPolls } from "../../src/records/office/dashboardPolls.ts";
import { CompanyTransfers } from "../../src/records/transfers/companyTransfers.ts";
import { makeSignedInAdmin } from "../adminApi.ts";
import { ambiguousClaim, disputedTransfer, waitingOwner } from "../casework.ts";
import type { Caller } from "../httpCaller.ts";
import { schemaRelease } from "../schemaRelease.ts";
import {
  dataOf,
  DECLARED,
  inDays,
  makeDirector,
  makeParties,
  moveCompany,
  request,
} from "../transfers.ts";
import type { Ids } from "./requests.ts";
import type { Sample } from "./sweep.ts";

/**
 * The cases need only `call` from the main setup, so anything with a caller for the main API will
 * do.
 */
type Api = { call: Caller };

/** The director and the new agent have agreed, and the current agent has stayed silent. */
async function silentTransfer(main: Api): Promise<string> {
  const parties = await makeParties(main);
  const director = await makeDirector(main, parties);
  // The director starts the transfer and names the new agent by code. The id in this answer is the
  // only link to the transfer, and both the acceptance and the update below need it.
  const started = await director.act("start", { agentCode: parties.y.agentCode });
  const id: string = dataOf(started).transfer.id;
  dataOf(await parties.y.post(`/${id}/accept`, DECLARED));
  // The queue flag and its reason are written straight into the record, so the case needs no
  // waiting time and no background job to notice the silence.
  const silent = { adminQueue: true, adminReason: "from_agent_silent" } as const;
  await CompanyTransfers.updateOne({ _id: id }, silent);
  return id;
}

/** The new agent has claimed the company, and the current one hasn't answered. */
async function claimedTransfer(main: Api): Promise<string> {
  const { y, claim } = await makeParties(main);
  return dataOf(await y.post("/claim", claim)).id;
}

/**
 * A revert by an administrator that began a day ago and is still marked as being applied. The
 * company has to be moved first, since only the two revert fields are set here. The
 * `transfers.retry` sample works on this transfer.
 */
async function stoppedRevert(main: Api): Promise<string> {
  const id = await moveCompany(await makeParties(main));
  await CompanyTransfers.updateOne(
    { _id: id },
    { revertApplyingAt: inDays(-1), revertBy: "admin" },
  );
  return id;
}

/**
 * Copies the stored 26-27 configuration as a draft, which `taxYears.publish` can then publish. The
 * tax years must be seeded before this runs, or `orFail` rejects.
 */
async function draftTaxYear(): Promise<string> {
  // `lean` gives a plain object, so the spread copies just the stored fields. `_id` is left out
  // because a second document with the same one would be refused.
  const { _id, ...active } = await TaxYearConfigs.findOne({ taxYear: "26-27" }).orFail().lean();
  return (await TaxYearConfigs.create({ ...active, status: "draft" })).id;
}

/** `main` is the main API, which moves the companies. */
export async function makeCases(main: Api): Promise<Ids> {
  // This one claim fills three entries below: its own id, the agent `y`, and the company that
  // `transfers.assignMatch` assigns to it.
  const claim = await ambiguousClaim(main);
  const owner = await waitingOwner("waiting@example.com");
  // Its id serves as both `admins.id` and `support.adminId`. The token that the sweep sends comes
  // from a separate call in `startAdmin`.
  const admin = await makeSignedInAdmin("admin");
  const target = { kind: "all" } as const;
  const announcement = await Announcements.create({ title: "Maintenance", level: "info", target });
  const news = await DashboardNews.create({ title: "New rates", category: "HMRC" });
  const options = ["yes", "no"].map((key) => ({ key, label: key }));
  const poll = await DashboardPolls.create({ question: "Ready?", options });
  // Plain names such as `silentTransfer` are looked up by the samples below, so a key renamed here
  // must be renamed there too. The awaits inside the literal run one after another, in the order
  // written. The transfer routes need different states, and that is why there are several
  // transfers rather than one that is passed along.
  return {
    "mobileAccess.linkId": owner.linkId,
    "mobileAccess.accountId": owner.accountId,
    "admins.id": admin.id,
    "support.adminId": admin.id,
    "announcements.id": announcement.id,
    "news.id": news.id,
    "polls.id": poll.id,
    draftTaxYear: await draftTaxYear(),
    "transfers.id": await request(await makeParties(main)),
    "transfers.agentId": claim.y.id,
    claimedCompany: claim.company.id,
    ambiguousClaim: claim.id,
    silentTransfer: await silentTransfer(main),
    disputedTransfer: (await disputedTransfer(main)).id,
    claimedTransfer: await claimedTransfer(main),
    stoppedRevert: await stoppedRevert(main),
    completedTransfer: await moveCompany(await makeParties(main)),
  };
}

/**
 * Ignores the ids, so it suits routes whose body is fixed. Each call hands out the same `body`
 * object, so a caller that changed it would change later requests too.
 */
const withBody =
  (body: Record<string, unknown>): Sample =>
  () => ({ body });
/** What an administrator does to the transfer that `makeCases` names so. */
const withTransfer =
  (key: string, body: Record<string, unknown> = {}): Sample =>
  (ids) => ({ params: { id: ids[key] }, body: { reason: "Checked", ...body } });

/** The tax year has to follow its newer version. */
function newerRelease() {
  // Starts from the release for 26-27 and raises its version, so that the upload differs from it
  // in nothing but that path.
  const { xsd, xslt } = schemaRelease("FullPaymentSubmission", "26-27");
  const [newer, shipped] = ["/26-27/2", "/26-27/1"];
  // With a string as pattern, `replace` changes the first match only: the first "/26-27/1" becomes
  // "/26-27/2". Both texts are changed so that schema and stylesheet name the same version. A text
  // without that path would come back unchanged.
  return { xsd: xsd.replace(shipped, newer), xslt: xslt.replace(shipped, newer) };
}

/**
 * Keys are route names in the form "feature.route". The table is built on import, before
 * `makeCases` has run, so samples that need an id are functions that look it up when they are
 * called. `transfers.extend`, for example, sends the id under "transfers.id" with the body {
 * reason: "Checked", days: 3 }. `transfers.assignMatch` needs a function of its own because its
 * body holds an id as well.
 */
export const ADMIN_SAMPLES: Readonly<Record<string, Sample>> = {
  "admins.create": withBody({ role: "viewer" }),
  "admins.update": withBody({ name: "New name" }),
  "companies.setStatus": withBody({ status: "inactive" }),
  "fpsValidator.validate": withBody({ taxYear: "26-27" }),
  "fpsValidator.upsertSchema": withBody(newerRelease()),
  "epsValidator.validate": withBody({ taxYear: "26-27" }),
  "mobileAccess.findAccount": (ids) => ({ query: { email: ids["mobileAccess.email"] } }),
  "news.create": withBody({ body: "From April." }),
  "news.update": withBody({ title: "Newer rates" }),
  "polls.create": withBody({ options: [{ label: "Yes" }, { label: "No" }] }),
  "support.setStatus": withBody({ status: "pending" }),
  "taxYears.create": withBody({ taxYear: "27-28" }),
  "taxYears.update": withBody({ note: "Checked" }),
  "taxYears.publish": (ids) => ({ params: { id: ids["draftTaxYear"] } }),
  "taxYears.clone": withBody({ sourceYear: "26-27", newYear: "27-28" }),
  "transfers.ban": withBody({ reason: "Too many claims", days: 30 }),
  "transfers.cancel": withTransfer("transfers.id"),
  "transfers.extend": withTransfer("transfers.id", { days: 3 }),
  "transfers.assignMatch": (ids) =>
    withTransfer("ambiguousClaim", { companyId: ids["claimedCompany"] })(ids),
  "transfers.decide": withTransfer("silentTransfer", { decision: "approve" }),
  "transfers.resolveDispute": withTransfer("disputedTransfer", { outcome: "continue" }),
  "transfers.retry": withTransfer("stoppedRevert"),
  "transfers.forceComplete": withTransfer("claimedTransfer", { evidenceNote: "Letter" }),
  "transfers.revert": withTransfer("completedTransfer"),
};
