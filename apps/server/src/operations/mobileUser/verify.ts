/** Proves, as the restricted user, what it may and may not do. */
import { mongo } from "mongoose";
import { messageOf } from "../../platform/log.ts";
import { COMPANY_FIELDS, FORBIDDEN, USER_FIELDS } from "./rights.ts";

/**
 * One line of the verification report. denied, allowed and showsOnly turn their failures into such
 * a record, so one failing probe doesn't hide the results of the others.
 */
export interface Check {
  name: string;
  /** "WARN" is a failure that doesn't change the exit code. */
  verdict: "PASS" | "WARN" | "FAIL";
  detail: string;
}

/**
 * Code 13 is MongoDB's Unauthorized; the message is a second way to recognise a refusal that
 * arrives without that code.
 */
function isDenial(error: unknown): boolean {
  return (error as mongo.MongoServerError).code === 13 || /not authorized/iu.test(messageOf(error));
}

/**
 * Only a refusal for lack of rights passes. Success fails the check, and so does any other error,
 * such as a lost connection, because it proves nothing about the rights.
 */
function denied(name: string, probe: Promise<unknown>, what: string): Promise<Check> {
  return probe.then(
    (): Check => ({ name, verdict: "FAIL", detail: `${what} succeeded (should be unauthorized)` }),
    (error: unknown): Check =>
      isDenial(error)
        ? { name, verdict: "PASS", detail: "unauthorized" }
        : { name, verdict: "FAIL", detail: messageOf(error) },
  );
}

/**
 * The mirror of denied: a probe that resolves passes. `onFailure` lets a caller soften a failure
 * to "WARN", and the detail tells a refusal from other errors.
 */
function allowed(
  name: string,
  probe: Promise<unknown>,
  detail = "ok",
  onFailure: Check["verdict"] = "FAIL",
): Promise<Check> {
  return probe.then(
    (): Check => ({ name, verdict: "PASS", detail }),
    (error: unknown): Check => ({
      name,
      verdict: onFailure,
      detail: isDenial(error) ? "DENIED (should be allowed)" : messageOf(error),
    }),
  );
}

/**
 * Looks at one document only, so a field that happens to be absent from it isn't noticed. With no
 * document there is nothing to compare and the check passes.
 */
async function showsOnly(db: mongo.Db, view: string, fields: readonly string[]): Promise<Check> {
  try {
    const { rtiSettings = {}, ...others } =
      (await db.collection<{ rtiSettings?: object }>(view).findOne()) ?? {};
    // Flattens `rtiSettings` by one level to match the allow-list: `{ companyName, rtiSettings: {
    // levy } }` becomes "companyName" and "rtiSettings.levy". Without this step only the bare name
    // `rtiSettings` would be seen, which isn't in the list.
    const shown = [
      ...Object.keys(others),
      ...Object.keys(rtiSettings ?? {}).map((key) => `rtiSettings.${key}`),
    ];
    const leaked = shown.filter((field) => !fields.includes(field)).join(",");
    return {
      name: `view ${view} fields`,
      verdict: leaked ? "FAIL" : "PASS",
      detail: leaked ? `leaked: ${leaked}` : "ok (or empty collection)",
    };
  } catch (error) {
    return { name: `view ${view}`, verdict: "FAIL", detail: messageOf(error) };
  }
}

/**
 * The probes run side by side, yet the results keep the order of this array. A new entry changes
 * the total that the test expects.
 */
export function verifyRights(db: mongo.Db): Promise<Check[]> {
  const read = (name: string) => db.collection(name).findOne();
  // The fresh ObjectId matches no document and there is no upsert, so nothing is changed. The
  // server still checks the right to update, and that is the answer wanted.
  const updateNothing = (name: string) =>
    db.collection(name).updateOne({ _id: new mongo.ObjectId() }, { $set: { _probe: true } });
  // Exercises insert and remove in one go. The removal by `insertedId` also takes the probe
  // document away again.
  async function insertAndRemove(name: string): Promise<void> {
    const { insertedId } = await db.collection(name).insertOne({ _probe: true, at: new Date() });
    await db.collection(name).deleteOne({ _id: insertedId });
  }
  return Promise.all([
    ...FORBIDDEN.map((name) => denied(`deny find ${name}`, read(name), "find")),
    showsOnly(db, "mobile_v_users", USER_FIELDS),
    showsOnly(db, "mobile_v_companies", COMPANY_FIELDS),
    allowed("view mobile_v_teams read", read("mobile_v_teams")),
    allowed("read employees", read("employees")),
    // The collection may not exist yet.
    allowed("write mobile_otps", insertAndRemove("mobile_otps"), "insert+remove ok", "WARN"),
    allowed("update emailoutbox", updateNothing("emailoutbox"), "authorized (insert+update)"),
    denied("deny update users", updateNothing("users"), "users update"),
  ]);
}
