/** `p49-mark-existing-verified`: accounts that predate e-mail confirmation count as confirmed at their creation. */
import type { mongo } from "mongoose";
import { messageOf } from "../../platform/log.ts";
import { connect, databaseUri, printResult, requireOneMode, type Script } from "../script.ts";

/**
 * Gives accounts that lack `emailVerifiedAt` a confirmation date, and leaves those that hold
 * `null` or a date as they are. A run counts the three groups before it writes, so the counts in
 * its result describe the state beforehand; only `changed`, `noCreatedAt` and `left` come from the
 * writing.
 */
const USAGE = "Usage: p49-mark-existing-verified (--dry-run | --apply)";
/** Not `null`: that would also match the new accounts that are still waiting for their link. */
const WITHOUT_FIELD = { emailVerifiedAt: { $exists: false } };

const modeOf = (apply: boolean) => (apply ? "apply" : "dry-run");

async function markAccounts(users: mongo.Collection) {
  // Only the pipeline form, in square brackets, reads `$createdAt` as each account's own field.
  // Accounts without a real date there fall to the loop below.
  const { modifiedCount } = await users.updateMany(
    { ...WITHOUT_FIELD, createdAt: { $type: "date" } },
    [{ $set: { emailVerifiedAt: "$createdAt" } }],
  );
  let noCreatedAt = 0;
  for await (const { _id } of users.find(WITHOUT_FIELD, { projection: { _id: 1 } })) {
    // An ObjectId contains the second of its creation, which replaces the missing `createdAt`.
    const $set = { emailVerifiedAt: _id.getTimestamp() };
    noCreatedAt += (await users.updateOne({ _id, ...WITHOUT_FIELD }, { $set })).modifiedCount;
  }
  const left = await users.countDocuments(WITHOUT_FIELD);
  return { changed: modifiedCount + noCreatedAt, noCreatedAt, left };
}

export const markExistingVerified: Script = {
  async run(args) {
    const apply = requireOneMode(args, USAGE);
    const users = (await connect(databaseUri.fromServerFolderUnlessSet())).collection("users");
    const wouldMark = await users.countDocuments(WITHOUT_FIELD);
    // This matches a stored null only, so accounts without the field aren't counted twice.
    const pending = await users.countDocuments({ emailVerifiedAt: { $type: "null" } });
    const verified = await users.countDocuments({ emailVerifiedAt: { $type: "date" } });
    console.log(
      `users without emailVerifiedAt: ${wouldMark}; waiting for their link: ${pending}; confirmed: ${verified}`,
    );
    const written = apply ? await markAccounts(users) : { changed: 0, noCreatedAt: 0 };
    printResult({ mode: modeOf(apply), wouldMark, ...written, pending, verified });
    return 0;
  },
  onError(error, args) {
    const { code, name } = error as { code?: string | number; name?: string };
    console.error(`[p49-mark-existing-verified] failed: ${messageOf(error)}`);
    printResult({ mode: modeOf(args.includes("--apply")), error: code ?? name ?? "error" });
    return 2;
  },
};
