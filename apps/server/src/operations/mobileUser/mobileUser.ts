/** `p47-mongo-mobile-user`: prints, applies or verifies the restricted database user. It never prints a password. */
import { randomBytes } from "node:crypto";
import { open } from "node:fs/promises";
import { parseArgs } from "node:util";
import mongoose from "mongoose";
import { codeOf, messageOf } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { type Args, connect, databaseUri, printResult, type Script, Stop } from "../script.ts";
import { applyRights, upsertEnv } from "./apply.ts";
import { mobileUri, ROLE, rolePrivileges, USER, VIEWS } from "./rights.ts";
import { verifyRights } from "./verify.ts";

/**
 * Shown when the options can't be parsed and when the number of modes isn't one.
 */
const USAGE = "Usage: p47-mongo-mobile-user (--print | --apply | --verify) [options]";
const PLACEHOLDER = "<PASSWORD>";
const VARIABLE = "MOBILE_MONGODB_URI";

/**
 * parseArgs is strict by default, so an unknown option, a stray word or a missing value throws,
 * and all of these end in the same usage text with exit code 2.
 */
function readOptions(args: Args) {
  const [flag, text] = [{ type: "boolean" }, { type: "string" }] as const;
  const options = {
    print: flag,
    apply: flag,
    verify: flag,
    db: text,
    uri: text,
    password: text,
    "write-env": text,
    "mobile-host": text,
    "mobile-uri": text,
  };
  try {
    return parseArgs({ args: [...args], options }).values;
  } catch {
    // The parser's message could quote a password.
    throw new Stop(USAGE, 2);
  }
}

type Options = ReturnType<typeof readOptions>;

function databaseIn(uri: string): string {
  return /^[\w+]+:\/\/[^/]*\/([^?]*)/u.exec(uri)?.[1] ?? "";
}

/** Administrators often sign in with an address that ends in `/admin`, where no application data belongs. */
function applicationDatabase(options: Options, ...uris: string[]): string {
  // An explicit --db wins at once and skips the "admin" check below, which is meant for names
  // taken from an address.
  if (options.db) return options.db;
  // The first address that names a database decides, in the order given. Addresses without one are
  // passed over, and "quorvex" is used when none has a name.
  const db = uris.map(databaseIn).find(Boolean) ?? "quorvex";
  if (db === "admin")
    throw new Stop('The address names the database "admin": name yours with --db.', 2);
  return db;
}

/**
 * Works without a connection: it builds the mongosh commands from the same role, view and user
 * definitions that --apply uses, so the two modes can't drift apart in the rights they grant.
 */
function doPrint(options: Options): number {
  const { MONGODB_URI, MONGO_ADMIN_URI } = settings();
  const db = applicationDatabase(options, MONGODB_URI, MONGO_ADMIN_URI);
  const json = (value: object): string => JSON.stringify(value, null, 2);
  const sections = [
    [
      `// For the database "${db}". Run these commands in mongosh, as a user administrator.`,
      `use ${db}`,
    ],
    [
      "// 1) Custom role",
      `db.createRole(${json({ role: ROLE, privileges: rolePrivileges(db), roles: [] })})`,
      "// (if it already exists, use db.updateRole with { privileges, roles } instead)",
    ],
    [
      "// 2) Read-only field-filtered views",
      ...VIEWS.map(
        ({ name, viewOn, pipeline }) =>
          `db.createView("${name}", "${viewOn}", ${JSON.stringify(pipeline)})`,
      ),
    ],
    [
      `// 3) Restricted user (replace ${PLACEHOLDER} with a fresh secret)`,
      `db.createUser(${json({ user: USER, pwd: PLACEHOLDER, roles: [{ role: ROLE, db }] })})`,
    ],
    [
      "// Put the connection string into apps/server/.env (mode 600):",
      `// ${VARIABLE}=${mobileUri(PLACEHOLDER, db)}`,
    ],
  ];
  for (const lines of sections) console.log(`${lines.join("\n")}\n`);
  printResult({ mode: "print", db, role: ROLE, user: USER, views: VIEWS.map(({ name }) => name) });
  return 0;
}

/** Called before the password changes: if the new one couldn't be stored, the phones would be locked out. */
async function requireWritable(file: string): Promise<void> {
  try {
    // Append mode tests for write access without truncating, so the variables already in the file
    // survive. A missing file is created here, empty and with mode 600.
    await (await open(file, "a", 0o600)).close();
  } catch (error) {
    throw new Stop(`Nothing was changed: ${file} can't be written (${codeOf(error)}).`, 2);
  }
}

/**
 * The order protects the phones' access. Address, database, password and file are settled first,
 * since a Stop up to that point leaves the database as it was; then the rights are applied, and
 * the file is written last.
 */
async function doApply(options: Options): Promise<number> {
  const adminUri = settings().MONGO_ADMIN_URI || options.uri || settings().MONGODB_URI;
  if (!adminUri)
    throw new Stop("No admin connection: set MONGO_ADMIN_URI, --uri or MONGODB_URI.", 2);
  const db = applicationDatabase(options, adminUri);
  const { "write-env": path, "mobile-host": host } = options;
  // A given password takes precedence over a generated one. Generating is refused without a file,
  // because the password is shown nowhere and nobody could learn it afterwards.
  const given = options.password || settings().MOBILE_DB_PASSWORD;
  if (!given && !path)
    throw new Stop(
      "A generated password needs an environment file: pass --write-env FILE, or give a password.",
      2,
    );
  // 24 random bytes become 32 base64url characters: letters, digits, `-` and `_`.
  // encodeURIComponent leaves these as they are, so the password looks the same inside the
  // address.
  const password = given || randomBytes(24).toString("base64url");
  if (path) await requireWritable(path);
  await connect(adminUri);
  // The database is named explicitly because the administrator's address may point to another one,
  // such as `admin`, when --db is given.
  const actions = await applyRights(mongoose.connection.getClient().db(db), password);
  // Reached only once the server has accepted the password, so a failed apply leaves the old line
  // in place. Without a file the address is printed with the placeholder, which mobileUri has
  // turned into `%3CPASSWORD%3E` and which is changed back for reading.
  if (path) await upsertEnv(path, VARIABLE, mobileUri(password, db, host));
  else
    console.log(
      `${VARIABLE}=${mobileUri(PLACEHOLDER, db, host).replace(encodeURIComponent(PLACEHOLDER), PLACEHOLDER)}`,
    );
  const env = path ? { path, wrote: VARIABLE, mode: "600" } : { wrote: false };
  printResult({
    mode: "apply",
    db,
    role: ROLE,
    user: USER,
    passwordGenerated: !given,
    ...actions,
    env,
  });
  return 0;
}

async function doVerify(options: Options): Promise<number> {
  // The environment variable wins over --mobile-uri, so the option has no effect while the
  // variable is set.
  const uri = settings().MOBILE_MONGODB_URI || options["mobile-uri"];
  if (!uri)
    throw new Stop("Set MOBILE_MONGODB_URI or pass --mobile-uri (value is never printed).", 2);
  const checks = await verifyRights(await connect(uri));
  for (const { verdict, name, detail } of checks) console.log(`${verdict}  ${name}  — ${detail}`);
  const count = (wanted: string): number =>
    checks.filter(({ verdict }) => verdict === wanted).length;
  printResult({ mode: "verify", total: checks.length, failed: count("FAIL"), warn: count("WARN") });
  return count("FAIL") > 0 ? 1 : 0;
}

export const mobileUserScript: Script = {
  async run(args) {
    const options = readOptions(args);
    // Exactly one mode must be chosen: none counts 0 and `--print --apply` counts 2, and both are
    // refused before any work starts.
    if ([options.print, options.apply, options.verify].filter(Boolean).length !== 1)
      throw new Stop(USAGE, 2);
    databaseUri.fromServerFolderUnlessSet();
    if (options.print) return doPrint(options);
    return options.apply ? doApply(options) : doVerify(options);
  },
  // Exit code 2 keeps an error apart from the 1 that doVerify returns when it ran to the end but
  // some check failed.
  onError(error) {
    console.error(error instanceof Error ? error.stack : error);
    printResult({ mode: "error", message: messageOf(error) });
    return 2;
  },
};
