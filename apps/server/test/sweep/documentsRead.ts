/**
 * No request may read documents that other accounts added, nor many more of its own than it returns, nor the long
 * texts of a whole list: these would fill the memory of a process that every office shares. A large account and a
 * small one share the database, so a query without a fitting index shows at once.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";
import { Employees } from "../../src/records/workforce/employees.ts";
import { Companies } from "../../src/records/workforce/companies.ts";
import { queriesDuring, type QueryRead, shownQuery } from "../documentsRead.ts";
import { copyRecords, lengthenTexts } from "./growth.ts";
import { type SweptRoute, urlOf } from "./requests.ts";
import { plausibleRequest, type SweepSetup, type SweepTarget, type Visitor } from "./sweep.ts";

/** The large account gets so many copies of its records, and as many again in one company. */
const COPIES = 30;
/** More than the small account has of anything, and fewer than the large one has of everything. */
const FEW = 25;
const MOST_PER_RETURNED = 5;
/** The large account's lists hold at least 1.2 MB of long texts, and a single record far less. */
const MOST_BYTES = 600_000;

export interface DocumentsReadRules {
  /** The stranger whose account stays small. The owner's account grows. */
  small: string;
  /** Routes that have to look at other accounts' documents, each with the reason. */
  looksEverywhere?: Readonly<Record<string, string>>;
  /** Routes that go through a set of the account's own documents, each with the reason. */
  readsWholeSets: Readonly<Record<string, string>>;
  /** Routes that read many long texts, each with the reason. */
  readsTexts?: Readonly<Record<string, string>>;
  /** Routes other than GET that look something up among all accounts. */
  lookUps: readonly string[];
}

/** With these, a company has more payrolls in a year than the database looks at before it chooses an index. */
const PAYMENTS_A_YEAR = 3;
const YEARS = 8;

/** Pays a company's people several times, in this and in earlier years. */
async function growHistory(companyId: string, shared: string[]): Promise<void> {
  const company = new Types.ObjectId(companyId);
  const [payrolls = [], runs = []] = await Promise.all(
    [Payrolls, PayrollBatches].map((model) => model.collection.distinct("_id", { company })),
  );
  const paid = new Set([...payrolls, ...runs].map(String));
  for (let yearsBack = 0; yearsBack < YEARS; yearsBack += 1) {
    await copyRecords(paid, { times: PAYMENTS_A_YEAR, shared, yearsBack });
  }
}

/** Grows the owner's account: more companies, and more people, runs and years in one of them. */
async function grow({ owner, strangers }: SweepSetup, small: string): Promise<void> {
  const { employeeId = "" } = owner.ids;
  const { companyId } = await Employees.findById(employeeId).orFail();
  const { agentId } = await Companies.findById(companyId).orFail();
  const documentIds = strangers[small]?.protected.documentIds ?? new Set();
  const account = [String(agentId)];
  const company = [...account, idText(companyId)];
  await lengthenTexts(documentIds);
  for (const shared of [account, company]) {
    await copyRecords(documentIds, { times: COPIES, shared });
  }
  await growHistory(idText(companyId), company);
}

export const isLong = ({ responseLength = 0 }: QueryRead) => responseLength > MOST_BYTES;
const readsMany = ({ docsExamined }: QueryRead) => docsExamined > FEW;

/** A count of matches reads more than it returns, and of a long answer only the first part is known here. */
export function readsMoreThan(
  mostPerReturned: number,
  { command, docsExamined, nreturned, cursorExhausted }: QueryRead,
): boolean {
  const pipeline = JSON.stringify(command["pipeline"] ?? "");
  const isCount = /"\$count"|"\$group":\{"_id":[^{}]+,"\w+":\{"\$sum":1\}\}/u.test(pipeline);
  if (nreturned === undefined || cursorExhausted !== true || isCount) return false;
  return docsExamined > FEW + mostPerReturned * nreturned;
}

export const isWasteful = (query: QueryRead) => readsMoreThan(MOST_PER_RETURNED, query);

export function sweepDocumentsRead(
  target: SweepTarget,
  { small, looksEverywhere = {}, readsWholeSets, readsTexts = {}, lookUps }: DocumentsReadRules,
): void {
  let setup: SweepSetup;
  let count = 0;
  beforeAll(async () => {
    setup = await target.start();
    await grow(setup, small);
  });
  afterAll(() => setup?.stop());

  async function ask(route: SweptRoute, visitor?: Visitor, as = {}): Promise<QueryRead[]> {
    const { token, ids = {} } = visitor ?? {};
    count += 1;
    const headers = { "x-forwarded-for": `10.0.${(count >> 8) & 255}.${count & 255}`, ...as };
    const request = plausibleRequest(target, route, ids);
    const body = route.method === "GET" ? undefined : JSON.stringify(request.body);
    return queriesDuring(async () => {
      const { status } = await setup.call(route.method, urlOf(route, request), {
        token,
        headers,
        body,
      });
      expect(status).toBeLessThan(500);
    });
  }

  const isLookUp = ({ name }: SweptRoute) => lookUps.some((one) => name.startsWith(one));
  const reads = target.routes.filter(({ method }) => method === "GET");
  test.each(reads.map((route) => [route.name, route] as const))("%s", async (name, route) => {
    const ofSmall = looksEverywhere[name] ? [] : await ask(route, setup.strangers[small]);
    const ofOthers = ofSmall.filter(readsMany).map(shownQuery);
    expect(ofOthers, "reads other accounts' documents").toEqual([]);

    // Another program than our desktop gets whole records.
    const asProgram = { "x-client-rev": "" };
    const ofLarge = [
      ...(await ask(route, setup.owner)),
      ...(await ask(route, setup.owner, asProgram)),
    ];
    const wasteful = readsWholeSets[name] ? [] : ofLarge.filter(isWasteful);
    expect(wasteful.map(shownQuery), "reads too much").toEqual([]);
    const withTexts = readsTexts[name] ? [] : ofLarge.filter(isLong);
    expect(withTexts.map(shownQuery), "reads the long texts of a list").toEqual([]);
  });

  // Last, because they may change what the others read.
  const others = target.routes.filter((route) => route.method !== "GET" && isLookUp(route));
  test.each(others.map((route) => [route.name, route] as const))("%s", async (_name, route) => {
    const queries = (await ask(route, setup.strangers[small])).filter(readsMany);
    expect(queries.map(shownQuery), "reads other accounts' documents").toEqual([]);
  });

  test("the exceptions name routes that exist", () => {
    const names = target.routes.map((route) => route.name);
    const listed = Object.keys({ ...looksEverywhere, ...readsWholeSets, ...readsTexts });
    expect(listed.filter((name) => !names.includes(name))).toEqual([]);
  });
}
