import type { AnyId } from "../../platform/database/recordId.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";

/** True while the company has an open transfer to another agent, even one that is only a draft. */
export async function isOpenFor(companyId: AnyId): Promise<boolean> {
  return (await CompanyTransfers.exists({ companyId, open: true })) !== null;
}
