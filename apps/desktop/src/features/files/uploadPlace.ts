import type { FolderPool } from "@quorvex/contracts/file";
import type { FileFilters, Upload, UploadRow } from "../../shared/state/slices/files.ts";
import { parentOf } from "../companyFiles/FolderPath.tsx";

/** Whose files are being uploaded; "" for nobody. */
export interface UploadContext {
  companyId: string;
  employeeId: string;
}

/** Where an upload goes, or null if the pool needs a company or an employee that wasn't chosen. */
export function uploadPlace(
  pool: FolderPool,
  { companyId, employeeId }: UploadContext,
  open: Pick<FileFilters, "companyId" | "folderId">,
): Omit<Upload, "file"> | null {
  const folderId = (open.folderId && parentOf(open.folderId)) || undefined;
  if (pool === "pool") return { pool, folderId };
  if (!companyId || (pool === "payslips" && !employeeId)) return null;
  return {
    pool,
    companyId,
    employeeId: employeeId || undefined,
    folderId: companyId === open.companyId ? folderId : undefined,
  };
}

export const isFinished = ({ status }: UploadRow) => status === "done" || status === "failed";
