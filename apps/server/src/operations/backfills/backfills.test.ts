/*
 * Checks the backfill commands by what they print and what they leave in the database. Most tests
 * seed collections, run a command through the `scripts` fixture and compare the counts in its
 * output with the stored documents. Tests of concurrent change pass a `beforeWrite` hook, which
 * edits a document after the script has read it, and then expect that edit to survive. The linking
 * rules and option parsing of the audit-row backfill are also called directly, without a database.
 * Stored rows are compared in `_id` order, which follows the order in which the test created the
 * ids.
 */
import { createHmac } from "node:crypto";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Types } from "mongoose";
import { describe, expect, onTestFinished } from "vitest";
import { applyOnce, test } from "../../../test/scriptFixture.ts";
import { resultOf } from "../../../test/scripts.ts";
import { TEST_VALUES } from "../../../test/settings.ts";
import { batchRefOf, decide, readOptions } from "./batchLogCompany.ts";

const newId = () => new Types.ObjectId();

describe("the company on pay-run audit rows", () => {
  // Made once for the whole block, so the direct checks and the database test use the same three
  // ids.
  const [agentId, runId, companyId] = [newId(), newId(), newId()];
  const log = { agentId, entity: { id: runId } };
  // Facts that `decide` would accept. Each case below replaces whole top-level parts of it, so a
  // case that changes `log` must restate whatever the earlier checks need.
  const sound = { log, batch: { company: companyId }, company: { agentId } };

  // The cases follow the order of the checks in `decide`. The first also removes the batch, which
  // shows that an existing company is noticed before a missing run. LOG_NO_AGENT keeps `entity`,
  // or it would stop at NO_BATCH_REF.
  test.for([
    ["ALREADY_SET", { log: { companyId }, batch: null }],
    ["NO_BATCH_REF", { log: { agentId, meta: { batchId: " " } } }],
    ["BATCH_GONE", { batch: null }],
    ["BATCH_NO_COMPANY", { batch: {} }],
    ["COMPANY_GONE", { company: null }],
    ["LOG_NO_AGENT", { log: { entity: log.entity } }],
    ["AGENT_MISMATCH", { company: { agentId: newId() } }],
  ] as const)("is refused with %s", ([reason, change]) => {
    expect(decide({ ...sound, ...change })).toEqual({ reason });
  });

  test("the run's record id is preferred to its key", () => {
    // The spaces show that the key is trimmed before it is used for a lookup.
    const meta = { batchId: " RUN-1 " };
    expect(batchRefOf({ ...log, meta })).toEqual({ kind: "oid", value: String(runId) });
    expect(batchRefOf({ meta })).toEqual({ kind: "batchId", value: "RUN-1" });
  });

  // Zero is a valid limit, but a batch size is raised to 1. `-5` is taken as a value because it
  // starts with one hyphen, then raised to 0. `--limit=5` is not the exact word `--limit`, and the
  // last `--batch` has nothing after it, so both fall back to 10 and 500.
  test.for([
    ["--limit 0 --batch 0", { limit: 0, batch: 1 }],
    ["--limit -5", { limit: 0 }],
    ["--limit abc", { limit: 10 }],
    ["--limit=5 --batch", { limit: 10, batch: 500 }],
  ] as const)("reads the options %s", ([args, options]) => {
    expect(readOptions(args.split(" "))).toMatchObject(options);
  });

  test("a killed run is finished by the next, and the undo list keeps every row", async ({
    scripts,
  }) => {
    const folder = mkdtempSync(join(tmpdir(), "quorvex-undo-"));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const logs = scripts.db.collection("logs");
    await scripts.db.collection("companies").insertOne({ _id: companyId, agentId });
    await scripts.db
      .collection("payrollbatches")
      .insertOne({ _id: runId, batchId: "RUN-1", company: companyId });
    // The first row leads to the run by record id and the second by key. The third names the same
    // run but has an agent of its own, so it must be refused.
    const { insertedIds } = await logs.insertMany([
      { action: "payroll.batch.created", companyId: null, ...log },
      { action: "payroll.batch.completed", agentId, meta: { batchId: "RUN-1" } },
      { action: "payroll.batch.created", ...log, agentId: newId() },
    ]);
    // With a batch size of 1, each of the two links is a separate bulk write, so a stop between
    // them leaves one row linked and one open.
    const command = `backfill-batch-log-company --batch 1 --out ${folder}/undo`;

    await scripts.run(`${command} --apply`, {
      nth: 2,
      beforeWrite: (script) =>
        new Promise((resolve) => {
          // The exit listener is attached before the signal is sent, and the hook stays pending
          // until the process has gone. SIGKILL can't be handled, so the script gets no chance to
          // finish or tidy up.
          script.once("exit", resolve).kill("SIGKILL");
        }),
    });
    expect((await applyOnce(scripts, command)).stdout).toContain("AGENT_MISMATCH: 1");

    const rows = await logs.find().sort({ _id: 1 }).toArray();
    // The refused row never had the field, so it reads as undefined rather than null.
    expect(rows.map((row) => row["companyId"])).toEqual([companyId, companyId, undefined]);
    const undoList = readFileSync(`${folder}/undo`, "utf8");
    // The killed run listed both rows before it wrote either, and the next run appends to the same
    // file, so both ids must be there.
    for (const index of [0, 1]) expect(undoList).toContain(String(insertedIds[index]));
  });
});

describe("payroll periods", () => {
  // The UK tax year starts on 6 April, so 28 June 2026 lies in the month from 6 June to 5 July,
  // which is month 3 of 26-27.
  const june = { paymentDate: new Date("2026-06-28"), payFreq: "Monthly" };

  test("only what is missing is written", async ({ scripts }) => {
    const { db } = scripts;
    // In order: a payroll that lacks both the period and the contractual date, one that has its
    // own contractual date, one whose payment date doesn't exist in the calendar, and one that
    // already has a period. The first two are updated, the third is skipped and the fourth counts
    // as neither.
    await db
      .collection("payrolls")
      .insertMany([
        { multiPayrollId: "A", payment: { ...june } },
        { payment: { ...june, contractualPayDate: "2026-06-30" } },
        { payment: { ...june, paymentDate: "2026-02-30" } },
        { payment: { ...june, period: { number: 9 } } },
      ]);
    // Batch A gets its tax year through the payroll that names it. No payroll names B, so B stays
    // without one.
    await db
      .collection("payrollbatches")
      .insertMany([{ batchId: "A", submissionStatus: "ready" }, { batchId: "B" }]);
    // "often" is no known frequency and must be left as it is.
    await db
      .collection("employees")
      .insertMany([{ payrollType: "Monthly" }, { payrollType: "often" }]);

    const { stdout } = await applyOnce(scripts, "backfill-payroll-period");

    expect(stdout).toContain("Payrolls: 2 updated, 1 skipped | Batches: 1 | Employees: 1");
    expect(stdout).toContain("after --apply: A (ready)");
    const payrolls = await db.collection("payrolls").find().sort({ _id: 1 }).toArray();
    const period = expect.objectContaining({
      taxYear: "26-27",
      freq: "M1",
      number: 3,
      source: "backfill",
    });
    // The missing contractual date is filled from the payment date, while the existing 30 June is
    // kept.
    expect(payrolls.map((payroll) => payroll["payment"])).toEqual([
      { ...june, period, contractualPayDate: "2026-06-28" },
      { ...june, period, contractualPayDate: "2026-06-30" },
      { ...june, paymentDate: "2026-02-30" },
      { ...june, period: { number: 9 } },
    ]);
    // `distinct` leaves out documents without the field, so batch B adds nothing to the list.
    expect(await db.collection("payrollbatches").distinct("taxYearStart")).toEqual([2026]);
    expect(new Set(await db.collection("employees").distinct("payrollType"))).toEqual(
      new Set(["M1", "often"]),
    );
  });

  test("a period written between the read and the write is kept", async ({ scripts }) => {
    const payrolls = scripts.db.collection("payrolls");
    await payrolls.insertOne({ payment: june });
    const { stdout } = await scripts.run("backfill-payroll-period --apply", {
      // The script has already read this payroll as lacking a period. Its write has to check
      // again, or the computed month 3 would replace the 9.
      beforeWrite: () => payrolls.updateOne({}, { $set: { "payment.period": { number: 9 } } }),
    });
    expect(stdout).toContain("Payrolls: 0 updated");
    expect((await payrolls.findOne())?.["payment"]).toEqual({ ...june, period: { number: 9 } });
  });
});

describe("payroll IDs", () => {
  const companyId = newId();
  const person = (lastName: string, fields: object) => ({
    _id: newId(),
    companyId,
    firstName: "A",
    lastName,
    ...fields,
  });
  const accepted = (batchId: string, sentOn: string, employeeData: object[]) => ({
    batchId,
    submissionStatus: "accepted",
    hmrc: { submittedAt: new Date(sentOn) },
    fpsJSON: { employeeData },
  });
  const paid = (multiPayrollId: string, employee: Types.ObjectId, paymentDate: string) => ({
    multiPayrollId,
    employee,
    payment: { paymentDate },
  });

  test("the ledger gets each ID once, and shared or claimed IDs are reported", async ({
    scripts,
  }) => {
    const { db } = scripts;
    await db.collection("companies").insertOne({ _id: companyId });
    // D01 and d-1 count as one ID despite the case, zero and hyphen, so Ash and Birch conflict.
    // Cedar's old and new IDs are the same in that sense and give one row. Elm's placeholder is
    // cleared, but the old E5 is still recorded. Fir's 7 is held by another employee in the
    // ledger.
    await db
      .collection("employees")
      .insertMany([
        person("Ash", { payrollId: "D01" }),
        person("Birch", { payrollId: "d-1" }),
        person("Cedar", { payrollId: "C-2", previousPayrollId: { oldId: "C2" } }),
        person("Elm", { payrollId: " Unknown", previousPayrollId: { oldId: "E5" } }),
        person("Fir", { payrollId: "7" }),
      ]);
    const ledger = db.collection("payrollidledger");
    await ledger.insertOne({ company: companyId, key: "7", claim: "7", employee: newId() });

    const { stdout } = await applyOnce(scripts, "backfill-payroll-ids");

    // The two people may be named in either order.
    expect(stdout).toMatch(/conflict: .*A (?:Ash, A Birch|Birch, A Ash)/u);
    expect(stdout).toMatch(/already claimed: .*A Fir/u);
    expect(stdout).toContain("Ledger rows: 4\n");
    expect(stdout).toContain("Placeholder IDs cleared: 1\n");
    // The seeded row has no source, so it isn't among these. Capitals sort before small letters,
    // which puts d-1 last.
    const rows = await ledger.find({ source: "backfill" }).sort({ id: 1 }).toArray();
    expect(rows.map(({ id, state, claim }) => [id, state, claim !== undefined])).toEqual([
      ["C-2", "active", true],
      ["D01", "conflict", false],
      ["E5", "retired", true],
      ["d-1", "conflict", false],
    ]);
    expect(await db.collection("employees").findOne({ lastName: "Elm" })).not.toHaveProperty(
      "payrollId",
    );
  });

  test("the IDs that HMRC holds come from the accepted FPSs", async ({ scripts }) => {
    const { db } = scripts;
    const byNumber = person("Ash", { nicNumber: "ab 123456 c" });
    // Without a usable NI number this person can only be matched by surname and birth date, and
    // the sent surname has no accents.
    const byName = person("Öztürk", {
      nicNumber: "UNKNOWN",
      dateOfBirth: new Date("1990-01-02"),
      payrollId: "unknown",
    });
    const ambiguous = person("Twin", { nicNumber: "AB000001C" });
    const existing = {
      payrollId: "N1",
      previousPayrollId: { oldId: "OLD1" },
      starterType: { source: "existing" },
    };
    const acknowledged = { id: "X", source: "previous-software", firstMonthAck: true };
    const employees = db.collection("employees");
    await employees.insertMany([
      byNumber,
      byName,
      ambiguous,
      person("Moved", existing),
      person("Held", { ...existing, payrollIdHmrc: acknowledged }),
    ]);
    // Two entries share the NI number AB000001C but have different IDs, so neither can be chosen
    // for Twin. LAST-YEAR was submitted later than NEW, yet its payment of 28 March belongs to the
    // earlier tax year, so A2 must win over A1.
    await db.collection("payrollbatches").insertMany([
      accepted("NEW", "2026-05-01", [
        { nino: "AB000001C", payId: "T1" },
        { nino: "AB000001C", payId: "T2" },
        { surname: "Ozturk", birthDate: "1990-01-02", payId: "unknown" },
        { nino: "AB123456C", payId: "A2", payIdChgd: { oldPayrollId: "A1" } },
      ]),
      accepted("LAST-YEAR", "2026-06-01", [{ nino: "AB123456C", payId: "A1" }]),
    ]);
    await db
      .collection("payrolls")
      .insertMany([
        ...[byNumber, byName, ambiguous].map(({ _id }) => paid("NEW", _id, "2026-04-28")),
        paid("LAST-YEAR", byNumber._id, "2026-03-28"),
      ]);

    const { stdout } = await applyOnce(scripts, "backfill-payroll-ids");

    expect(stdout.match(/unmatched: NEW: payroll/gu)).toHaveLength(1);
    // Two payrolls of the first person and one of the second; the ambiguous one gets none.
    expect(stdout).toContain("Payrolls given their sent ID: 3\n");
    // The output must not contain a full NI number, even for unmatched people.
    expect(stdout).not.toMatch(/AB\d{6}C/u);
    const stored = await employees.find().sort({ _id: 1 }).toArray();
    // The ID "unknown" stays on the second employee because it was really sent and accepted; in
    // the test above, an unsent placeholder was cleared. An acknowledged ID is kept although an
    // old ID is present.
    expect(stored).toMatchObject([
      { payrollIdHmrc: { id: "A2", source: "fps", taxYearStart: 2026 } },
      { payrollIdHmrc: { id: "unknown" }, payrollId: "unknown" },
      expect.not.objectContaining({ payrollIdHmrc: expect.anything() }),
      { payrollIdHmrc: { id: "OLD1", source: "previous-software" } },
      { payrollIdHmrc: acknowledged },
    ]);
    expect(await db.collection("payrolls").countDocuments({ "payment.payIdOldSent": "A1" })).toBe(
      1,
    );
  });

  test("an acceptance between the read and the write is kept", async ({ scripts }) => {
    const employees = scripts.db.collection("employees");
    await employees.insertOne(
      person("Ash", { payrollId: "A1", starterType: { source: "existing" } }),
    );
    const payrollIdHmrc = { id: "A2", source: "fps" };
    const { stdout } = await scripts.run("backfill-payroll-ids --apply", {
      // The hook stores an ID from a submission while the script is about to write its own, and
      // the submission's ID must remain.
      beforeWrite: () => employees.updateOne({}, { $set: { payrollIdHmrc } }),
    });
    expect(stdout).toContain("Employees given the ID that HMRC holds: 0");
    expect(await employees.findOne()).toMatchObject({ payrollIdHmrc });
  });
});

describe("single fields", () => {
  test("NI-number hashes are set and cleared, but not over a concurrent edit", async ({
    scripts,
  }) => {
    const employees = scripts.db.collection("employees");
    // One number to normalise and hash, one placeholder whose old hash must go, and one that the
    // hook edits during the run.
    await employees.insertMany([
      { nicNumber: "ab 12 34 56 c" },
      { nicNumber: "UNKNOWN", ninoHmac: "stale" },
      { nicNumber: "AB000001C" },
    ]);
    const edit = { nicNumber: "AB000002C", ninoHmac: "from the save" };
    const first = await scripts.run("p47-employee-nino-hmac --apply", {
      beforeWrite: () => employees.updateOne({ nicNumber: "AB000001C" }, { $set: edit }),
    });
    expect(first.stdout).toContain("1 changed meanwhile and were not written");
    const hash = createHmac("sha256", TEST_VALUES.MOBILE_HMAC_KEY)
      .update("AB123456C")
      .digest("hex");
    const stored = await employees.find().sort({ _id: 1 }).toArray();
    expect(stored.map((employee) => employee["ninoHmac"])).toEqual([
      hash,
      undefined,
      edit.ninoHmac,
    ]);

    const { stdout } = await applyOnce(scripts, "p47-employee-nino-hmac");
    // The third row is the one set now: its "from the save" is not the hash of its new number. The
    // other two were settled by the first run.
    expect(stdout).toContain("Set 1, cleared 0, unchanged 2");
  });

  test("old accounts are marked as confirmed, and waiting ones are not", async ({ scripts }) => {
    const users = scripts.db.collection("users");
    const [createdAt, _id] = [new Date("2024-01-01"), newId()];
    // A missing `emailVerifiedAt` means an old account, but an explicit null means one still
    // waiting. The first user has no creation date, so the time inside its id is used instead.
    await users.insertMany([{ _id }, { createdAt }, { createdAt, emailVerifiedAt: null }]);

    const run = await applyOnce(scripts, "p49-mark-existing-verified");

    const counts = { wouldMark: 2, changed: 2, noCreatedAt: 1, pending: 1, verified: 0, left: 0 };
    expect(resultOf(run)).toEqual({ mode: "apply", ...counts });
    const stored = await users.find().sort({ _id: 1 }).toArray();
    expect(stored.map((user) => user["emailVerifiedAt"])).toEqual([
      _id.getTimestamp(),
      createdAt,
      null,
    ]);
  });

  test("only the exact placeholder website is cleared", async ({ scripts }) => {
    const companies = scripts.db.collection("companies");
    const placeholder = "https://placeholder.example";
    // The second address differs only by a final slash and must survive.
    await companies.insertMany([
      { companyWebsites: placeholder },
      { companyWebsites: `${placeholder}/` },
    ]);
    await applyOnce(scripts, "p46-company-website-default", {
      COMPANY_WEBSITE_PLACEHOLDER: placeholder,
    });
    expect(new Set(await companies.distinct("companyWebsites"))).toEqual(
      new Set(["", `${placeholder}/`]),
    );
  });
});
