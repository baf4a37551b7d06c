/** `p47-employee-email-index`: lets one person be an employee of several companies with the same e-mail. */
import {
  PER_COMPANY_EMAIL_INDEX as TARGET,
  SYSTEM_WIDE_EMAIL_INDEX,
} from "../../records/workforce/employeeEmailIndex.ts";
import { printError, type Script } from "../script.ts";
import {
  hasTargetForm,
  named,
  printPlan,
  startMigration,
  stopIfDuplicates,
  stopIfMisdefined,
  type Swap,
  swapIndexes,
} from "./migration.ts";

const SWAP: Swap = { target: TARGET, oldName: SYSTEM_WIDE_EMAIL_INDEX.name };

/**
 * The run goes from checks to plan to swap, and swapIndexes is reached only with `migration.apply`
 * set. The misdefinition and duplicate checks come before the "already done" exit, so a repeated
 * run on a migrated database makes them again.
 */
export const migrateToPerCompanyIndex: Script = {
  async run(args) {
    const migration = await startMigration(args);
    const exists = (name: string): boolean => named(migration.indexes, name) !== undefined;
    const describe = (name: string): string => `${name} ${exists(name) ? "present" : "absent"}`;

    stopIfMisdefined(migration, TARGET);
    console.log(`Indexes now: ${describe(TARGET.name)}; ${describe(SWAP.oldName)}`);
    await stopIfDuplicates(migration, TARGET, "Duplicate non-empty emails within the same company");
    console.log("Duplicate non-empty emails within a company: none");

    // Both halves matter: with the two indexes side by side the old one would still bar a shared
    // e-mail across companies, so that state goes on to the swap.
    if (exists(TARGET.name) && !exists(SWAP.oldName)) {
      console.log("Already done: per-company index present, old system-wide index gone.");
      return 0;
    }
    if (!migration.apply) {
      printPlan(migration, SWAP);
      return 0;
    }
    // The exit code is judged from the index list that the swap returns: 0 needs the target in its
    // proper form and the old name gone.
    const after = await swapIndexes(migration, SWAP);
    return hasTargetForm(named(after, TARGET.name), TARGET) && !named(after, SWAP.oldName) ? 0 : 1;
  },
  onError: printError("Script error:", 2),
};
