/** The profile that a signed-in user gets of their own account. */
import type { OwnProfile } from "@quorvex/contracts/api/auth";
import type { Json } from "@quorvex/contracts/api/route";
import { Users, userToClient } from "../../records/accounts/users.ts";
import { type Account, memberDetails } from "../accountLookup.ts";
import type { Serialisable } from "../../platform/requests/routes.ts";

/** A member sees its own identity, never the owner's agent or gateway details. */
export async function ownForm({ model, record }: Account): Promise<Serialisable<Json<OwnProfile>>> {
  if (model === "Users") {
    // The gateway password is selected only to report whether one is set.
    return userToClient(await Users.findById(record._id).select("+agentGatewayPassword").orFail());
  }
  return {
    _id: record._id,
    id: record._id,
    type: "team",
    email: record.email,
    agentId: record.agentId,
    ...(await memberDetails(record)),
    mustChangePassword: record.mustChangePassword,
  };
}
