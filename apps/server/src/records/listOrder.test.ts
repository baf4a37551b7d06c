/*
 * Guards the indexes behind the long lists of payrolls, pay runs and audit rows. Each case has
 * MongoDB explain a search by owner, newest first, and checks the winning plan. The database and
 * settings are set up once and shared by the cases.
 */
import mongoose, { type Model } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { Logs } from "./core/logs.ts";
import { PayrollBatches } from "./payRuns/payrollBatches.ts";
import { Payrolls } from "./payRuns/payrolls.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

/** Without an index, a page of ten would have to sort years of large records. */
test.each<[string, Model<never>, string]>([
  ["payrolls", Payrolls as never, "company"],
  ["pay runs", PayrollBatches as never, "company"],
  ["audit rows of a company", Logs as never, "companyId"],
  ["audit rows of an account", Logs as never, "agentId"],
  ["audit rows of a team member", Logs as never, "teamId"],
])("an index has the %s newest first", async (_name, model, owner) => {
  // The owner is a random id that matches no rows, which is enough: the plan's shape is what
  // counts.
  const find = {
    find: model.collection.name,
    filter: { [owner]: new mongoose.Types.ObjectId() },
    sort: { createdAt: -1, _id: -1 },
  };
  const plan = await mongoose.connection.db?.command({ explain: find });
  expect(plan?.["queryPlanner"].winningPlan).toMatchObject({ inputStage: { stage: "IXSCAN" } });
  // FETCH directly above IXSCAN means that the index supplied the order. Otherwise a SORT stage
  // would be in the plan.
  expect(plan?.["queryPlanner"].winningPlan.stage).toBe("FETCH");
});
