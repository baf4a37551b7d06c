/** Creates the role, the views and the user, or brings them up to date. */
import { chmod, readFile, writeFile } from "node:fs/promises";
import type { mongo } from "mongoose";
import { messageOf } from "../../platform/log.ts";
import { ROLE, rolePrivileges, USER, VIEWS } from "./rights.ts";

/** MongoDB's codes for an existing role, namespace and user. */
const EXISTS = new Set<unknown>([51_002, 48, 51_003]);

async function createOrUpdate(
  db: mongo.Db,
  [create, update]: [string, string],
  name: string,
  fields: mongo.Document,
) {
  try {
    await db.command({ [create]: name, ...fields });
    return "created";
  } catch (error) {
    if (
      !EXISTS.has((error as mongo.MongoServerError).code) &&
      !/already exists/iu.test(messageOf(error))
    )
      throw error;
    await db.command({ [update]: name, ...fields });
    return "updated";
  }
}

export async function applyRights(db: mongo.Db, password: string) {
  const role = await createOrUpdate(db, ["createRole", "updateRole"], ROLE, {
    privileges: rolePrivileges(db.databaseName),
    roles: [],
  });
  const views = [];
  for (const { name, ...definition } of VIEWS) {
    views.push({ name, action: await createOrUpdate(db, ["create", "collMod"], name, definition) });
  }
  const user = await createOrUpdate(db, ["createUser", "updateUser"], USER, {
    pwd: password,
    roles: [{ role: ROLE, db: db.databaseName }],
  });
  return { views, role_action: role, user_action: user };
}

/** Replaces the variable's line or appends one, and makes the file readable by its owner alone. */
export async function upsertEnv(file: string, key: string, value: string): Promise<void> {
  const text = await readFile(file, "utf8").catch((error: NodeJS.ErrnoException) => {
    if (error.code !== "ENOENT") throw error;
    return "";
  });
  const lines = text.replace(/\n$/u, "").split("\n");
  const index = lines.findIndex((line) => line.startsWith(`${key}=`));
  lines[index === -1 ? lines.length : index] = `${key}=${value}`;
  // `mode` applies only to a new file; an existing one is narrowed before the password goes in.
  await chmod(file, 0o600).catch(() => {});
  await writeFile(file, `${lines.join("\n")}\n`, { mode: 0o600 });
}
