import type { Types } from "mongoose";
import { forgetAccountState } from "../core/access/accountState.ts";
import { Users } from "../records/accounts/users.ts";

/** An inactive account can't sign in, nor can its team. Other processes notice within a minute. */
export async function switchAccount(
  accountId: Types.ObjectId,
  status: "active" | "inactive",
): Promise<void> {
  await Users.updateOne({ _id: accountId }, { $set: { status } });
  forgetAccountState(accountId);
}
