/** Whether a later EPS has told HMRC what a rejected one couldn't. */
import type { EpsContent } from "@quorvex/contracts/eps";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import { EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { sentAt } from "./epsHistory.ts";

const FIELDS = [
  "company",
  "taxYearStart",
  "taxMonth",
  "content",
  "hmrc.submittedAt",
  "createdAt",
] as const;

/** What an EPS reports, without the amounts: the later EPS has the corrected ones. */
function partsOf({ recoverable, final, ...others }: EpsContent): string[] {
  const finals = Object.entries(final ?? {}).flatMap(([name, value]) => (value ? [name] : []));
  return [...Object.keys(others), ...(recoverable?.included ?? []), ...finals];
}

export async function isEpsReplaced(_id: AnyId): Promise<boolean> {
  const rejected = await pick(EpsSubmissions, FIELDS).findById(_id);
  if (!rejected) return false;
  const { company, taxYearStart, taxMonth } = rejected;
  const accepted = await pick(EpsSubmissions, FIELDS).find({
    company,
    taxYearStart,
    taxMonth,
    submissionStatus: "accepted",
  });
  return accepted.some((eps) => {
    const parts = partsOf(eps.content);
    return (
      sentAt(eps) > sentAt(rejected) &&
      partsOf(rejected.content).every((one) => parts.includes(one))
    );
  });
}
