/*
 * Measures how the admin API's GET routes read the database as accounts are added. The set-up
 * calls the routes with an owner's token while the number of accounts grows and keeps what was
 * read in `reads`. The three tests send nothing themselves: they judge that one record, so a route
 * that can't be called fails the set-up rather than a test.
 */
import { beforeAll, expect, test } from "vitest";
import { shownQuery } from "../../../test/documentsRead.ts";
import { adminTarget, startAdmin } from "../../../test/sweep/adminTarget.ts";
import { isLong, isWasteful } from "../../../test/sweep/documentsRead.ts";
import {
  type GrownReads,
  grownBeyond,
  readsAsCompaniesGrow,
} from "../../../test/sweep/perCompany.ts";
import { type SweptRoute, urlOf } from "../../../test/sweep/requests.ts";
import { plausibleRequest } from "../../../test/sweep/sweep.ts";

/** Routes that go through more than they return, each with the reason. */
const READS_WHOLE_SETS: Readonly<Record<string, string>> = {
  "/mobile-access/pending-owners":
    "looks for the directors of each company that waits for a decision",
};

/** Routes that read whole texts, each with the reason. */
const READS_TEXTS: Readonly<Record<string, string>> = {
  "/transfers": "a transfer's reasons and notes have at most 500 characters",
};

let reads: GrownReads;
beforeAll(async () => {
  const api = await startAdmin();
  const { token, ids } = api.owner;
  const read = async (route: SweptRoute) => {
    const url = urlOf(route, plausibleRequest(adminTarget, route, ids));
    const { status, body } = await api.call("GET", url, { token });
    // A refused request would read little and pass the tests below unnoticed.
    expect(status, `${url}: ${JSON.stringify(body)}`).toBe(200);
  };
  const routes = adminTarget.routes.filter(({ method }) => method === "GET");
  // Keyed by path, not by name, so the two tables of exceptions above name paths as well.
  const work = Object.fromEntries(routes.map((route) => [route.path, () => read(route)]));
  reads = await readsAsCompaniesGrow(work, (times) => api.addAccounts(times));
  // Vitest runs the function returned here once the file's tests are over.
  return () => api.stop();
});

test("with more accounts, a list reads no more for each of them, and a single record no more at all", () => {
  // A path with a parameter, such as "/things/:id", stands for a single record: its factor of 1
  // allows no growth.
  expect(grownBeyond(reads, (path) => (path.includes(":") ? 1 : reads.growth))).toEqual([]);
});

test("no list reads the long texts of its records", () => {
  const faults = Object.entries(reads.many).flatMap(([path, queries]) =>
    path in READS_TEXTS ? [] : queries.filter(isLong).map((one) => `${path}: ${shownQuery(one)}`),
  );
  expect(faults).toEqual([]);
});

test("no query reads many more documents than it returns", () => {
  const faults = Object.entries(reads.many).flatMap(([path, queries]) =>
    path in READS_WHOLE_SETS
      ? []
      : queries.filter(isWasteful).map((one) => `${path}: ${shownQuery(one)}`),
  );
  expect(faults).toEqual([]);
});
