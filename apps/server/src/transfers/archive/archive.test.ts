/*
 * Drives the archive endpoints over a test API to check what a previous agent can still read after
 * a company has moved. In the fixtures `x` gives the company up and `y` receives it, so a test
 * swaps the two to move it back or to read as the other side. Pay data is written before, between
 * and after the moves, because its place in that order decides whether the archive shows it.
 */
import type { DirectorArchive } from "@quorvex/contracts/api/mobile/transfers";
import { expect, test } from "vitest";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { withTransferApi } from "../../../test/transferApi.ts";
import {
  dataOf,
  DECLARED,
  makeDirector,
  makeParties,
  moveCompany,
  type Parties,
  request,
} from "../../../test/transfers.ts";
import { Logs } from "../../records/core/logs.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import { Companies } from "../../records/workforce/companies.ts";

const api = withTransferApi();

const read = ({ x, company }: Parties, path = "") =>
  x.call("GET", `/company-archive/${company.id}${path}`);

/**
 * The archive selects by `createdAt`, not by pay date, so what counts is whether this is called
 * before or after a move. The pay date only affects sorting and the tax year filter.
 */
async function payNewcomer({ company }: Parties, lastName: string, payDate: string) {
  const employee = await makeEmployee(company, { lastName });
  await makePayRun(company, { payDate, payrolls: [{ employee, payslipHtml: "<p>Payslip</p>" }] });
  return employee;
}

test("the archive shows the company as it left, and nothing that the new agent has changed", async () => {
  const parties = await makeParties(api);
  const edited = await payNewcomer(parties, "Early", "2026-03-31");
  await payNewcomer(parties, "Kept", "2026-09-30");
  await makeEps(parties.company, { submissionStatus: "accepted" });
  await moveCompany(parties);
  await Companies.updateOne({ _id: parties.company._id }, { companyName: "Renamed Ltd" });
  // The save moves the employee's `updatedAt` past the end of the window, which must hide the
  // details but keep the entry.
  await edited.set({ firstName: "Private" }).save();
  await payNewcomer(parties, "Later", "2026-10-23");

  expect(dataOf(await read(parties))).toMatchObject({
    company: { name: "Moving Ltd" },
    toOffice: "New Office",
  });
  // "Later" was made after the move, so it is missing. "Early" keeps nothing but its id and the
  // mark.
  expect(dataOf(await read(parties, "/employees")).items).toEqual([
    { id: edited.id, changedAfterMove: true },
    expect.objectContaining({ name: "Joan Kept" }),
  ]);
  const { items } = dataOf(await read(parties, "/payrolls"));
  // The run for "Early" is itself unchanged, so it stays in the list, and only its payee is
  // masked.
  expect(items).toMatchObject([
    { employee: { lastName: "Kept" } },
    { employee: { changedAfterMove: true } },
  ]);
  expect(JSON.stringify(items)).not.toMatch(/payslipHtml|Private/u);
  // 2026-03-31 falls in the tax year 25-26, and 2026-09-30 in the next one.
  expect(dataOf(await read(parties, "/payrolls?taxYear=25-26")).total).toBe(1);
  expect(dataOf(await read(parties, "/submissions"))).toMatchObject({
    batches: [{ payDate: "2026-09-30" }, {}],
    eps: [{}],
  });
  // Five reads have been made by now, but one log entry is expected, and it has the name from
  // before the change.
  const reads = await Logs.find({
    agentId: parties.x._id,
    action: "company.archive.opened",
  }).lean();
  expect(reads).toMatchObject([{ entity: { name: "Moving Ltd" } }]);

  expect((await read({ ...parties, x: parties.y })).body.code).toBe("ARCHIVE_NOT_FOUND");
  expect((await parties.x.call("DELETE", `/company-archive/${parties.company.id}`)).status).toBe(
    405,
  );
  await CompanyArchiveAccess.updateOne({ agentId: parties.x._id }, { until: "2026-10-25" });
  expect((await read(parties)).status).toBe(404);
});

test("an agent that held the company twice sees both periods, and nothing between them", async () => {
  const parties = await makeParties(api);
  await payNewcomer(parties, "First", "2026-07-31");
  await moveCompany(parties);
  await payNewcomer(parties, "Between", "2026-08-31");
  await moveCompany({ ...parties, x: parties.y, y: parties.x });
  // While `x` holds the company again its archive is closed, but the first window must come back
  // after the third move.
  expect((await read(parties)).status).toBe(404);
  await payNewcomer(parties, "Second", "2026-09-30");
  await moveCompany(parties);

  // Two windows of the same company make one entry.
  expect(dataOf(await parties.x.call("GET", "/company-archive")).items).toHaveLength(1);
  expect(dataOf(await read(parties, "/payrolls")).items).toMatchObject([
    { employee: { lastName: "Second" } },
    { employee: { lastName: "First" } },
  ]);
});

test("the Owner sees each former agent once, and ends all that it may read", async () => {
  const parties = await makeParties(api);
  const back = { ...parties, x: parties.y, y: parties.x };
  const owner = await makeDirector(api, parties);
  const listed = async () =>
    (dataOf(await owner.act("list")).archives as DirectorArchive[]).map(({ office }) => office);
  const approved = async (sides: Parties) => {
    const id = await request(sides);
    dataOf(await sides.y.post(`/${id}/accept`, DECLARED));
    expect(dataOf(await owner.act("approve", { id })).transfer.status).toBe("completed");
  };
  await approved(parties);
  expect(await listed()).toEqual(["Old Office"]);
  await approved(back);
  expect(await listed()).toEqual(["New Office"]);
  // `x` now has two windows, yet its office is listed once.
  await approved(parties);
  expect(await listed()).toEqual(["Old Office"]);

  const [{ id }] = dataOf(await owner.act("list")).archives;
  dataOf(await owner.act("revokeArchive", { id }));
  expect(await listed()).toEqual([]);
  // One revocation has ended both periods, so nothing is left for a second one to find.
  expect((await read(parties)).status).toBe(404);
  expect((await owner.act("revokeArchive", { id })).status).toBe(404);
});
