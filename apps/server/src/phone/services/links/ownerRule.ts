/** Who may become a company's Owner without the approval of the platform's administrators. */
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { isSameEmail, sameEmailAs } from "./addresses.ts";

/** The filter for directors. Our forms write `jobTitle`; the `$and` leaves `$or` free for the caller. */
export const DIRECTOR = { $and: [{ $or: [{ jobTitle: "Director" }, { title: "Director" }] }] };

/** True for the company's own address and for any director's, whatever that record's status. */
export async function ownerEmailAllowed(
  accountEmail: string | undefined,
  company: { _id: AnyId; companyEmail?: string },
): Promise<boolean> {
  if (!accountEmail?.trim()) return false;
  if (isSameEmail(accountEmail, company.companyEmail)) return true;
  return (
    (await Employees.exists({
      ...DIRECTOR,
      companyId: company._id,
      email: sameEmailAs(accountEmail),
    })) !== null
  );
}
