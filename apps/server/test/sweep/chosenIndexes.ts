/**
 * No query may read far more documents than its best index leads to, whichever index the database takes. Nor may a
 * write or a worker read far more payslips than it gets: then no index fits. The company has years of pay runs, some with
 * more people than the database looks at before it chooses, and more runs than that.
 */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { finishWork } from "../../src/processes/finishWork.ts";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";
import { Employees } from "../../src/records/workforce/employees.ts";
import { TEST_VALUES } from "../settings.ts";
import { queriesDuring, type QueryRead, shownQuery } from "../documentsRead.ts";
import { type DatabaseWatch, watchDatabase } from "./databaseWatch.ts";
import { readsMoreThan } from "./documentsRead.ts";
import { copyRecords } from "./growth.ts";
import { type Ids, urlOf } from "./requests.ts";
import {
  expectHandled,
  filteredRequests,
  type SweepSetup,
  type SweepTarget,
  titled,
} from "./sweep.ts";

/** The database looks at 101 documents before it chooses an index. */
const MANY = 120;
const YEARS = 5;
const { startYear: THIS_YEAR } = taxYearOf(TEST_VALUES.QUORVEX_TODAY);
const FEW = 25;
const MOST_PER_NEEDED = 2;
const LONG_PAGE = "1000";
const BACKGROUND_LIMIT_MS = 60_000;

/** Pays all runs to many people, this year's and those of earlier years, and one person in many small runs. */
async function growRuns({ owner }: SweepSetup): Promise<void> {
  const { companyId } = await Employees.findById(owner.ids["employeeId"]).orFail();
  const company = new Types.ObjectId(idText(companyId));
  const shared = [company.toHexString()];
  const accepted = await PayrollBatches.find({ company, submissionStatus: "accepted" });
  const run = accepted.find(({ taxYearStart }) => taxYearStart === THIS_YEAR);
  const first = await Payrolls.findOne({ multiPayrollId: run?.batchId });
  const small = new Set([idText(run?._id), idText(first?._id)]);

  const payrolls = await Payrolls.find({ company });
  const paid = payrolls.flatMap(({ _id, employee }) => [idText(_id), idText(employee)]);
  await copyRecords(new Set(paid), { times: MANY, shared });
  const keys = accepted.map(({ batchId }) => batchId);
  const ofYear = [...accepted, ...(await Payrolls.find({ multiPayrollId: { $in: keys } }))];
  const large = new Set(ofYear.map(({ _id }) => idText(_id)));
  for (let yearsBack = 0; yearsBack < YEARS; yearsBack += 1) {
    await copyRecords(small, { times: MANY, shared, yearsBack });
    await copyRecords(large, { times: 1, shared, yearsBack });
  }
  // Otherwise the worker would publish thousands of payslips.
  const own = payrolls.flatMap(({ multiPayrollId }) => multiPayrollId ?? []);
  const copies = { company, multiPayrollId: { $nin: own } };
  await Payrolls.updateMany(copies, { publishedAt: new Date() });
}

/** Only the local database knows what the best index would have read. */
const hasSlowIndex = ({ docsExamined, fewestDocsExamined = docsExamined }: QueryRead) =>
  docsExamined > FEW + MOST_PER_NEEDED * fewestDocsExamined;

/** A pipeline adds up what it reads. */
const readsPayslipsInVain = (query: QueryRead) =>
  query.ns.endsWith(".payrolls") &&
  "filter" in query.command &&
  readsMoreThan(MOST_PER_NEEDED, query);

/** `work` is what a worker does with the owner's records. */
export function sweepChosenIndexes(
  target: SweepTarget,
  work: Readonly<Record<string, (ids: Ids) => Promise<unknown>>> = {},
): void {
  let setup: SweepSetup;
  let watch: DatabaseWatch;
  beforeAll(async () => {
    setup = await target.start();
    await growRuns(setup);
    watch = await watchDatabase();
  }, 300_000);
  afterAll(async () => {
    watch?.stop();
    await setup?.stop();
  });

  async function slowQueriesOf(
    run: () => Promise<unknown>,
    { isList = false } = {},
  ): Promise<string[]> {
    const queries = await queriesDuring(async () => {
      await run();
      await finishWork(Promise.resolve(), BACKGROUND_LIMIT_MS);
    }).finally(() => watch.undo());
    // A list's filters can look for anything.
    const isFault = (query: QueryRead) =>
      hasSlowIndex(query) || (!isList && readsPayslipsInVain(query));
    return queries.filter(isFault).map(shownQuery);
  }

  test.each(titled(target.routes))("%s", async (_title, route) => {
    const { token } = setup.owner;
    const slow: string[] = [];
    const ids = { ...setup.owner.ids, limit: LONG_PAGE };
    for (const request of filteredRequests(target, route, ids)) {
      const body = route.method === "GET" ? undefined : JSON.stringify(request.body);
      const send = async () => {
        const url = urlOf(route, request);
        const answer = await setup.call(route.method, url, { token, body });
        expect(answer.status).toBeLessThan(500);
        expectHandled(target, route, { ...answer, sent: `${url} ${body ?? ""}` });
      };
      slow.push(...(await slowQueriesOf(send, { isList: route.method === "GET" })));
    }
    expect(slow).toEqual([]);
  });

  test.each(Object.entries(work))("%s", async (_title, run) => {
    expect(await slowQueriesOf(() => run(setup.owner.ids))).toEqual([]);
  });
}
