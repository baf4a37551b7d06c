/** Where a file's bytes are in the object store. A key never holds the file's name. */
import type { FilePool } from "@quorvex/contracts/file";
import type { AnyId } from "../../platform/database/recordId.ts";

export interface KeyParts {
  fileId: AnyId;
  pool: FilePool;
  agentId: AnyId;
  ownerId: AnyId;
  companyId?: AnyId | null;
  employeeId?: AnyId | null;
  ext?: string;
}

/** In lower case. Only 1 to 16 ASCII letters or digits count, because it becomes part of an address. */
export function extensionOf(name: string): string {
  return /\.([A-Za-z\d]{1,16})$/u.exec(name)?.[1]?.toLowerCase() ?? "";
}

function foldersOf({ pool, companyId, employeeId }: KeyParts, now: Date): AnyId[] {
  const yearAndMonth = now.toISOString().slice(0, 7).split("-");
  if (pool === "pool" || pool === "support") return yearAndMonth;
  if (pool === "documents") {
    if (employeeId) return ["employee", employeeId];
    return companyId ? ["company", companyId] : [];
  }
  return ["company", companyId ?? "unknown", "employee", employeeId ?? "unknown", ...yearAndMonth];
}

export function buildR2Key(parts: KeyParts, now = new Date()): string {
  const { fileId, pool, agentId, ownerId, ext } = parts;
  const root = pool === "mobile" ? "payslips" : pool;
  const path = [root, "agent", agentId, ownerId, ...foldersOf(parts, now), fileId].join("/");
  return ext ? `${path}.${ext}` : path;
}
