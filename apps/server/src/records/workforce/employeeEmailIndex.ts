/**
 * The unique index on employees' e-mail addresses. A fresh database has the system-wide one;
 * `scripts/p47-employee-email-index` replaces it with the per-company one.
 */
import type { mongo } from "mongoose";
import { listIndexes } from "../../platform/database/connection.ts";

export interface EmailIndex {
  name: string;
  key: Record<string, 1>;
}

export const SYSTEM_WIDE_EMAIL_INDEX: EmailIndex = {
  name: "email_unique_nonempty",
  key: { email: 1 },
};

export const PER_COMPANY_EMAIL_INDEX: EmailIndex = {
  name: "email_company_unique_nonempty",
  key: { companyId: 1, email: 1 },
};

/** Employees without an address stay outside both indexes. */
export const HAS_EMAIL = { email: { $type: "string", $gt: "" } } as const;

/** Takes upper and lower case for the same, and ignores invisible characters. It holds for the whole search. */
export const ANY_CASE = { locale: "en", strength: 2 } as const;

export async function createEmailIndex(
  employees: mongo.Collection,
  { name, key }: EmailIndex,
): Promise<void> {
  await employees.createIndex(key, { name, unique: true, partialFilterExpression: HAS_EMAIL }, {});
}

/** True once the per-company index is the only one. */
export async function emailsMayRepeatElsewhere(employees: mongo.Collection): Promise<boolean> {
  const names = new Set((await listIndexes(employees)).map(({ name }) => name));
  return names.has(PER_COMPANY_EMAIL_INDEX.name) && !names.has(SYSTEM_WIDE_EMAIL_INDEX.name);
}

/** Creates the system-wide index unless one of the two exists, so that a restart never undoes the migration. */
export async function ensureEmailIndex(employees: mongo.Collection): Promise<void> {
  const names = new Set((await listIndexes(employees)).map(({ name }) => name));
  if (names.has(SYSTEM_WIDE_EMAIL_INDEX.name) || names.has(PER_COMPANY_EMAIL_INDEX.name)) return;
  await createEmailIndex(employees, SYSTEM_WIDE_EMAIL_INDEX);
}
