import { DAYS, daysAfter } from "@quorvex/rules/transfers/transferRules";
import { MobileAccounts } from "../src/records/phone/mobileAccounts.ts";
import { MobileLinks } from "../src/records/phone/mobileLinks.ts";

/** Makes an account's Owner links old enough to start a change of payroll agent. Idempotent. */
export async function backdateOwnerLinks(email: string): Promise<void> {
  const { _id: accountId } = await MobileAccounts.findOne({ email }).orFail();
  const linkedAt = daysAfter(new Date(), -DAYS.youngOwner - 1);
  await MobileLinks.updateMany(
    { accountId, role: "owner", linkedAt: { $gt: linkedAt } },
    { $set: { linkedAt } },
  );
}
