import { type Failure, toFailure } from "../../../shared/api/failure.ts";
import type { CompanyImportRow } from "./companyRows.ts";

/** The code of the rows from the one that met the request limit onwards. */
export const NOT_SENT = "NOT_SENT";

type RowName = Omit<CompanyImportRow, "payload">;
export type FailedRow = RowName & Failure & { status: "failed" };
type RowOutcome = FailedRow | (RowName & { status: "created"; companyId: string });

export interface CompanyImportResult {
  total: number;
  created: number;
  failed: FailedRow[];
  rows: RowOutcome[];
}

type Create = (payload: CompanyImportRow["payload"]) => Promise<{ data: { _id: string } }>;

const LIMITED: Failure = { statusCode: 429, code: NOT_SENT, message: "" };

async function send({ payload, ...row }: CompanyImportRow, create: Create): Promise<RowOutcome> {
  try {
    return { ...row, status: "created", companyId: (await create(payload)).data._id };
  } catch (error) {
    const failure = toFailure(error);
    return { ...(failure.statusCode === 429 ? LIMITED : failure), ...row, status: "failed" };
  }
}

export async function runCompanyImport(
  importRows: CompanyImportRow[],
  create: Create,
  onProgress: (percent: number) => void,
): Promise<CompanyImportResult> {
  const rows: RowOutcome[] = [];
  for (const { payload, ...row } of importRows) {
    const last = rows.at(-1);
    const isLimited = last?.status === "failed" && last.code === NOT_SENT;
    // One request at a time, so that the run can stop at the limit.
    rows.push(isLimited ? { ...last, ...row } : await send({ ...row, payload }, create));
    onProgress(Math.round((rows.length / importRows.length) * 100));
  }
  const failed = rows.filter((row) => row.status === "failed");
  return { total: rows.length, created: rows.length - failed.length, failed, rows };
}
