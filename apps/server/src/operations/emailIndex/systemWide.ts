/** `p21-email-index`: replaces the plain unique index, which allows only one employee without an e-mail. */
import {
  PER_COMPANY_EMAIL_INDEX,
  SYSTEM_WIDE_EMAIL_INDEX as TARGET,
} from "../../records/workforce/employeeEmailIndex.ts";
import { printError, type Script, Stop } from "../script.ts";
import {
  hasTargetForm,
  type Migration,
  named,
  namesOf,
  printPlan,
  startMigration,
  stopIfDuplicates,
  stopIfMisdefined,
  type StoredIndex,
  type Swap,
  swapIndexes,
} from "./migration.ts";

const SWAP: Swap = {
  target: TARGET,
  oldName: "email_1",
  adviceOnFailure: "Stop writes, drop email_1 by hand, and run this script again with --apply.",
};

/**
 * The defaults let an index that stores none of these options print in full, such as `email_1
 * (unique=true, partial=null, sparse=false)` for a plain unique one.
 */
function describe({ name, unique = false, partialFilterExpression, sparse = false }: StoredIndex) {
  const partial = JSON.stringify(partialFilterExpression ?? null);
  return `${name} (unique=${unique}, partial=${partial}, sparse=${sparse})`;
}

/**
 * The two counts don't overlap: `""` matches only the first filter and an absent field only the
 * second. A stored null is in neither.
 */
async function printEmployeesWithoutEmail({ employees }: Migration): Promise<void> {
  const empty = await employees.countDocuments({ email: "" });
  const missing = await employees.countDocuments({ email: { $exists: false } });
  console.log(
    `Empty email: ${empty}, no email field: ${missing} — both stay out of the new index; no data changes.`,
  );
}

export const migrateToSystemWideIndex: Script = {
  async run(args) {
    const migration = await startMigration(args);
    // Keeps indexes on `email` alone. A compound key such as `{ companyId, email }` joins to
    // "companyId,email" and drops out, so the per-company index has to be looked up by name below.
    const onEmail = migration.indexes.filter(({ key }) => Object.keys(key).join() === "email");
    console.log(`Email indexes now: ${onEmail.map(describe).join("; ") || "none"}`);
    // Must come before the swap: on a database that has already moved on to per-company
    // uniqueness, a run with --apply would otherwise go on to install the system-wide rule again.
    if (onEmail.length === 0 && named(migration.indexes, PER_COMPANY_EMAIL_INDEX.name)) {
      console.log(`Nothing to do: ${PER_COMPANY_EMAIL_INDEX.name} has replaced this index.`);
      return 0;
    }

    stopIfMisdefined(migration, TARGET);
    // Only the target and `email_1` are expected here. A third index on `email` is left for a
    // person to judge, since the swap is told of just one old name.
    const others = onEmail.filter(({ name }) => name !== TARGET.name && name !== SWAP.oldName);
    if (others.length > 0) {
      throw new Stop(`Other email indexes (${namesOf(others)}) — stop, check by hand.`, 1);
    }
    await stopIfDuplicates(migration, TARGET, "Duplicate non-empty emails");
    console.log("Duplicate non-empty emails: none");
    await printEmployeesWithoutEmail(migration);

    if (onEmail.length === 1 && named(onEmail, TARGET.name)) {
      console.log("Already done: only the new index is on email.");
      return 0;
    }
    if (!migration.apply) {
      printPlan(migration, SWAP);
      return 0;
    }
    const after = await swapIndexes(migration, SWAP);
    // Success is stricter than finding the target: it must be the single index in the returned
    // list, so a surviving `email_1` gives 1.
    return after.length === 1 && hasTargetForm(after[0], TARGET) ? 0 : 1;
  },
  onError: printError("Script error:", 2),
};
