/*
 * Checks the upgrade scripts on a running system. Demo data and an accepted pay run give payroll
 * IDs to compare with; then the server processes stop, `putIntoOldForm` strips newer fields and
 * indexes from the database, and the scripts run in the order of `UPGRADE`. After the restart the
 * IDs must be the same, and another run must report a changed ID together with the old one.
 */
import { createPayRun, payrollRows, sendPayRun, workOut } from "@quorvex/demo";
import { demonstrate } from "@quorvex/demo/demonstration";
import { openScriptDatabase, type ScriptDatabase } from "@quorvex/server/test/scripts";
import { expect, onTestFinished, test } from "vitest";
import { DEMO_TODAY, startSystem } from "@quorvex/server/test/wholeSystem/system";

/** The order that scripts/README.md gives. */
const UPGRADE = [
  "p21-email-index",
  "p32-encrypt-secrets",
  "backfill-payroll-period",
  "backfill-payroll-ids",
  "p47-employee-nino-hmac",
  "p49-mark-existing-verified",
  "p47-employee-email-index",
];

/**
 * MongoDB ignores the values in `$unset`, so empty strings will do: `unset("taxYear",
 * "taxYearStart")` names those two fields for removal.
 */
const unset = (...fields: string[]) => ({
  $unset: Object.fromEntries(fields.map((field) => [field, ""])),
});

async function putIntoOldForm({ db }: ScriptDatabase): Promise<void> {
  const employees = db.collection("employees");
  await db
    .collection("users")
    .updateMany({}, { $set: { agentGatewayPassword: "plain" }, ...unset("emailVerifiedAt") });
  await db.collection("payrolls").updateMany({}, unset("payment.period", "payment.payIdSent"));
  await db.collection("payrollbatches").updateMany({}, unset("taxYear", "taxYearStart"));
  await db.collection("payrollidledger").drop();
  await employees.updateMany({}, unset("payrollIdHmrc", "ninoHmac"));
  await employees.updateMany({ payrollType: "M1" }, { $set: { payrollType: "Monthly" } });
  await employees.dropIndex("email_unique_nonempty");
  // The plain index allows only one employee without an address.
  for await (const { _id } of employees.find({ email: { $in: [null, ""] } })) {
    // The document's ID makes each filled-in address different, as the unique index below
    // requires.
    await employees.updateOne({ _id }, { $set: { email: `${String(_id)}@example.com` } });
  }
  await employees.createIndexes([{ key: { email: 1 }, unique: true }]);
}

test(
  "an old database is upgraded, and the next pay run reports the right payroll IDs",
  { timeout: 600_000 },
  async () => {
    const system = await startSystem();
    const scripts = await openScriptDatabase(system.databaseUri);
    onTestFinished(async () => {
      await scripts.close();
      await system.stop();
    });
    const client = await demonstrate({
      url: system.apiUrl,
      mailUrl: system.mailUrl,
      today: DEMO_TODAY,
    });
    expect(await sendPayRun(client, client.runId)).toBe("accepted");
    const idsAtHmrc = async () => (await payrollRows(client)).map((row) => row.payrollIdHmrc?.id);
    // Polls until no batch is still settling, so the IDs are final before they are read and the
    // processes stop.
    await expect
      .poll(async () =>
        scripts.db.collection("payrollbatches").countDocuments({ "hmrc.settling": true }),
      )
      .toBe(0);
    const idsBefore = await idsAtHmrc();

    await system.stopProcesses();
    await putIntoOldForm(scripts);
    for (const script of UPGRADE) {
      expect(await scripts.run(`${script} --apply`)).toMatchObject({ exitCode: 0, stderr: "" });
    }
    await system.restart("2026-11-26");

    // Without this guard, two lists of undefined IDs would also be equal.
    expect(idsBefore.filter(Boolean).length).toBeGreaterThan(5);
    expect(await idsAtHmrc()).toEqual(idsBefore);
    const employeeIndexes = await scripts.db.collection("employees").indexes();
    // `toMatchObject` also compares the array's length, so the plain unique email index must be
    // gone. MongoDB doesn't mark the `_id` index as unique in this list.
    expect(employeeIndexes.filter(({ unique }) => unique)).toMatchObject([
      { name: "email_company_unique_nonempty" },
    ]);

    // A changed ID is reported with the old one only if the backfill has told the server what HMRC holds.
    const [person] = (await payrollRows(client)).filter(({ status }) => status === "active");
    // Writes the new ID straight into the database; `person` keeps the old one for the check at
    // the end.
    await scripts.db
      .collection("employees")
      .updateOne(
        { nicNumber: person?.nicNumber, payrollId: person?.payrollId },
        { $set: { payrollId: "NEW-1" } },
      );
    const runId = await createPayRun(client, "2026-11-28", await workOut(client, "2026-11-28"));
    expect(await sendPayRun(client, runId)).toBe("accepted");
    const fps = system.hmrc.received().at(-1)?.xml;
    // Exactly one old ID may appear in the whole message, as one employee was changed. The pattern
    // stops before the closing tag.
    expect(fps?.match(/<OldPayrollId>[^<]*/gu)).toEqual([`<OldPayrollId>${person?.payrollId}`]);
  },
);
