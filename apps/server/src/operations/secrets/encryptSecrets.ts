/**
 * `p32-encrypt-secrets`: seals plain secrets and redacts old audit rows; with `--rotate`, re-seals under the
 * active key instead. It prints counts and record ids, never a secret.
 */
import { messageOf } from "../../platform/log.ts";
import { assertReady, verifyFingerprint } from "../../platform/secretBox.ts";
import { connect, databaseUri, printError, printResult, type Script, Stop } from "../script.ts";
import { redactAuditRows } from "./auditRedaction.ts";
import {
  sealCollection,
  SEALED_FIELDS,
  type SealedCollection,
  type SealingRun,
} from "./sealedFields.ts";

const NAME = "p32-encrypt-secrets";
const USAGE = `Usage: ${NAME} (--dry-run | --apply) [--rotate]`;
/**
 * The order of the table's keys is the order in which collections are worked through and reported.
 */
const COLLECTIONS = Object.keys(SEALED_FIELDS) as SealedCollection[];

type Run = SealingRun & { logs: { plain: number } };

/**
 * Each collection gets a counter object of its own, filled with zeros from the start, so that a
 * run which fails early still prints a complete result.
 */
function newRun(apply: boolean, rotate: boolean): Run {
  const counters = Object.fromEntries(
    COLLECTIONS.map((name) => [name, { plain: 0, sealed: 0, empty: 0, rotated: 0, skipped: 0 }]),
  ) as Run["counters"];
  return { apply, rotate, changed: 0, stopNotes: [], counters, logs: { plain: 0 } };
}

/**
 * A rotation without `--apply` gives the mode `rotate:dry-run`. The counters are spread, so each
 * collection's name is a key at the top level of the result.
 */
function resultOf({ apply, rotate, changed, counters, logs }: Run): object {
  const mode = `${rotate ? "rotate" : "seal"}:${apply ? "apply" : "dry-run"}`;
  return { mode, changed, ...counters, logs };
}

/**
 * The order matters: finding the URI also loads the settings, so it precedes the calls into the
 * secret box. The fingerprint is checked before the first value is sealed, so a mismatched key
 * ends the run with the records untouched.
 */
async function sealEverything(run: Run): Promise<void> {
  const uri = databaseUri.fromServerFolderUnlessSet();
  assertReady();
  const db = await connect(uri);
  await verifyFingerprint(db, { write: run.apply });
  for (const name of COLLECTIONS) await sealCollection(db, run, name);

  // A rotation and a dry run only count the audit rows.
  const redacts = run.apply && !run.rotate;
  await redactAuditRows(db, redacts, (isChanged) => {
    run.logs.plain += 1;
    if (isChanged) run.changed += 1;
  });
  const outcome = redacts ? " — redacted" : "";
  console.log(`logs: ${run.logs.plain} record(s) with a plain gateway password${outcome}`);
}

export const encryptSecrets: Script = {
  async run(args) {
    const apply = args.includes("--apply");
    const dryRun = args.includes("--dry-run");
    const rotate = args.includes("--rotate");
    // `--rotate` alone is accepted and counts as a dry run; without it, exactly one of the two
    // modes is needed.
    if (apply ? dryRun : !dryRun && !rotate) throw new Stop(USAGE, 2);

    const run = newRun(apply, rotate);
    // Failures are handled here rather than in `onError`, so that the result line still comes out,
    // with the counts reached so far.
    try {
      await sealEverything(run);
    } catch (error) {
      const { code } = error as { code?: string | number };
      console.error(`${NAME}: ${code ?? `error ${messageOf(error)}`}`);
      printResult({ ...resultOf(run), error: code ?? "error" });
      return 2;
    }
    // Values that could not be re-sealed don't end the run, but turn exit code 0 into 1.
    const stopped = run.stopNotes.length;
    if (stopped > 0) console.error(`stopped: ${run.stopNotes.join("; ")}`);
    printResult({ ...resultOf(run), ...(stopped > 0 && { stopped }) });
    return stopped > 0 ? 1 : 0;
  },
  onError: printError(`${NAME}: error`, 2),
};
